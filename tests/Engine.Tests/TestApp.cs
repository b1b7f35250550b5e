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
}
