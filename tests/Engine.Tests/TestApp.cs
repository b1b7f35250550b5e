using System.Numerics;

namespace Morvane.Engine.Tests;

/// <summary>Starts and operates apps without a window. Only <see cref="App.Step"/> advances their time.</summary>
public static class TestApp
{
    public static readonly DateTime Morning = new(2026, 1, 1, 8, 0, 0, DateTimeKind.Utc);

    public static App Start(int width = 621, int height = 1344)
    {
        var app = new App(new AppOptions { Name = "test", SimulatedStartTime = Morning, Seed = 1, Layers = ["Default", "Stones", "UI"] });
        app.Camera.ScreenSize = new(width, height);
        app.Scenes.Register("Stage", _ => { });
        app.Scenes.Load("Stage");
        return app;
    }

    /// <summary>Runs the app for the given time, at 60 frames per second.</summary>
    public static void Run(this App app, float seconds)
    {
        for (var remainingSeconds = seconds; remainingSeconds > 0.001f; remainingSeconds -= 1 / 60f)
            app.Step(1 / 60f);
    }

    /// <summary>Adds a canvas with a page that is as wide as the design and as high as the window.</summary>
    public static UIRect AddPage(this App app) => app.Scenes.Active!.AddCanvas("Canvas", "UI").AddPage();

    /// <summary>Returns the centre of an element in screen pixels, shifted by an offset in design units.</summary>
    public static Vector2 GetPixel(this IRect element, float right = 0, float up = 0) =>
        element.Rect.App.Camera.WorldToScreen(element.Rect.LocalToWorld(element.Rect.Bounds.Centre + new Vector2(right, up)));

    public static void Tap(this App app, Vector2 pixel)
    {
        app.Pointer.Press(pixel);
        app.Run(0.05f);
        app.Pointer.Release(pixel);
        app.Run(0.05f);
    }

    /// <summary>Drags the pointer at constant speed for the given time, then releases it.</summary>
    /// <param name="distance">Distance and direction in screen pixels, with y pointing down.</param>
    public static void Drag(this App app, Vector2 from, Vector2 distance, float seconds)
    {
        app.Pointer.Press(from);
        var steps = (int)(seconds * 60);
        for (var i = 1; i <= steps; i++)
        {
            app.Pointer.Move(from + distance * i / steps);
            app.Step(1 / 60f);
        }
        app.Pointer.Release(from + distance);
    }

    /// <summary>
    /// Asserts that an action allocates no memory in at least one of twelve attempts. The other attempts may allocate some, because the runtime can
    /// recompile methods at any time.
    /// </summary>
    public static void AssertAllocatesNothing(Action action)
    {
        long MeasureAllocatedBytes()
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            action();
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
        Assert.Contains(0, Enumerable.Range(0, 12).Select(_ => MeasureAllocatedBytes()));
    }
}
