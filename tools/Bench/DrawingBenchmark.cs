using System.Numerics;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>
/// Measures how long a frame of some test scenes takes, and compares this with the time that Skia needs to repeat the same drawing commands without
/// the engine. As nearly all of this time goes into rasterisation, the engine's own share is also measured on a canvas that draws nothing.
/// </summary>
internal static class DrawingBenchmark
{
    private const int WarmupFrameCount = 60, FrameCount = 100;

    public static void MeasureFrameTimes()
    {
        MeasureFrameTimes("the stage", ", 200 particles", 621, 1344, pilot =>
        {
            pilot.Execute("stage");
            pilot.App.Scenes.PersistentScene.Root.GetBehavioursInTree<Particles>()[0].Emit(200);
        });
        MeasureFrameTimes("a board of 150 tiles", "", 621, 1344, pilot => pilot.Execute("crowd", "wait 2"));
        MeasureFrameTimes("the same board", " at 1920x1080", 1920, 1080, pilot => pilot.Execute("crowd", "wait 2"));
    }

    private static void MeasureFrameTimes(string sceneName, string descriptionSuffix, int width, int height, Action<Pilot> openScene)
    {
        using var pilot = GamePilot.Start(GameStart.Options, disableAdsAndNews: true);
        pilot.App.Camera.ScreenSize = new Vector2(width, height);
        openScene(pilot);
        var app = pilot.App;
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        using var noDrawCanvas = new SKNoDrawCanvas(width, height);
        List<double> frameTimes = [], replayTimes = [], engineTimes = [];
        for (var i = 0; i < WarmupFrameCount + FrameCount; i++)
        {
            var stepTime = Report.MeasureMilliseconds(() => app.Step(1 / 60f));
            var drawTime = Report.MeasureMilliseconds(() => app.Draw(surface.Canvas));
            var noDrawTime = Report.MeasureMilliseconds(() => app.Draw(noDrawCanvas));
            using var recorder = new SKPictureRecorder();
            app.Draw(recorder.BeginRecording(SKRect.Create(width, height)));
            using var picture = recorder.EndRecording();
            var replayTime = Report.MeasureMilliseconds(() => picture.Playback(surface.Canvas));
            if (i < WarmupFrameCount)
                continue;
            frameTimes.Add(stepTime + drawTime);
            replayTimes.Add(replayTime);
            engineTimes.Add(stepTime + noDrawTime);
        }
        var medianFrameTime = Report.GetMedian(frameTimes);
        var medianReplayTime = Report.GetMedian(replayTimes);
        Report.WriteLine($"a frame of {sceneName}, {app.DrawList.Count} visuals{descriptionSuffix}", $"{medianFrameTime:0.00} ms",
            remark: "drawn by the CPU");
        Report.WriteLine("compared to the same Skia calls in a bare loop", $"{medianFrameTime / medianReplayTime:0.00} x", "1.30 x",
            $"which takes {medianReplayTime:0.00} ms");
        Report.WriteLine("without any pixels", $"{Report.GetMedian(engineTimes):0.000} ms", "0.400 ms", "the engine's own part");
        Report.WriteLine("allocated per frame at rest", $"{MeasureAllocatedBytesPerFrame(app, surface.Canvas)} B", "0 B");
    }

    /// <summary>
    /// Returns the median of the bytes that are allocated per frame. An average would include the few frames in which the runtime itself allocates
    /// memory to recompile a method.
    /// </summary>
    internal static long MeasureAllocatedBytesPerFrame(App app, SKCanvas canvas)
    {
        List<double> allocatedBytes = [];
        for (var i = 0; i < 300; i++)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            app.Step(1 / 60f);
            app.Draw(canvas);
            allocatedBytes.Add(GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return (long)Report.GetMedian(allocatedBytes);
    }
}
