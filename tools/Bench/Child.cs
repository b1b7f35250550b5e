using System.Diagnostics;
using System.Globalization;
using Morvane.Engine;
using Morvane.Game;

namespace Morvane.Bench;

/// <summary>The game in a process of its own, for what only a fresh one can tell: how fast it starts and how much it holds.</summary>
internal static class Child
{
    public static void Measure(float minute)
    {
        var starts = Enumerable.Range(0, 5).Select(_ => Ask(0)).ToList();
        var (_, _, memory, window) = Ask(minute);
        var where = window ? "in a window" : "no screen here: the first picture";
        Report.Line("from process start to the first frame", $"{Report.Median([.. starts.Select(start => start.Start)]):0.00} s", "0.80 s", where);
        Report.Line("to a new player's first level", $"{Report.Median([.. starts.Select(start => start.Level)]):0.00} s", "4.00 s", where);
        Report.Line($"memory after {minute:0} s", $"{memory:0} MB", "250 MB", where);
    }

    private static (double Start, double Level, double Memory, bool InWindow) Ask(float seconds)
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!) { RedirectStandardOutput = true, RedirectStandardError = true };
        if (Path.GetFileNameWithoutExtension(start.FileName) == "dotnet")
            start.ArgumentList.Add(typeof(Child).Assembly.Location);
        start.ArgumentList.Add("child");
        start.ArgumentList.Add(seconds.ToString(CultureInfo.InvariantCulture));
        using var process = Process.Start(start)!;
        var answer = process.StandardOutput.ReadToEnd().Trim().Split(' ');
        process.WaitForExit();
        var numbers = answer[..3].Select(number => double.Parse(number, CultureInfo.InvariantCulture)).ToArray();
        return (numbers[0], numbers[1], numbers[2], answer[3] == "window");
    }

    /// <summary>
    /// Plays for so many seconds, and writes seconds to the first frame and to the first level, megabytes at the end, and whether there
    /// was a window.
    /// </summary>
    public static int Run(float seconds)
    {
        using var home = new TemporaryFolder();
        using var app = new App(GameStart.Options with { Home = home.Path });
        try
        {
            DesktopHost.Open(app);
        }
        catch (CannotStartException)
        {
            // Without a screen it plays all the same, and says so.
        }
        GameStart.Start(app);
        Frame(app);
        var start = SinceStart;
        while (!app.Scenes.IsLoaded(SceneNames.Level))
            Frame(app);
        var level = SinceStart;
        var clock = Stopwatch.StartNew();
        while (clock.Elapsed.TotalSeconds < seconds)
            Frame(app);
        using var self = Process.GetCurrentProcess();
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture,
            $"{start:0.000} {level:0.000} {self.WorkingSet64 / 1048576.0:0} {(app.Window is null ? "none" : "window")}"));
        return 0;
    }

    private static double SinceStart => (DateTime.Now - Process.GetCurrentProcess().StartTime).TotalSeconds;

    private static void Frame(App app)
    {
        if (app.Window is { } window)
        {
            window.Frame();
            return;
        }
        app.Step(1 / 60f);
        app.Picture().Dispose();
        Thread.Sleep(10);
    }
}
