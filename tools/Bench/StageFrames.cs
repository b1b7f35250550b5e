using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>
/// Frames of the stage against a bare loop: the Skia calls of each frame are recorded and made again with no engine around them.
/// </summary>
internal static class StageFrames
{
    private const int Warmup = 60, Frames = 100;

    public static void Measure()
    {
        using (var pilot = GamePilot.Start(GameStart.Options))
        {
            pilot.Do("stage", "size 621x1344");
            pilot.App.Scenes.Lasting.Root.GetAll<Particles>()[0].Emit(200);
            Measure(pilot.App, "the stage", ", 200 particles");
        }
        using (var pilot = GamePilot.Start(GameStart.Options))
        {
            pilot.Do("crowd", "size 621x1344", "wait 2");
            Measure(pilot.App, "a board of 150 tiles", "");
        }
    }

    private static void Measure(App app, string scene, string more)
    {
        using var surface = SKSurface.Create(new SKImageInfo(621, 1344));
        using var nothing = new SKNoDrawCanvas(621, 1344);
        List<double> engine = [], bare = [], own = [];
        for (var i = 0; i < Warmup + Frames; i++)
        {
            var step = Report.Time(() => app.Step(1 / 60f));
            var draw = Report.Time(() => app.Draw(surface.Canvas));
            var walk = Report.Time(() => app.Draw(nothing));
            using var recorder = new SKPictureRecorder();
            app.Draw(recorder.BeginRecording(SKRect.Create(621, 1344)));
            using var picture = recorder.EndRecording();
            var replay = Report.Time(() => picture.Playback(surface.Canvas));
            if (i < Warmup)
                continue;
            engine.Add(step + draw);
            bare.Add(replay);
            own.Add(step + walk);
        }
        var (with, without) = (Report.Median(engine), Report.Median(bare));
        Report.Line($"a frame of {scene}, {app.Drawing.Count} visuals{more}", $"{with:0.00} ms", "", "drawn by the processor");
        Report.Line("the same Skia calls in a bare loop", $"{without:0.00} ms", "", "");
        Report.Line("the frame against the bare loop", $"{with / without:0.00} x", "1.30 x", $"{Report.Median(own):0.000} ms of it without any pixels");
        Report.Line("allocated in a frame at rest", $"{Allocated(app, surface.Canvas)} B", "0 B", "");
    }

    internal static long Allocated(App app, SKCanvas canvas)
    {
        const int frames = 300;
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < frames; i++)
        {
            app.Step(1 / 60f);
            app.Draw(canvas);
        }
        return (GC.GetAllocatedBytesForCurrentThread() - before) / frames;
    }
}
