using Morvane.Base;
using Morvane.Game;

namespace Morvane.Bench;

/// <summary>
/// Measures a long play session in a window without a graphics card: a level played at human speed, many more levels, and the idle home screen.
/// </summary>
internal static class Evening
{
    private const int First = 21;

    private sealed class Findings
    {
        public bool HasScreen;
        public double LongestFrame, Memory, Home;
    }

    public static void Measure(int levels)
    {
        var found = Child.Ask<Findings>("evening", $"{levels}");
        if (!found.HasScreen)
        {
            Report.Line("an evening in the window", "", "", "not measured: there is no screen (run it with xvfb-run)");
            return;
        }
        Report.Line("the longest frame in a level at human speed", $"{found.LongestFrame:0} ms", "25 ms", "CPU time");
        Report.Line($"memory after {levels} levels", $"{found.Memory:0} MB", "220 MB", "");
        Report.Line("CPU load of the idle home screen", $"{found.Home:0.0} %", "12.0 %", "of one core");
    }

    public static int Run(int levels)
    {
        using var home = new TemporaryFolder();
        using var pilot = Child.Start(home.Path);
        if (pilot is null)
        {
            Console.WriteLine(Json.Write(new Findings()));
            return 0;
        }
        var found = new Findings { HasScreen = true };
        pilot.Do($"reach {First}", $"level {First}", "wait for playing 20");
        // The player first looks at the board. These frames aren't measured.
        pilot.Do("wait 1");
        double begun = 0;
        pilot.FrameBegins += () => begun = Processor.Milliseconds;
        pilot.FrameEnded += () =>
        {
            if (Gameplay.playerIsInGameplay && found.Memory == 0)
                found.LongestFrame = Math.Max(found.LongestFrame, Processor.Milliseconds - begun);
        };
        pilot.Do("autoplay 0.8");
        for (var level = 1; level < levels; level++)
            pilot.Do("next", "wait 8", "win", "wait for game_result_final 20", "wait 3");
        found.Memory = Child.MemoryAfter(pilot, 10);
        GameManager.Instance.RestartGame();
        pilot.Do("wait for dashboard 20", "wait 5");
        while (ScreensManager.Instance is { AreAllScreensClosed: false })
            pilot.Do("key escape", "wait 3");
        Child.Wait(pilot, 25);
        found.Home = Child.WorkIn(pilot, 20);
        Console.WriteLine(Json.Write(found));
        return 0;
    }
}
