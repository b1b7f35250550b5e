using System.Diagnostics;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>
/// Measures how much CPU time a frame takes while all effects that praise the player are shown at once, compared with the same board at rest.
/// </summary>
internal static class CelebrationBenchmark
{
    private const int MeasuredFrameCount = 60;

    public static void MeasureFrameTimes()
    {
        using var pilot = GamePilot.Start(GameStart.Options, disableAdsAndNews: true);
        pilot.Execute("size 621x1344", "wait for OK 20", "level 155", "wait for playing 20", "wait 2", "praise 7", "praise clear", "wait 5");
        using var surface = SKSurface.Create(new SKImageInfo(621, 1344));
        var restMilliseconds = MeasureCpuMillisecondsPerFrame(pilot.App, surface.Canvas);
        pilot.Execute("praise 7", "wait 0.55", "praise clear", "wait 0.2");
        var praiseMilliseconds = MeasureCpuMillisecondsPerFrame(pilot.App, surface.Canvas);
        Report.WriteLine("a frame of a level at rest", $"{restMilliseconds:0.00} ms", remark: "CPU time");
        Report.WriteLine("the same with praise, confetti and stars at once", $"{praiseMilliseconds:0.00} ms", $"{1.3 * restMilliseconds:0.00} ms");
    }

    /// <summary>Returns the CPU time per frame in milliseconds. Other programs affect the CPU time much less than the elapsed time.</summary>
    public static double MeasureCpuMillisecondsPerFrame(App app, SKCanvas canvas, int frameCount = MeasuredFrameCount)
    {
        var before = Process.GetCurrentProcess().TotalProcessorTime;
        for (var i = 0; i < frameCount; i++)
        {
            app.Step(1 / 60f);
            app.Draw(canvas);
        }
        return (Process.GetCurrentProcess().TotalProcessorTime - before).TotalMilliseconds / frameCount;
    }
}
