using System.Globalization;
using Morvane.Bench;

// Usage: dotnet run --project tools/Bench [-- ARGUMENTS]
//
//     no arguments                all benchmarks in the table below
//     NAME …                      only the benchmarks with these names
//     server PLAYERS              response times of a server with PLAYERS players
//     server PLAYERS besieged     response times while attackers flood the server
//     server PLAYERS restart      how fast all players can reconnect after the server was restarted
//     --minute SECONDS            startup time, memory and idle load. The memory is first measured after SECONDS in a level
//
// Players get a game that was compiled ahead of time. To measure such a game, run dotnet publish tools/Bench -r linux-x64 -o FOLDER, then
// FOLDER/Morvane.Bench.
(string Name, Action Measure)[] benchmarks =
[
    ("frames", DrawingBenchmark.MeasureFrameTimes),
    ("celebrations", CelebrationBenchmark.MeasureFrameTimes),
    ("rankings", RankingsBenchmark.MeasureScrolling),
    ("chat", ChatScrollingBenchmark.MeasureOpeningAndScrolling),
    ("pages", LargeScreenBenchmark.MeasureFrameTimes),
    ("puzzles", PuzzleBenchmark.MeasureGenerationTimes),
    ("crowds", TaskAndTweenBenchmark.MeasureFrameTimes),
    ("sounds", SoundMixingBenchmark.MeasureMixingTime),
    ("pictures", BackgroundPaintingBenchmark.MeasurePaintingTime),
    ("saving", PlayerDataBenchmark.MeasureLoadingAndSaving),
    ("picks", BoardSavingBenchmark.MeasureSavingTime),
    ("game", () => ChildProcess.MeasureStartupAndMemory(60)),
    ("evening", () => LongSessionBenchmark.MeasureSession(20)),
    ("regular", RegularPlayerBenchmark.MeasureMemory),
    ("loudspeakers", SoundServerBenchmark.MeasureCpuLoad),
    ("server", () => ServerBenchmark.MeasureResponseTimes(1000).Wait()),
];

// Some benchmarks start this program again as a child process, with one of the following first arguments. They must differ from the benchmarks' names,
// otherwise a command line with two names could be mistaken for that of a child process.
if (args is ["child-game", var secondsInLevel])
    return ChildProcess.PlayAndPrintMeasurements(float.Parse(secondsInLevel, CultureInfo.InvariantCulture));
if (args is ["child-attackers", var address])
{
    await ServerBenchmark.FloodServer(address);
    return 0;
}
if (args is ["child-evening", var levelCount])
    return LongSessionBenchmark.PlayAndPrintMeasurements(int.Parse(levelCount, CultureInfo.InvariantCulture));
if (args is ["child-regular", var homeFolder])
    return RegularPlayerBenchmark.PlayAndPrintMeasurements(homeFolder);
if (args is ["child-loudspeakers", var measuredSeconds])
    return SoundServerBenchmark.PlayAndPrintMeasurements(float.Parse(measuredSeconds, CultureInfo.InvariantCulture));
Report.WriteHeader();
if (args is ["server", var playerCountText, ..] && int.TryParse(playerCountText, CultureInfo.InvariantCulture, out var playerCount))
{
    if (args.Contains("restart"))
        await ServerRestartBenchmark.MeasureReconnecting(playerCount);
    else
        await ServerBenchmark.MeasureResponseTimes(playerCount, underAttack: args.Contains("besieged"));
}
else if (args is ["--minute", var seconds])
    ChildProcess.MeasureStartupAndMemory(float.Parse(seconds, CultureInfo.InvariantCulture));
else
    foreach (var (name, measure) in benchmarks)
        if (args.Length == 0 || args.Contains(name))
            measure();
return 0;
