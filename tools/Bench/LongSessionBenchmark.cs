using Morvane.Base;
using Morvane.Game;

namespace Morvane.Bench;

/// <summary>
/// Measures a long session in a window, without a graphics card: the longest frame while levels are played, the memory after many levels, and the CPU
/// load of the idle home screen.
/// </summary>
internal static class LongSessionBenchmark
{
    private const int FirstLevel = 21;

    private sealed class Measurements
    {
        public bool HasDisplay;
        public double LongestFrameMilliseconds, MemoryMegabytes, HomeScreenCpuPercent;
    }

    public static void MeasureSession(int levelCount)
    {
        var measurements = ChildProcess.RunProcess<Measurements>("child-evening", $"{levelCount}");
        if (!measurements.HasDisplay)
        {
            Report.WriteNoDisplay("a long session in the window");
            return;
        }
        Report.WriteLine("the longest frame in a level at human speed", $"{measurements.LongestFrameMilliseconds:0} ms", "25 ms", "CPU time");
        Report.WriteLine($"memory after {levelCount} levels", $"{measurements.MemoryMegabytes:0} MB", "220 MB");
        Report.WriteLine("CPU load of the idle home screen", $"{measurements.HomeScreenCpuPercent:0.0} %", "12.0 %", "of one core");
    }

    /// <summary>Entry point of the child process: plays the levels, and prints the results for the parent process.</summary>
    public static int PlayAndPrintMeasurements(int levelCount)
    {
        using var home = new TemporaryFolder();
        using var pilot = ChildProcess.StartGame(home.Path);
        if (pilot is null)
        {
            Console.WriteLine(Json.Write(new Measurements()));
            return 0;
        }
        var measurements = new Measurements { HasDisplay = true };
        pilot.Execute($"reach {FirstLevel}", $"level {FirstLevel}", "wait for playing 20");
        // Don't measure the frames of the first second, in which the player only looks at the board.
        pilot.Execute("wait 1");
        double frameStartMilliseconds = 0;
        pilot.FrameStarting += () => frameStartMilliseconds = ThreadClock.Milliseconds;
        pilot.FrameEnded += () =>
        {
            var hasPlayedAllLevels = measurements.MemoryMegabytes > 0;
            if (!Gameplay.playerIsInGameplay || hasPlayedAllLevels)
                return;
            var frameMilliseconds = ThreadClock.Milliseconds - frameStartMilliseconds;
            measurements.LongestFrameMilliseconds = Math.Max(measurements.LongestFrameMilliseconds, frameMilliseconds);
        };
        pilot.Execute("autoplay 0.8");
        for (var level = 1; level < levelCount; level++)
            pilot.Execute("next", "wait 8", "win", "wait for game_result_final 20", "wait 3");
        measurements.MemoryMegabytes = ChildProcess.MeasureMemoryMegabytes(pilot, 10);
        GameManager.Instance.RestartGame();
        pilot.Execute("wait for dashboard 20", "wait 5");
        while (ScreensManager.Instance is { AreAllScreensClosed: false })
            pilot.Execute("key escape", "wait 3");
        ChildProcess.RunFramesFor(pilot, 25);
        measurements.HomeScreenCpuPercent = ChildProcess.MeasureCpuPercent(pilot, 20);
        Console.WriteLine(Json.Write(measurements));
        return 0;
    }
}
