using System.Globalization;
using Morvane.Bench;

// dotnet run --project tools/Bench [-- --minute SECONDS]
if (args is ["child", ..])
    return Child.Run(float.Parse(args[1], CultureInfo.InvariantCulture));
var minute = args is ["--minute", var seconds] ? float.Parse(seconds, CultureInfo.InvariantCulture) : 60;

Report.Head();
StageFrames.Measure();
Puzzles.Measure();
Crowds.Measure();
Sounds.Measure();
Pictures.Measure();
Stores.Measure();
Child.Measure(minute);
return 0;
