using System.Globalization;
using Morvane.Bench;

// Usage: dotnet run --project tools/Bench [-- --minute SECONDS | server PLAYERS [besieged | restart] | NAME …]. The names are in the table below.
// Players get a game that was compiled ahead of time. To measure it like that, run dotnet publish tools/Bench -r linux-x64 -o FOLDER, then
// FOLDER/Morvane.Bench.
(string Name, Action Measure)[] all =
[
    ("frames", StageFrames.Measure), ("celebrations", Celebrations.Measure), ("rankings", Rankings.Measure), ("chat", Talk.Measure), ("pages", Pages.Measure),
    ("puzzles", Puzzles.Measure), ("crowds", Crowds.Measure), ("sounds", Sounds.Measure), ("pictures", Pictures.Measure),
    ("saving", Saving.Measure), ("picks", Picks.Measure), ("game", () => Child.Measure(60)), ("evening", () => Evening.Measure(20)),
    ("regular", Regular.Measure), ("loudspeakers", Loudspeakers.Measure),
    ("server", () => Server.Measure(1000).Wait()),
];

if (args is ["child", ..])
    return Child.Run(float.Parse(args[1], CultureInfo.InvariantCulture));
if (args is ["besiege", var address])
{
    await Server.Besiege(address);
    return 0;
}
if (args is ["evening", var levels])
    return Evening.Run(int.Parse(levels, CultureInfo.InvariantCulture));
if (args is ["regular", var home])
    return Regular.Run(home);
if (args is ["loudspeakers", var time])
    return Loudspeakers.Run(float.Parse(time, CultureInfo.InvariantCulture));
Report.Head();
if (args is ["server", var number, ..] && int.Parse(number, CultureInfo.InvariantCulture) is var players)
    await (args.Contains("restart") ? Restart.Measure(players) : Server.Measure(players, besieged: args.Contains("besieged")));
else if (args is ["--minute", var seconds])
    Child.Measure(float.Parse(seconds, CultureInfo.InvariantCulture));
else
    foreach (var (name, measure) in all)
        if (args.Length == 0 || args.Contains(name))
            measure();
return 0;
