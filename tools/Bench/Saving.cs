using Morvane.Engine;
using Morvane.Game;

namespace Morvane.Bench;

/// <summary>Loading and saving for a player who has come far, and never had a connection.</summary>
internal static class Saving
{
    private const int Levels = 5000, Requests = 100_000;

    public static void Measure()
    {
        using var home = new TemporaryFolder();
        using (var app = Start(home))
        {
            Run(app, Progress.C_UpdatePlayerProgress([new LevelInfo(Levels, 3, 1000)]));
            Save(app, 10);
            for (var i = 0; i < Requests; i++)
            {
                APIManager.GameplayAPI.LevelStartRegular(Levels, -1);
                if (i % 10 == 0)
                    app.Step(0.01f);
            }
            // Otherwise the next ones would wait for all these.
            app.Storage.Flush();
            Save(app, Requests);
        }
        using var later = Start(home);
        var load = Run(later, DataManager.Instance.LoadPlayerDataAsync());
        Report.Line($"loading a player at level {Levels}", $"{load:0} ms", "150 ms", "all stores, without waits for frames");
        // The first time makes one line of all those that were added.
        Run(later, APIManager.LoadQueue());
        Report.Line($"loading {Requests} requests", $"{Run(later, APIManager.LoadQueue()):0} ms", "", "at the next start");
    }

    private static App Start(TemporaryFolder home)
    {
        var app = new App(GameStart.Options with { Home = home.Path });
        GameStart.Start(app);
        MorvaneGame.Settings.LiveServer = "none";
        app.Scenes.Register("Empty", _ => { });
        app.Scenes.Load("Empty");
        app.Step(0.01f);
        return app;
    }

    private static void Save(App app, int waiting)
    {
        List<double> times = [];
        for (var i = 0; i < 200; i++)
            times.Add(Report.Time(() =>
            {
                APIManager.GameplayAPI.GoldenMatch();
                app.Step(0.01f);
            }));
        Report.Line($"storing a request beside {waiting}", $"{Report.Median(times):0.00} ms", "", "with the frame that saves it");
    }

    /// <returns>The milliseconds that its steps take.</returns>
    private static double Run(App app, IEnumerator<Wait> routine)
    {
        GameTask? task = null;
        var time = Report.Time(() => task = app.Tasks.Run(routine));
        while (task!.Running)
            time += Report.Time(() => app.Step(0.01f));
        return time;
    }
}
