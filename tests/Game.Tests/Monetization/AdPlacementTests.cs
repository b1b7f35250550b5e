using Morvane.Game.Tests.Events;
using Morvane.Rules;

namespace Morvane.Game.Tests.Monetization;

/// <summary>Tests which ad is shown at which placement, with and without the purchase that removes ads.</summary>
public sealed class AdPlacementTests : IDisposable
{
    private const string ClaimDailyGift = "key escape; wait 2; tap DailyGift; wait 2; tap 621,1390; wait 4; tap COLLECT; wait 3";

    private readonly Pilot _pilot = Veterans.Start(64, "2027-03-16 14:00");

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;

    public void Dispose() => _pilot.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Every_placement_shows_its_ad_except_interstitials_once_ads_are_removed(bool adsRemoved)
    {
        _pilot.AddCommand("finish", "ends the level as its last tile does", static _ => FinishLevel());
        EnableAds();
        ExpectInterstitial("Level Start", "tap PlayButton");
        ExpectInterstitial("After Ribbon animation", "finish");
        _pilot.Execute("wait for game_result_final 15", "wait 2");
        ExpectInterstitial("Collect Reward", "tap LevelButton");
        ExpectInterstitial("Before NoMoreMoves", "lose");
        ExpectRewardedAd("Revive", "tap Revive");
        ExpectInterstitial("Before NoMoreMoves", "lose");
        ExpectInterstitial("NoMoreMoves", "tap Replay");
        ExpectInterstitial("Before NoMoreMoves", "lose");
        ExpectRewardedAd("SkipLevel", "tap Skip");
        _pilot.Execute("wait for game_result_final 15", "wait 2");
        _pilot.GoHome();
        ExpectRewardedAd("HolidayGift", "tap HolidayGift");
        _pilot.Execute("wait 6", "tap CLAIM", "wait 4");
        ExpectRewardedAd("CoinsAfterShop", "tap plus_white", "wait 3", "tap BackButton", "wait 1.5", "tap WATCH AN AD");
        _pilot.Execute("wait 3", "key escape", "wait 1");
        ExpectRewardedAd("DailyReward", "tap DailyGift", "wait 2", "tap 621,1390", "wait 4", "tap COLLECT x2");
        _pilot.Execute("wait 3", "clock +1d");
        _pilot.RestartToDashboard();
        EnableAds();
        // The first return on a day shows no ad.
        ExpectAd("", "minimise", "clock +5m", "restore");
        ExpectInterstitial("After soft close", "minimise", "clock +5m", "restore");
        ExpectInterstitial("Load Daily Challenge", "tap DailyChallengeButton");
        _pilot.Execute("wait for playing 9", "wait 1");
        ExpectRewardedAd("BoosterAd", "tap magic_wand");
        GoHome();
        ExpectInterstitial("Level Start on Levels Overview", "tap ChaptersButton", "wait 1.5", "tap Subchapter 1_1", "wait 1.5", "tap LEVEL 1");

        void EnableAds()
        {
            _pilot.Execute("ads on");
            Inventory.AreAdsRemoved = adsRemoved;
        }

        void ExpectInterstitial(string placement, params string[] commands) => ExpectAd(adsRemoved ? "" : placement, commands);
        void ExpectRewardedAd(string placement, params string[] commands) => ExpectAd(placement, commands);
    }

    /// <summary>Some cases claim the daily gift first, because its button takes the place of those that offer rewards for ads.</summary>
    [Theory]
    [InlineData("GTT Popup", "2027-03-20 14:00", "tap GoldenTileTournament", "wait 3", "tap LEVEL 128")]
    [InlineData("Club Tournament Intro", "2027-03-20 14:00", "key escape", "wait 2", "tap ClubButton", "wait 2",
        "tap JoinClubButton", "wait 2", "tap JoinButton", "wait 4",
        "open ClubTournamentIntroPopup", "wait 3", "tap LEVEL 128")]
    [InlineData("Zen Event", "2027-03-24 14:00", "tap zenEvent", "wait 3", "tap LEVEL 128")]
    [InlineData("BoltsForAd", "2027-03-20 14:00", ClaimDailyGift, "wait 4", "tap BoltsForAd")]
    [InlineData("CoinsAfterLevel", "2027-03-23 14:00", ClaimDailyGift, "level 128", "wait for playing 9", "win",
        "wait for game_result_final 9", "wait 3", "tap CoinsForAd")]
    public void Placements_that_exist_only_on_certain_days_show_their_ads(string placement, string day, params string[] commands)
    {
        _pilot.Execute($"clock {day}", "reach 128");
        _pilot.RestartToDashboard();
        _pilot.Execute("ads on");
        ExpectAd(placement, [.. commands.SelectMany(static step => step.Split("; "))]);
    }

    [Fact]
    public void Thunders_for_an_ad_are_offered_even_if_the_ad_loads_while_the_claimed_daily_gift_disappears()
    {
        _pilot.Execute("clock 2027-03-20 14:00", "reach 128");
        _pilot.RestartToDashboard();
        _pilot.Execute("ads on", "key escape", "wait 2");
        Ads.AdNetwork.HasAds = false;
        DailyReward.ReceiveDailyReward(E_RewardType.coin, 10, 1);
        _pilot.Wait(0.1f);
        Ads.AdNetwork.HasAds = true;
        AdsMediatorManager.RewardedAdLoaded.Raise();
        _pilot.Execute("wait for BoltsForAd 1");
    }

    /// <summary>In the second case, an ad is available when the level ends, but not any more when it is to be shown.</summary>
    [Theory]
    [InlineData(true, "After Ribbon animation")]
    [InlineData(false, "")]
    public void The_timer_challenge_reward_opens_only_once_and_never_behind_an_ad(bool isAdAvailable, string expectedPlacement)
    {
        _pilot.Execute("give coin 100", "ads on", "clock +16m", "wait 2", "clock +16m", "wait 2", "timed 70", "wait for TimerChallenge 10",
            "wait 0.8", "tap Accept", "wait for playing 10", "wait 2");
        var opened = new List<string>();
        ScreensManager.OnScreenOpened.Add(_pilot.App, _ => opened.Add(Ads.LastAdPlacement));
        FinishLevel();
        _pilot.Wait(1);
        Ads.AdNetwork.HasAds = isAdAvailable;
        if (isAdAvailable)
        {
            Assert.True(_pilot.WaitFor(static () => Ads.IsAdBeingShown, 4));
            _pilot.Wait(FullScreenAd.SecondsUntilReward + 1);
            _pilot.Execute("tap close");
        }
        _pilot.Execute("wait for TimerChallenge 4", "wait 5", "tap Collect", "wait for game_result_final 15");
        Assert.Equal([expectedPlacement], opened);
    }

    /// <summary>
    /// Lets 32 minutes pass, goes to a placement, checks its ad and closes it. The time passes in two steps, because there are no interstitial ads for
    /// a while after a single step of half an hour, as if the computer had been asleep.
    /// </summary>
    /// <param name="placement">The placement that shows an ad; empty if none may.</param>
    /// <param name="commands">Pilot commands that lead to the placement.</param>
    private void ExpectAd(string placement, params string[] commands)
    {
        _pilot.Execute("clock +16m", "wait 2", "clock +16m", "wait 2");
        _pilot.Execute(commands);
        var shown = _pilot.WaitFor(static () => Ads.IsAdBeingShown, 4);
        Assert.Equal(placement, shown ? Ads.LastAdPlacement : "");
        if (!shown)
            return;
        _pilot.Wait(FullScreenAd.SecondsUntilReward + 1);
        if (_pilot.Screen.Find("AdCard") is not null)
            _pilot.Execute("tap close");
        _pilot.Wait(1.5f);
    }

    private void GoHome() => _pilot.Execute("wait for playing 9", "wait 1", "tap BackButton", "wait for dashboard 5", "wait 2");

    private static string? FinishLevel()
    {
        var board = MorvaneBoardManager.Instance!;
        board.HideBoard(p_saveState: false);
        board.FinishLevel(cancelAd: false);
        return null;
    }
}
