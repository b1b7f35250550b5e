/*
 * Plays through a season by moving the clock from one event to the next and compares the inventory
 * before and after rewards are collected. Each round of the main loop covers a tournament from
 * Friday to Monday, and PlayZenWeek fills the gap after the second one. Screenshots are gathered
 * on the way in one shared sheet, which is written to disk at the end if SEASON_SHEET is set. The
 * steps depend on each other, since the inventory and the simulated date carry over.
 */
using Morvane.Game.DevTools;
using SkiaSharp;

namespace Morvane.Game.Tests.Events;

/// <summary>
/// Plays the tournaments of three weekends, and the zen week between the last two. Set SEASON_SHEET to a file name to save a sheet of screenshots.
/// </summary>
public sealed class SeasonTests
{
    private readonly ContactSheet _sheet = new(6);

    private void AddScreenshot(Pilot pilot) => _sheet.Add(pilot.App.RenderToImage());

    /// <summary>
    /// Wins the levels one after another and returns to the dashboard, where the next event button
    /// can be tapped.
    /// </summary>
    private static void WinLevels(Pilot pilot, int levelCount, int goldenTiles)
    {
        for (; levelCount > 0; levelCount--)
            pilot.WinLevel(goldenTiles);
        pilot.GoHome();
    }

    [Fact(Explicit = true)]
    public void All_rewards_of_three_tournaments_and_a_zen_week_are_credited()
    {
        using var pilot = Veterans.Start(128, "2026-12-11 12:00");
        pilot.Execute("size 414x896");
        var friday = new DateTime(2026, 12, 11);
        for (var weekend = 0; weekend < 3; weekend++, friday = friday.AddDays(7))
        {
            pilot.Execute($"clock {friday:yyyy-MM-dd} 12:00", "wait 2");
            AddScreenshot(pilot);
            WinLevels(pilot, 3, 9);
            pilot.Execute($"clock {friday.AddDays(2):yyyy-MM-dd} 18:00", "wait 1");
            // Together with the 3 levels of Friday this makes 8 wins with 9 golden tiles each, 72
            // for the weekend.
            WinLevels(pilot, 5, 9);
            pilot.Execute("tap GoldenTileTournament", "wait for GoldenTileTournament 5", "wait 2");
            AddScreenshot(pilot);
            // The clock stops two seconds short of 10:00 on Monday and then runs for four, so the
            // tournament ends while the game is watching.
            pilot.Execute("tap BackButton", "wait 1", $"clock {friday.AddDays(3):yyyy-MM-dd} 09:59:58", "wait 4");
            // The balances are read before the end screen opens, so that they don't contain the
            // reward yet.
            var coins = Inventory.Coins;
            var flowers = GoldenTileTournament.CurrentFlowers;
            pilot.Execute("tap GoldenTileTournament", "wait for GoldenTileTournamentEnd 6", "wait 1");
            AddScreenshot(pilot);
            pilot.Execute("tap Collect", "wait 14");
            AddScreenshot(pilot);
            var reward = GoldenTileTournament.EndTournamentReward;
            Assert.Equal((coins + reward.Coins, flowers + reward.Flowers), (Inventory.Coins, GoldenTileTournament.CurrentFlowers));
            pilot.Execute("tap CONTINUE", "wait 1.2");
            AddScreenshot(pilot);
            // The last round stops on the dashboard side of the final screen, because the end of
            // the season is checked after the loop.
            if (weekend == 2)
                break;
            pilot.Wait(8);
            if (weekend == 1)
                PlayZenWeek(pilot, friday.AddDays(4));
        }
        Assert.Equal(E_ScreenName.EndOfSeasonPopup, ScreensManager.Instance!.currentScreenName);
        pilot.Execute("tap CLAIM", "wait 6");
        AddScreenshot(pilot);
        if (Environment.GetEnvironmentVariable("SEASON_SHEET") is not { } file)
            return;
        using var sheet = _sheet.Draw();
        File.WriteAllBytes(file, sheet.Encode(SKEncodedImageFormat.Jpeg, 88).ToArray());
    }

    /// <summary>Claims the next visible reward, or scrolls down the list of tiers.</summary>
    private static void ClaimRewardOrScroll(Pilot pilot)
    {
        try
        {
            // The tap throws if no claim button is in view, and the list is scrolled instead.
            pilot.Execute("tap CLAIM", "wait 0.6");
        }
        catch (PilotException)
        {
            pilot.Execute("drag 621,1000 to 621,1500", "wait 1");
        }
    }

    private void PlayZenWeek(Pilot pilot, DateTime day)
    {
        pilot.Execute($"clock {day:yyyy-MM-dd} 12:00", "wait 2", "tap zenEvent", "wait for ZenEvent 3", "wait 1",
            "tap GET THE PASS", "wait 1", "tap Buy", "wait 1", "tap BUY", "wait 1", "tap OK", "wait 4");
        AddScreenshot(pilot);
        pilot.Execute("tap BackButton", "wait 1");
        // The last tier's upper limit is the number of wins that unlocks the whole list.
        WinLevels(pilot, ZenEvent.TiersData[^1].maxProgressToUnlockNextTear, 0);
        pilot.Execute("tap zenEvent", "wait 12");
        AddScreenshot(pilot);
        // Read after the pass has been bought and the levels won, so the difference comes from the
        // claimed tiers.
        var coins = Inventory.Coins;
        var silver = Inventory.ZenSilver;
        // Lists two rewards per tier, the free one and the one from the pass, as pairs of name and
        // amount. The check below adds up coins and silver; other items are not compared.
        var rewards = ZenEvent.TiersData.SelectMany(tier =>
            new[] { (tier.freeItemName, tier.freeItemAmount), (tier.passItemName, tier.passItemAmount) }).ToArray();
        // The limit of 60 tries ends the loop if a reward can't be reached. The sums below would
        // then show what is missing.
        for (var tries = 0; ZenEvent.ClaimableRewardCount > 0 && tries < 60; tries++)
            ClaimRewardOrScroll(pilot);
        pilot.Wait(2);
        AddScreenshot(pilot);
        Assert.Equal((coins + rewards.Where(one => one.Item1 == "coins").Sum(one => one.Item2),
            silver + rewards.Where(one => one.Item1 == "zen_silver").Sum(one => one.Item2)),
            (Inventory.Coins, Inventory.ZenSilver));
        pilot.Execute("tap BackButton", "wait 2");
    }
}
