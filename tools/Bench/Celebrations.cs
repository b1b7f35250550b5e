using System.Diagnostics;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>
/// Measures how much CPU time a frame takes while all effects that praise the player are shown at once, compared with the same board at rest.
/// </summary>
internal static class Celebrations
{
    private const int FrameCount = 60;

    public static void Measure()
    {
        using var pilot = GamePilot.Start(GameStart.Options, disableAdsAndNews: true);
        pilot.Execute("size 621x1344", "wait for OK 20", "level 155", "wait for playing 20", "wait 2", "praise 7", "praise clear", "wait 5");
        using var surface = SKSurface.Create(new SKImageInfo(621, 1344));
        var rest = MeasureFrameTime(pilot.App, surface.Canvas);
        pilot.Execute("praise 7", "wait 0.55", "praise clear", "wait 0.2");
        var praised = MeasureFrameTime(pilot.App, surface.Canvas);
        Report.WriteLine("a frame of a level at rest", $"{rest:0.00} ms", "", "CPU time");
        Report.WriteLine("the same with praise, confetti and stars at once", $"{praised:0.00} ms", $"{1.3 * rest:0.00} ms", "");
    }

    /// <summary>Returns the CPU time per frame in milliseconds. Unlike the elapsed time, other programs hardly affect the CPU time.</summary>
    public static double MeasureFrameTime(App app, SKCanvas canvas, int frames = FrameCount)
    {
        var before = Process.GetCurrentProcess().TotalProcessorTime;
        for (var i = 0; i < frames; i++)
        {
            app.Step(1 / 60f);
            app.Draw(canvas);
        }
        return (Process.GetCurrentProcess().TotalProcessorTime - before).TotalMilliseconds / frames;
    }
}
