using System.Numerics;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>The pages on which most is drawn, in a large window without a graphics card: whole frames, as while a page scrolls, and at rest.</summary>
internal static class Pages
{
    private const int Width = 1920, Height = 1080, Frames = 60;

    public static void Measure()
    {
        using var pilot = GamePilot.Start(GameStart.Options);
        pilot.App.Camera.Screen = new Vector2(Width, Height);
        pilot.Do("clock 2027-05-01 08:00", "wait for dashboard 20", "reach 100");
        foreach (var tutorial in TutorialTable.Rows)
            TutorialSO.MarkSeen(tutorial.Id);
        Measure(pilot, "a board", "level 100", "wait for playing 20", "wait 3");
        pilot.Do("win 3 9", "wait for game_result_final 20");
        Home(pilot);
        Measure(pilot, "the rankings", "open GoldenTileTournament");
        Home(pilot);
        Measure(pilot, "the map", "open ChapterOverview");
        Home(pilot);
        Measure(pilot, "the shop", "open Shop");
        Home(pilot);
        Measure(pilot, "a club's chat", "open ClubsFindCreate", "wait 2", "tap JoinClubButton", "wait 2", "tap JoinButton", "wait for clubOverview 5");
    }

    private static void Home(Pilot pilot)
    {
        pilot.Do("restart", "news off", "wait for dashboard 20", "wait 3");
        while (ScreensManager.Instance is { AreAllScreensClosed: false })
            pilot.Do("key escape", "wait 1");
    }

    private static void Measure(Pilot pilot, string page, params string[] open)
    {
        pilot.Do([.. open, "wait 3"]);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        var whole = Frame(pilot.App, () => pilot.App.Draw(surface.Canvas));
        Report.Line($"a frame of {page} at {Width}x{Height}", $"{whole:0.0} ms", "17.0 ms", "time of the processor, all of it drawn");
    }

    /// <summary>The tenth part of frames that was least disturbed by what else the machine does.</summary>
    private static double Frame(App app, Action draw)
    {
        List<double> times = [];
        for (var i = 0; i < Frames; i++)
        {
            var begun = Processor.Milliseconds;
            app.Step(1 / 60f);
            draw();
            times.Add(Processor.Milliseconds - begun);
        }
        times.Sort();
        return times[Frames / 10];
    }
}
