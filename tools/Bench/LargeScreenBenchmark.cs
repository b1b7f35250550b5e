using System.Numerics;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>
/// Measures how much CPU time a frame takes on the screens with the most content, at the size of a large window and without a graphics card. Each
/// frame is drawn completely, as it is during scrolling.
/// </summary>
internal static class LargeScreenBenchmark
{
    private const int Width = 1920, Height = 1080, MeasuredFrameCount = 60;

    public static void MeasureFrameTimes()
    {
        using var pilot = GamePilot.Start(GameStart.Options);
        pilot.App.Camera.ScreenSize = new Vector2(Width, Height);
        // Disable the news, which would open automatically and cover the screen.
        pilot.Execute("news off");
        RankingsBenchmark.OpenRankings(pilot);
        MeasureFrameTimes(pilot, "the rankings");
        foreach (var tutorial in TutorialTable.All)
            TutorialSO.MarkSeen(tutorial.Id);
        ReturnToHomeScreen(pilot);
        MeasureFrameTimes(pilot, "the map", "open ChapterOverview");
        ReturnToHomeScreen(pilot);
        MeasureFrameTimes(pilot, "the shop", "open Shop");
        ReturnToHomeScreen(pilot);
        MeasureFrameTimes(pilot, "a club's chat", "open ClubsFindCreate", "wait 2", "tap JoinClubButton", "wait 2", "tap JoinButton",
            "wait for clubOverview 5");
        ReturnToHomeScreen(pilot);
        MeasureFrameTimes(pilot, "a board", "level 100", "wait for playing 20");
    }

    private static void ReturnToHomeScreen(Pilot pilot)
    {
        pilot.Execute("restart", "wait for dashboard 20", "wait 3");
        while (ScreensManager.Instance is { AreAllScreensClosed: false })
            pilot.Execute("key escape", "wait 1");
    }

    private static void MeasureFrameTimes(Pilot pilot, string screenName, params string[] openingCommands)
    {
        pilot.Execute([.. openingCommands, "wait 3"]);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        List<double> times = [];
        for (var i = 0; i < MeasuredFrameCount; i++)
        {
            var startMilliseconds = ThreadClock.Milliseconds;
            pilot.App.Step(1 / 60f);
            pilot.App.Draw(surface.Canvas);
            times.Add(ThreadClock.Milliseconds - startMilliseconds);
        }
        times.Sort();
        // Report the tenth percentile, because other programs can slow down single frames.
        Report.WriteLine($"a frame of {screenName} at {Width}x{Height}", $"{times[MeasuredFrameCount / 10]:0.0} ms", "17.0 ms",
            $"{pilot.App.DrawList.Count} visuals, all drawn; CPU time");
    }
}
