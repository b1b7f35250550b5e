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
    /// Results of a child process. Times are in seconds since the process started, except for <see cref="CpuSecondsUntilFirstTap"/>, which is the CPU time
    /// that the process took until the player could tap. Memory is in megabytes, and the CPU load is in percent of one core.
    /// </summary>
    private sealed class Measurements
    {
        public bool HasDisplay;
        public double SecondsUntilFirstFrame, SecondsUntilFirstLevel, SecondsUntilFirstTap, CpuSecondsUntilFirstTap;
        public double LevelMemoryMegabytes, HomeScreenMemoryMegabytes, MapMemoryMegabytes;
        public double IdleCpuPercent;
    }

    public static void MeasureStartupAndMemory(float secondsInLevel)
    {
        List<Measurements> shortRuns = [RunProcess(0)];
        if (!shortRuns[0].HasDisplay)
        {
            Report.WriteNoDisplay("startup, memory and idle load");
            return;
        }
        shortRuns.AddRange(Enumerable.Range(0, 4).Select(_ => RunProcess(0)));
        var longRun = RunProcess(secondsInLevel);
        ReportTime("from process start to the first frame", start => start.SecondsUntilFirstFrame, "0.80 s");
        ReportTime("to a new player's first level", start => start.SecondsUntilFirstLevel, "4.00 s");
        ReportTime("until a new player can tap", start => start.SecondsUntilFirstTap, "5.00 s");
        ReportTime("CPU time until then", start => start.CpuSecondsUntilFirstTap, target: "");
        ReportMemory($"memory after {secondsInLevel:0} s in that level", longRun.LevelMemoryMegabytes);
        ReportMemory("memory on the home screen", longRun.HomeScreenMemoryMegabytes);
        ReportMemory("memory on the map", longRun.MapMemoryMegabytes);
        Report.WriteLine("CPU load of a level without input", $"{longRun.IdleCpuPercent:0.0} %", "1.0 %", "of one core");

        void ReportTime(string metricName, Func<Measurements, double> getSeconds, string target) =>
            Report.WriteLine(metricName, $"{Report.GetMedian([.. shortRuns.Select(getSeconds)]):0.00} s", target);
        void ReportMemory(string metricName, double megabytes) => Report.WriteLine(metricName, $"{megabytes:0} MB", "250 MB");
    }

    /// <summary>
    /// Arguments for starting this program again with <see cref="Environment.ProcessPath"/>. The dotnet command needs the path of this program's
    /// assembly; a compiled program needs no arguments.
    /// </summary>
    public static string[] RestartArguments =>
        Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet" ? [typeof(ChildProcess).Assembly.Location] : [];

    private static Measurements RunProcess(float secondsInLevel) =>
        RunProcess<Measurements>("child-game", secondsInLevel.ToString(CultureInfo.InvariantCulture));

    /// <summary>Starts this program in a child process, and returns the results that it prints.</summary>
    public static T RunProcess<T>(string childMode, string argument) where T : class, new()
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!, [.. RestartArguments, childMode, argument])
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        };
        // Render without a graphics card, as on the slowest machines.
        start.Environment["SDL_RENDER_DRIVER"] = "software";
        using var process = Process.Start(start)!;
        // Read and ignore all errors, otherwise the process would stop as soon as its pipe is full.
        process.ErrorDataReceived += static (_, _) => { };
        process.BeginErrorReadLine();
        var output = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        return Json.Read<T>(output);
    }

    /// <returns>Null if the game can't open its window, usually because there is no display.</returns>
    public static Pilot? StartGame(string homeFolder, bool disableAdsAndNews = false)
    {
        try
        {
            return GamePilot.Start(GameStart.Options with { Home = homeFolder, Language = CultureInfo.GetCultureInfo("en-US") },
                inWindow: true, disableAdsAndNews);
        }
        catch (CannotStartException)
        {
            return null;
        }
    }

    /// <summary>Entry point of the child process: plays the game as a new player, and prints the results for the parent process.</summary>
    /// <param name="secondsInLevel">Seconds to stay in the first level before its memory is measured. If 0, only the startup time is measured.</param>
    public static int PlayAndPrintMeasurements(float secondsInLevel)
    {
        using var home = new TemporaryFolder();
        using var pilot = StartGame(home.Path, disableAdsAndNews: true);
        if (pilot is null)
        {
            Console.WriteLine(Json.Write(new Measurements()));
            return 0;
        }
        var measurements = new Measurements { HasDisplay = true };
        pilot.RunFrame();
        measurements.SecondsUntilFirstFrame = SecondsSinceStart;
        while (!pilot.App.Scenes.IsLoaded(SceneNames.Level))
            pilot.RunFrame();
        measurements.SecondsUntilFirstLevel = SecondsSinceStart;
        while (!CanTapTutorial(pilot))
            pilot.RunFrame();
        measurements.SecondsUntilFirstTap = SecondsSinceStart;
        measurements.CpuSecondsUntilFirstTap = Process.GetCurrentProcess().TotalProcessorTime.TotalSeconds;
        if (secondsInLevel > 0)
            MeasureMemoryAndIdleLoad(pilot, secondsInLevel, measurements);
        Console.WriteLine(Json.Write(measurements));
        return 0;
    }

    private static void MeasureMemoryAndIdleLoad(Pilot pilot, float secondsInLevel, Measurements measurements)
    {
        measurements.LevelMemoryMegabytes = MeasureMemoryMegabytes(pilot, secondsInLevel);
        GameManager.Instance.RestartGame();
        pilot.Execute("wait for dashboard 15");
        measurements.HomeScreenMemoryMegabytes = MeasureMemoryMegabytes(pilot, secondsInLevel / 2);
        pilot.Execute("open ChapterOverview");
        measurements.MapMemoryMegabytes = MeasureMemoryMegabytes(pilot, secondsInLevel / 2);
        pilot.Execute("level 20", "wait for playing 20");
        // After 20 seconds without a tap, an animated cat offers to shuffle the board. Wait until the cat has appeared, and no longer moves.
        RunFramesFor(pilot, 30);
        measurements.IdleCpuPercent = MeasureCpuPercent(pilot, secondsInLevel / 2);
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

    public static double MeasureMemoryMegabytes(Pilot pilot, float waitSeconds)
    {
        RunFramesFor(pilot, waitSeconds);
        using var self = Process.GetCurrentProcess();
        return self.WorkingSet64 / 1048576.0;
    }

    public static double MeasureCpuPercent(Pilot pilot, float durationSeconds)
    {
        using var self = Process.GetCurrentProcess();
        var before = self.TotalProcessorTime;
        RunFramesFor(pilot, durationSeconds);
        self.Refresh();
        return (self.TotalProcessorTime - before).TotalSeconds / durationSeconds * 100;
    }

    private static double SecondsSinceStart => (DateTime.Now - Process.GetCurrentProcess().StartTime).TotalSeconds;

    public static void RunFramesFor(Pilot pilot, float seconds)
    {
        var clock = Stopwatch.StartNew();
        while (clock.Elapsed.TotalSeconds < seconds)
            pilot.RunFrame();
    }
}
