using System.Numerics;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>
/// Measures how much CPU time a frame takes on the screens with the most content, at the size of a large window and without a graphics card. Each
/// frame is drawn completely, as while the player scrolls.
/// </summary>
internal static class LargeScreens
{
    private const int Width = 1920, Height = 1080, FrameCount = 60;

    public static void Measure()
    {
        using var pilot = GamePilot.Start(GameStart.Options);
        pilot.App.Camera.ScreenSize = new Vector2(Width, Height);
        // Disable the news, which would open automatically and cover the screen.
        pilot.Execute("news off");
        Rankings.Open(pilot);
        Measure(pilot, "the rankings");
        foreach (var tutorial in TutorialTable.All)
            TutorialSO.MarkSeen(tutorial.Id);
        Home(pilot);
        Measure(pilot, "the map", "open ChapterOverview");
        Home(pilot);
        Measure(pilot, "the shop", "open Shop");
        Home(pilot);
        Measure(pilot, "a club's chat", "open ClubsFindCreate", "wait 2", "tap JoinClubButton", "wait 2", "tap JoinButton",
            "wait for clubOverview 5");
        Home(pilot);
        Measure(pilot, "a board", "level 100", "wait for playing 20");
    }

    private static void Home(Pilot pilot)
    {
        pilot.Execute("restart", "wait for dashboard 20", "wait 3");
        while (ScreensManager.Instance is { AreAllScreensClosed: false })
            pilot.Execute("key escape", "wait 1");
    }

    private static void Measure(Pilot pilot, string page, params string[] open)
    {
        pilot.Execute([.. open, "wait 3"]);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        List<double> times = [];
        for (var i = 0; i < FrameCount; i++)
        {
            var begun = ThreadClock.Milliseconds;
            pilot.App.Step(1 / 60f);
            pilot.App.Draw(surface.Canvas);
            times.Add(ThreadClock.Milliseconds - begun);
        }
        times.Sort();
        // Report one of the fastest frames, because other programs can slow down the others.
        Report.WriteLine($"a frame of {page} at {Width}x{Height}", $"{times[FrameCount / 10]:0.0} ms", "17.0 ms",
            $"{pilot.App.Drawing.Count} visuals, all drawn; CPU time");
    }
}
