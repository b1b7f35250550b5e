using System.Numerics;
using Morvane.Engine;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>Measures how long a frame takes with thousands of running tasks or tweens.</summary>
internal static class Crowds
{
    private const int Crowd = 10_000;

    public static void Measure()
    {
        Report.Line("a frame with 10,000 running tasks", $"{Frame(app =>
        {
            for (var i = 0; i < Crowd; i++)
                app.Tasks.Run(Forever());
        }):0.00} ms", "1.00 ms", "each does one step per frame");
        Report.Line("a frame with 10,000 running tweens", $"{Frame(app =>
        {
            for (var i = 0; i < Crowd; i++)
                Swing(app, i);
        }):0.00} ms", "1.00 ms", "each moves a different object");
        Report.Line("allocated in a frame with 50 tweens", $"{AllocatedWithTweens()} B", "0 B", "");
    }

    private static App Start()
    {
        var app = new App(new AppOptions { Name = "Bench", SteadyClock = DateTime.UnixEpoch });
        app.Scenes.Register("Crowd", _ => { });
        app.Scenes.Load("Crowd");
        return app;
    }

    private static IEnumerator<Wait> Forever()
    {
        while (true)
            yield return Wait.Frame;
    }

    private static void Swing(App app, int i) =>
        app.Scenes.Active!.Add("Thing").MoveLocalTo(new Vector2(i % 100, 1), 1 + i % 7 * 0.1f).Loops(-1, Loop.YoYo);

    private static double Frame(Action<App> fill)
    {
        using var app = Start();
        fill(app);
        List<double> times = [];
        for (var i = 0; i < 600; i++)
        {
            var time = Report.Time(() => app.Step(1 / 60f));
            if (i >= 200)
                times.Add(time);
        }
        return Report.Median(times);
    }

    private static long AllocatedWithTweens()
    {
        using var app = Start();
        for (var i = 0; i < 50; i++)
            Swing(app, i);
        using var surface = SKSurface.Create(new SKImageInfo(64, 64));
        return StageFrames.Allocated(app, surface.Canvas);
    }
}
