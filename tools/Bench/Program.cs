using System.Globalization;
using Morvane.Bench;

// Usage: dotnet run --project tools/Bench [-- ARGUMENTS]
//
//     no arguments                all benchmarks in the table below
//     NAME …                      only the benchmarks with these names
//     server PLAYERS              response times of a server with so many players
//     server PLAYERS besieged     the same, while attackers flood the server
//     server PLAYERS restart      how fast all players can reconnect after the server was restarted
//     --minute SECONDS            startup time, memory and idle load. The memory is first measured after SECONDS in a level
//
// Players get a game that was compiled ahead of time. To measure such a game, run dotnet publish tools/Bench -r linux-x64 -o FOLDER, then
// FOLDER/Morvane.Bench.
(string Name, Action Measure)[] all =
[
    ("frames", StageFrames.Measure),
    ("celebrations", Celebrations.Measure),
    ("rankings", Rankings.Measure),
    ("chat", ChatScrolling.Measure),
    ("pages", LargeScreens.Measure),
    ("puzzles", Puzzles.Measure),
    ("crowds", TasksAndTweens.Measure),
    ("sounds", SoundMixing.Measure),
    ("pictures", BackgroundPainting.Measure),
    ("saving", Saving.Measure),
    ("picks", BoardSaving.Measure),
    ("game", () => ChildProcess.Measure(60)),
    ("evening", () => LongSession.Measure(20)),
    ("regular", Regular.Measure),
    ("loudspeakers", SoundServerLoad.Measure),
    ("server", () => ServerLoad.Measure(1000).Wait()),
];

// Some benchmarks start this program again with the following arguments, because they need another process.
if (args is ["child", ..])
    return ChildProcess.Run(float.Parse(args[1], CultureInfo.InvariantCulture));
if (args is ["besiege", var address])
{
    await ServerLoad.Attack(address);
    return 0;
}
if (args is ["evening", var levels])
    return LongSession.Run(int.Parse(levels, CultureInfo.InvariantCulture));
if (args is ["regular", var home])
    return Regular.Run(home);
if (args is ["loudspeakers", var time])
    return SoundServerLoad.Run(float.Parse(time, CultureInfo.InvariantCulture));
Report.WriteHeader();
if (args is ["server", var number, ..] && int.Parse(number, CultureInfo.InvariantCulture) is var players)
    await (args.Contains("restart")
        ? Restart.Measure(players)
        : ServerLoad.Measure(players, underAttack: args.Contains("besieged")));
else if (args is ["--minute", var seconds])
    ChildProcess.Measure(float.Parse(seconds, CultureInfo.InvariantCulture));
else
    foreach (var (name, measure) in all)
        if (args.Length == 0 || args.Contains(name))
            measure();
return 0;
