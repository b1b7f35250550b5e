using System.Numerics;

namespace Morvane.Engine.Tests;

/// <summary>A program without a window whose time stands still between steps.</summary>
public static class TestApp
{
    public static readonly DateTime Morning = new(2026, 1, 1, 8, 0, 0, DateTimeKind.Utc);

    public static App Start(int width = 621, int height = 1344)
    {
        var app = new App(new AppOptions { Name = "test", SteadyClock = Morning, Seed = 1, Layers = ["Default", "Stones", "UI"] });
        app.Camera.Screen = new(width, height);
        app.Scenes.Register("Stage", _ => { });
        app.Scenes.Load("Stage");
        return app;
    }

    /// <summary>Sixty frames a second for as long as asked.</summary>
    public static void Run(this App app, float seconds)
    {
        for (var left = seconds; left > 0.001f; left -= 1 / 60f)
            app.Step(1 / 60f);
    }

    /// <summary>A page of the design's size, in a window of its shape.</summary>
    public static UIRect Page(this App app) => app.Scenes.Active!.AddCanvas("Canvas", "UI").AddPage();

    /// <summary>The middle of a thing in pixels, or a place beside it in units of the design.</summary>
    public static Vector2 Pixel(this IRect part, float right = 0, float up = 0) =>
        part.Rect.App.Camera.WorldToScreen(part.Rect.ToWorldPoint(part.Rect.Bounds.Centre + new Vector2(right, up)));

    public static void Tap(this App app, Vector2 pixel)
    {
        app.Pointer.Press(pixel);
        app.Run(0.05f);
        app.Pointer.Release(pixel);
        app.Run(0.05f);
    }

    /// <summary>Moves evenly for as long as asked, then lets go.</summary>
    public static void Drag(this App app, Vector2 from, Vector2 way, float seconds)
    {
        app.Pointer.Press(from);
        var steps = (int)(seconds * 60);
        for (var i = 1; i <= steps; i++)
        {
            app.Pointer.Move(from + way * i / steps);
            app.Step(1 / 60f);
        }
        app.Pointer.Release(from + way);
    }

    /// <summary>Fails unless some of the rounds allocate nothing: the runtime makes a method anew now and then, late on a busy machine.</summary>
    public static void AllocatesNothing(Action round)
    {
        long Allocated()
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            round();
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
        Assert.Contains(0, Enumerable.Range(0, 12).Select(_ => Allocated()));
    }
}
