using System.Numerics;
using Morvane.Engine;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>Measures how long a frame takes with thousands of running tasks or tweens.</summary>
internal static class TasksAndTweens
{
    private const int ItemCount = 10_000;

    public static void Measure()
    {
        Report.WriteLine("a frame with 10,000 running tasks", $"{MeasureFrame(app =>
        {
            for (var i = 0; i < ItemCount; i++)
                app.Tasks.Run(RunForever());
        }):0.00} ms", "1.00 ms", "each does one step per frame");
        Report.WriteLine("a frame with 10,000 running tweens", $"{MeasureFrame(app =>
        {
            for (var i = 0; i < ItemCount; i++)
                StartTween(app, i);
        }):0.00} ms", "1.00 ms", "each moves a different object");
        Report.WriteLine("allocated in a frame with 50 tweens", $"{MeasureAllocation()} B", "0 B", "");
    }

    private static App StartApp()
    {
        var app = new App(new AppOptions { Name = "Bench", SimulatedStartTime = DateTime.UnixEpoch });
        app.Scenes.Register("Crowd", _ => { });
        app.Scenes.Load("Crowd");
        return app;
    }

    private static IEnumerator<Wait> RunForever()
    {
        while (true)
            yield return Wait.NextFrame;
    }

    private static void StartTween(App app, int i) =>
        app.Scenes.Active!.AddObject("Thing").MoveLocalTo(new Vector2(i % 100, 1), 1 + i % 7 * 0.1f).SetLoops(-1, LoopMode.YoYo);

    private static double MeasureFrame(Action<App> fill)
    {
        using var app = StartApp();
        fill(app);
        List<double> times = [];
        for (var i = 0; i < 600; i++)
        {
            var time = Report.MeasureTime(() => app.Step(1 / 60f));
            if (i >= 200)
                times.Add(time);
        }
        return Report.Median(times);
    }

    private static long MeasureAllocation()
    {
        using var app = StartApp();
        for (var i = 0; i < 50; i++)
            StartTween(app, i);
        using var surface = SKSurface.Create(new SKImageInfo(64, 64));
        return StageFrames.MeasureAllocatedBytes(app, surface.Canvas);
    }
}
