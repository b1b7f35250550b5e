using Morvane.Base;
using Morvane.Game;

namespace Morvane.Bench;

/// <summary>
/// Measures a long session in a window, without a graphics card: the longest frame while levels are played, the memory after many levels, and the CPU
/// load of the idle home screen.
/// </summary>
internal static class LongSession
{
    private const int FirstLevel = 21;

    private sealed class Findings
    {
        public bool HasScreen;
        public double LongestFrame, Memory, Home;
    }

    public static void Measure(int levels)
    {
        var found = ChildProcess.RunProcess<Findings>("evening", $"{levels}");
        if (!found.HasScreen)
        {
            Report.WriteLine("a long session in the window", "", "", "not measured: there is no display (run it with xvfb-run)");
            return;
        }
        Report.WriteLine("the longest frame in a level at human speed", $"{found.LongestFrame:0} ms", "25 ms", "CPU time");
        Report.WriteLine($"memory after {levels} levels", $"{found.Memory:0} MB", "220 MB", "");
        Report.WriteLine("CPU load of the idle home screen", $"{found.Home:0.0} %", "12.0 %", "of one core");
    }

    /// <summary>Runs in the child process: plays the levels, and prints the results for the parent process.</summary>
    public static int Run(int levels)
    {
        using var home = new TemporaryFolder();
        using var pilot = ChildProcess.StartGame(home.Path);
        if (pilot is null)
        {
            Console.WriteLine(Json.Write(new Findings()));
            return 0;
        }
        var found = new Findings { HasScreen = true };
        pilot.Execute($"reach {FirstLevel}", $"level {FirstLevel}", "wait for playing 20");
        // Don't measure the frames of the first second, in which the player only looks at the board.
        pilot.Execute("wait 1");
        double begun = 0;
        pilot.FrameStarting += () => begun = ThreadClock.Milliseconds;
        pilot.FrameEnded += () =>
        {
            if (Gameplay.playerIsInGameplay && found.Memory == 0)
                found.LongestFrame = Math.Max(found.LongestFrame, ThreadClock.Milliseconds - begun);
        };
        pilot.Execute("autoplay 0.8");
        for (var level = 1; level < levels; level++)
            pilot.Execute("next", "wait 8", "win", "wait for game_result_final 20", "wait 3");
        found.Memory = ChildProcess.MeasureMemory(pilot, 10);
        GameManager.Instance.RestartGame();
        pilot.Execute("wait for dashboard 20", "wait 5");
        while (ScreensManager.Instance is { AreAllScreensClosed: false })
            pilot.Execute("key escape", "wait 3");
        ChildProcess.Wait(pilot, 25);
        found.Home = ChildProcess.MeasureLoad(pilot, 20);
        Console.WriteLine(Json.Write(found));
        return 0;
    }
}
