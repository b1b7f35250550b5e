using System.Diagnostics;
using System.Globalization;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;

namespace Morvane.Bench;

/// <summary>Runs the game in a child process, for measurements that need a new process: startup time, memory and idle load.</summary>
internal static class ChildProcess
{
    /// <summary>
    /// Results of a child process. Times are in seconds since the process started, except for <see cref="ProcessorSeconds"/>, which is the CPU time
    /// that the process took until the player could tap. Memory is in megabytes, and the CPU load is in percent of one core.
    /// </summary>
    private sealed class Findings
    {
        public bool HasScreen;
        public double FirstFrameSeconds, Level, FirstTapSeconds, ProcessorSeconds;
        public double LevelMemory, HomeMemory, MapMemory;
        public double IdleLoad;
    }

    public static void Measure(float seconds)
    {
        List<Findings> starts = [RunProcess(0)];
        if (!starts[0].HasScreen)
        {
            Report.WriteLine("startup, memory and idle load", "", "", "not measured: there is no display (run it with xvfb-run)");
            return;
        }
        starts.AddRange(Enumerable.Range(0, 4).Select(_ => RunProcess(0)));
        var longRun = RunProcess(seconds);
        ReportTime("from process start to the first frame", start => start.FirstFrameSeconds, "0.80 s");
        ReportTime("to a new player's first level", start => start.Level, "4.00 s");
        ReportTime("until a new player can tap", start => start.FirstTapSeconds, "5.00 s");
        Report.WriteLine("CPU time until then", $"{Report.Median([.. starts.Select(start => start.ProcessorSeconds)]):0.00} s", "", "");
        ReportMemory($"memory after {seconds:0} s in that level", longRun.LevelMemory);
        ReportMemory("memory on the home screen", longRun.HomeMemory);
        ReportMemory("memory on the map", longRun.MapMemory);
        Report.WriteLine("CPU load of a level without input", $"{longRun.IdleLoad:0.0} %", "1.0 %", "of one core");

        void ReportTime(string what, Func<Findings, double> getSeconds, string target) =>
            Report.WriteLine(what, $"{Report.Median([.. starts.Select(getSeconds)]):0.00} s", target, "");
        void ReportMemory(string what, double megabytes) => Report.WriteLine(what, $"{megabytes:0} MB", "250 MB", "");
    }

    /// <summary>
    /// Arguments with which <see cref="Environment.ProcessPath"/> starts this program again: the path of its assembly if the process is the dotnet
    /// command, otherwise none.
    /// </summary>
    public static string[] RestartArguments =>
        Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet" ? [typeof(ChildProcess).Assembly.Location] : [];

    private static Findings RunProcess(float seconds) => RunProcess<Findings>("child", seconds.ToString(CultureInfo.InvariantCulture));

    /// <summary>Starts this program in a child process, and returns the results that it prints.</summary>
    public static T RunProcess<T>(string measurement, string argument) where T : class, new()
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!, [.. RestartArguments, measurement, argument])
        {
            RedirectStandardOutput = true, RedirectStandardError = true,
        };
        // Render without a graphics card, as on the slowest machines.
        start.Environment["SDL_RENDER_DRIVER"] = "software";
        using var process = Process.Start(start)!;
        process.ErrorDataReceived += static (_, _) => { };
        process.BeginErrorReadLine();
        var output = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        return Json.Read<T>(output);
    }

    /// <returns>Null if the game can't open its window, usually because there is no display.</returns>
    public static Pilot? StartGame(string home, bool quiet = false)
    {
        try
        {
            return GamePilot.Start(GameStart.Options with { Home = home, Language = CultureInfo.GetCultureInfo("en-US") },
                inWindow: true, quiet);
        }
        catch (CannotStartException)
        {
            return null;
        }
    }

    /// <summary>Runs in the child process: plays the game as a new player, and prints the results for the parent process.</summary>
    /// <param name="seconds">Seconds in the first level until its memory is measured. If 0, only the startup time is measured.</param>
    public static int Run(float seconds)
    {
        using var home = new TemporaryFolder();
        using var pilot = StartGame(home.Path, quiet: true);
        if (pilot is null)
        {
            Console.WriteLine(Json.Write(new Findings()));
            return 0;
        }
        var found = new Findings { HasScreen = true };
        pilot.RunFrame();
        found.FirstFrameSeconds = SecondsSinceStart;
        while (!pilot.App.Scenes.IsLoaded(SceneNames.Level))
            pilot.RunFrame();
        found.Level = SecondsSinceStart;
        while (!CanTapTutorial(pilot))
            pilot.RunFrame();
        found.FirstTapSeconds = SecondsSinceStart;
        found.ProcessorSeconds = Process.GetCurrentProcess().TotalProcessorTime.TotalSeconds;
        if (seconds > 0)
        {
            found.LevelMemory = MeasureMemory(pilot, seconds);
            GameManager.Instance.RestartGame();
            pilot.Execute("wait for dashboard 15");
            found.HomeMemory = MeasureMemory(pilot, seconds / 2);
            pilot.Execute("open ChapterOverview");
            found.MapMemory = MeasureMemory(pilot, seconds / 2);
            pilot.Execute("level 20", "wait for playing 20");
            // After 20 seconds without a tap, an animated cat offers to shuffle the board. Wait until the cat has appeared, and no longer moves.
            Wait(pilot, 30);
            found.IdleLoad = MeasureLoad(pilot, seconds / 2);
        }
        Console.WriteLine(Json.Write(found));
        return 0;
    }

    /// <summary>Whether the player can already close the tutorial at the start of the first level.</summary>
    private static bool CanTapTutorial(Pilot pilot)
    {
        if (!Gameplay.playerIsInGameplay)
            return false;
        try
        {
            pilot.Screen.GetTapPoint("OK");
            return true;
        }
        catch (PilotException)
        {
            return false;
        }
    }

    public static double MeasureMemory(Pilot pilot, float seconds)
    {
        Wait(pilot, seconds);
        using var self = Process.GetCurrentProcess();
        return self.WorkingSet64 / 1048576.0;
    }

    public static double MeasureLoad(Pilot pilot, float seconds)
    {
        using var self = Process.GetCurrentProcess();
        var before = self.TotalProcessorTime;
        Wait(pilot, seconds);
        self.Refresh();
        return (self.TotalProcessorTime - before).TotalSeconds / seconds * 100;
    }

    private static double SecondsSinceStart => (DateTime.Now - Process.GetCurrentProcess().StartTime).TotalSeconds;

    public static void Wait(Pilot pilot, float seconds)
    {
        var clock = Stopwatch.StartNew();
        while (clock.Elapsed.TotalSeconds < seconds)
            pilot.RunFrame();
    }
}
