using System.Globalization;
using Morvane.Bench;

// dotnet run --project tools/Bench [-- --minute SECONDS | server PLAYERS | chat]
if (args is ["child", ..])
    return Child.Run(float.Parse(args[1], CultureInfo.InvariantCulture));
if (args is ["server", var players])
{
    Report.Head();
    await Server.Measure(int.Parse(players, CultureInfo.InvariantCulture));
    return 0;
}
if (args is ["chat"])
{
    Report.Head();
    Talk.Measure();
    return 0;
}
var minute = args is ["--minute", var seconds] ? float.Parse(seconds, CultureInfo.InvariantCulture) : 60;

Report.Head();
StageFrames.Measure();
Celebrations.Measure();
Rankings.Measure();
Talk.Measure();
Puzzles.Measure();
Crowds.Measure();
Sounds.Measure();
Pictures.Measure();
Saving.Measure();
Child.Measure(minute);
await Server.Measure(1000);
return 0;
