using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>
/// Measures how much CPU time a frame takes while the player scrolls through a tournament's rankings: a hundred players with portraits, crowns and
/// prizes.
/// </summary>
internal static class RankingsBenchmark
{
    private const int MeasuredFrameCount = 120;

    /// <summary>Opens a tournament's rankings, for a player who has won golden tiles and has already seen the tournament's tutorials.</summary>
    public static void OpenRankings(Pilot pilot)
    {
        pilot.Execute("clock 2027-05-01 08:00", "reach 100", "pref set Tutorial_Level_-2_completed 1", "pref set Tutorial_Level_-3_completed 1");
        pilot.Execute("restart", "wait for dashboard 20");
        pilot.Execute("level 100", "wait for playing 20", "win 3 9", "wait for game_result_final 20");
        pilot.Execute("restart", "wait for dashboard 20", "wait 3");
        pilot.Execute("tap GoldenTileTournament", "wait for GoldenTileTournament 5", "wait 3");
    }

    public static void MeasureScrolling()
    {
        using var pilot = GamePilot.Start(GameStart.Options, disableAdsAndNews: true);
        pilot.Execute("size 621x1344");
        OpenRankings(pilot);
        var list = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ListView>()[0];
        using var surface = SKSurface.Create(new SKImageInfo(621, 1344));
        // Scroll down and up once, so that all portraits are loaded.
        MeasureScrollingTo(99);
        MeasureScrollingTo(0);
        pilot.Execute("wait 1");
        var restMilliseconds = CelebrationBenchmark.MeasureCpuMillisecondsPerFrame(pilot.App, surface.Canvas, MeasuredFrameCount);
        var scrollingMilliseconds = (MeasureScrollingTo(99) + MeasureScrollingTo(0)) / 2;
        Report.WriteLine("a frame of a tournament's rankings at rest", $"{restMilliseconds:0.00} ms", remark: "CPU time");
        Report.WriteLine("the same while scrolling past 100 players in 2 s", $"{scrollingMilliseconds:0.00} ms", $"{1.5 * restMilliseconds:0.00} ms");

        double MeasureScrollingTo(int row)
        {
            list.ScrollToCell(row, seconds: MeasuredFrameCount / 60f);
            return CelebrationBenchmark.MeasureCpuMillisecondsPerFrame(pilot.App, surface.Canvas, MeasuredFrameCount);
        }
    }
}
