using Morvane.Engine;
using Morvane.Game;

namespace Morvane.Bench;

/// <summary>
/// Measures how long loading and saving take for a player who has won many levels, but was never online, so that all requests to the server are
/// still stored.
/// </summary>
internal static class PlayerDataBenchmark
{
    private const int PlayerLevel = 5000, RequestCount = 100_000;

    public static void MeasureLoadingAndSaving()
    {
        using var home = new TemporaryFolder();
        using (var app = StartApp(home))
        {
            MeasureRoutineMilliseconds(app, Progress.C_UpdatePlayerProgress([new LevelInfo(PlayerLevel, 3, 1000)]));
            MeasureRequestSaving(app, 10);
            for (var i = 0; i < RequestCount; i++)
            {
                APIManager.GameplayAPI.LevelStartRegular(PlayerLevel, -1);
                if (i % 10 == 0)
                    app.Step(0.01f);
            }
            // Write these requests to the file now, otherwise the measured requests would have to wait for them.
            app.Storage.Flush();
            MeasureRequestSaving(app, RequestCount);
        }
        using var restartedApp = StartApp(home);
        var loadingMilliseconds = MeasureRoutineMilliseconds(restartedApp, DataManager.Instance.LoadPlayerDataAsync());
        Report.WriteLine($"loading a player at level {PlayerLevel}", $"{loadingMilliseconds:0} ms", "150 ms", "all stores, without waiting for frames");
        // Don't measure the first load. It takes longer, because it also merges the file's many short lines, one for each request.
        MeasureRoutineMilliseconds(restartedApp, APIManager.LoadQueue());
        var requestLoadingMilliseconds = MeasureRoutineMilliseconds(restartedApp, APIManager.LoadQueue());
        Report.WriteLine($"loading {RequestCount} requests", $"{requestLoadingMilliseconds:0} ms", remark: "at the next start");
    }

    private static App StartApp(TemporaryFolder home)
    {
        var app = new App(GameStart.Options with { Home = home.Path });
        GameStart.Start(app);
        MorvaneGame.Settings.LiveServer = "none";
        app.Scenes.Register("Empty", _ => { });
        app.Scenes.Load("Empty");
        app.Step(0.01f);
        return app;
    }

    private static void MeasureRequestSaving(App app, int storedRequestCount)
    {
        List<double> times = [];
        for (var i = 0; i < 200; i++)
            times.Add(Report.MeasureMilliseconds(() =>
            {
                APIManager.GameplayAPI.GoldenMatch();
                app.Step(0.01f);
            }));
        Report.WriteLine($"storing a request in addition to {storedRequestCount}", $"{Report.GetMedian(times):0.00} ms",
            remark: "including the frame that saves it");
    }

    /// <returns>Total milliseconds of all frames until the routine has ended.</returns>
    private static double MeasureRoutineMilliseconds(App app, IEnumerator<Wait> routine)
    {
        GameTask? task = null;
        var time = Report.MeasureMilliseconds(() => task = app.Tasks.Run(routine));
        while (task!.IsRunning)
            time += Report.MeasureMilliseconds(() => app.Step(0.01f));
        return time;
    }
}
