using System.Numerics;
using Morvane.Engine;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>Measures how long a frame takes with thousands of running tasks or tweens.</summary>
internal static class TaskAndTweenBenchmark
{
    private const int ItemCount = 10_000;

    public static void MeasureFrameTimes()
    {
        var taskMilliseconds = MeasureFrameMilliseconds((app, _) => app.Tasks.Run(RunForever()));
        Report.WriteLine("a frame with 10,000 running tasks", $"{taskMilliseconds:0.00} ms", "1.00 ms", "each does one step per frame");
        var tweenMilliseconds = MeasureFrameMilliseconds(StartTween);
        Report.WriteLine("a frame with 10,000 running tweens", $"{tweenMilliseconds:0.00} ms", "1.00 ms", "each moves a different object");
        Report.WriteLine("allocated in a frame with 50 tweens", $"{MeasureAllocatedBytesPerFrame()} B", "0 B");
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

    private static void StartTween(App app, int index) =>
        app.Scenes.Active!.AddObject("Thing").MoveLocalTo(new Vector2(index % 100, 1), 1 + index % 7 * 0.1f).SetLoops(-1, LoopMode.YoYo);

    /// <param name="startItem">Starts a task or a tween. Receives its index.</param>
    private static double MeasureFrameMilliseconds(Action<App, int> startItem)
    {
        using var app = StartApp();
        for (var i = 0; i < ItemCount; i++)
            startItem(app, i);
        List<double> times = [];
        for (var i = 0; i < 600; i++)
        {
            var time = Report.MeasureMilliseconds(() => app.Step(1 / 60f));
            if (i >= 200)
                times.Add(time);
        }
        return Report.GetMedian(times);
    }

    private static long MeasureAllocatedBytesPerFrame()
    {
        using var app = StartApp();
        for (var i = 0; i < 50; i++)
            StartTween(app, i);
        using var surface = SKSurface.Create(new SKImageInfo(64, 64));
        return DrawingBenchmark.MeasureAllocatedBytesPerFrame(app, surface.Canvas);
    }
}
