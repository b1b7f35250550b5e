using Morvane.Game.Tests.Events;

namespace Morvane.Game.Tests;

/// <summary>Which ad comes at which place of the game, and which is gone for whoever has bought them away.</summary>
public sealed class AdPlacesTests : IDisposable
{
    private const string TakeGift = "key escape; wait 2; tap DailyGift; wait 2; tap 621,1390; wait 4; tap COLLECT; wait 3";

    private readonly Pilot _pilot = Veterans.Start(64, "2027-03-16 14:00");

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;

    public void Dispose() => _pilot.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Each_place_has_its_ad(bool adsRemoved)
    {
        _pilot.Add("finish", "ends the level as its last tile does", static _ => Finish());
        Begin();
        Interrupts("Level Start", "tap PlayButton");
        Interrupts("After Ribbon animation", "finish");
        _pilot.Do("wait for game_result_final 15", "wait 2");
        Interrupts("Collect Reward", "tap LevelButton");
        Interrupts("Before NoMoreMoves", "lose");
        Pays("Revive", "tap Revive");
        Interrupts("Before NoMoreMoves", "lose");
        Interrupts("NoMoreMoves", "tap Replay");
        Interrupts("Before NoMoreMoves", "lose");
        Pays("SkipLevel", "tap Skip");
        _pilot.Do("wait for game_result_final 15", "wait 2");
        _pilot.GoHome();
        Pays("HolidayGift", "tap HolidayGift");
        _pilot.Do("wait 6", "tap CLAIM", "wait 4");
        Pays("CoinsAfterShop", "tap plus_white", "wait 3", "tap BackButton", "wait 1.5", "tap WATCH AN AD");
        _pilot.Do("wait 3", "key escape", "wait 1");
        Pays("DailyReward", "tap DailyGift", "wait 2", "tap 621,1390", "wait 4", "tap COLLECT x2");
        _pilot.Do("wait 3", "clock +1d");
        _pilot.ComeBack();
        Begin();
        // Nobody is greeted by one on the first return of a day.
        Expect("", "minimise", "clock +5m", "restore");
        Interrupts("After soft close", "minimise", "clock +5m", "restore");
        Interrupts("Load Daily Challenge", "tap DailyChallengeButton");
        _pilot.Do("wait for playing 9", "wait 1");
        Pays("BoosterAd", "tap magic_wand");
        GoHome();
        Interrupts("Level Start on Levels Overview", "tap ChaptersButton", "wait 1.5", "tap Subchapter 1_1", "wait 1.5", "tap LEVEL 1");

        void Begin()
        {
            _pilot.Do("ads on");
            Inventory.AreAdsRemoved = adsRemoved;
        }

        void Interrupts(string place, params string[] way) => Expect(adsRemoved ? "" : place, way);
        void Pays(string place, params string[] way) => Expect(place, way);
    }

    /// <summary>Places that are only there on some days. The gift of the day goes before what an ad brings.</summary>
    [Theory]
    [InlineData("GTT Popup", "2027-03-20 14:00", "tap GoldenTileTournament", "wait 3", "tap LEVEL 128")]
    [InlineData("Club Tournament Intro", "2027-03-20 14:00", "key escape", "wait 2", "tap ClubButton", "wait 2",
        "tap JoinClubButton", "wait 2", "tap JoinButton", "wait 4",
        "open ClubTournamentIntroPopup", "wait 3", "tap LEVEL 128")]
    [InlineData("Zen Event", "2027-03-24 14:00", "tap zenEvent", "wait 3", "tap LEVEL 128")]
    [InlineData("BoltsForAd", "2027-03-20 14:00", TakeGift, "wait 4", "tap BoltsForAd")]
    [InlineData("CoinsAfterLevel", "2027-03-23 14:00", TakeGift, "level 128", "wait for playing 9", "win",
        "wait for game_result_final 9", "wait 3", "tap CoinsForAd")]
    public void Some_days_have_ads_of_their_own(string place, string day, params string[] way)
    {
        _pilot.Do($"clock {day}", "reach 128");
        _pilot.ComeBack();
        _pilot.Do("ads on");
        Expect(place, [.. way.SelectMany(static step => step.Split("; "))]);
    }

    /// <summary>An ad that was expected may be gone when its moment comes.</summary>
    [Theory]
    [InlineData(true, "After Ribbon animation")]
    [InlineData(false, "")]
    public void The_coins_for_a_kept_time_limit_show_once_and_not_below_an_ad(bool comes, string after)
    {
        _pilot.Do("give coin 100", "ads on", "clock +16m", "wait 2", "clock +16m", "wait 2", "timed 70", "wait for TimerChallenge 10",
            "wait 0.8", "tap Accept", "wait for playing 10", "wait 2");
        var opened = new List<string>();
        ScreensManager.OnScreenOpened.Add(_pilot.App, _ => opened.Add(Ads.LastPlace));
        Finish();
        _pilot.Wait(1);
        Ads.Network.HasAny = comes;
        if (comes)
        {
            Assert.True(_pilot.WaitFor(static () => Ads.IsAdBeingShown, 4));
            _pilot.Wait(AdCard.RewardTime + 1);
            _pilot.Do("tap close");
        }
        _pilot.Do("wait for TimerChallenge 4", "wait 5", "tap Collect", "wait for game_result_final 15");
        Assert.Equal([after], opened);
    }

    /// <summary>After a pause that is long enough, in which the game has gone on.</summary>
    private void Expect(string place, params string[] way)
    {
        _pilot.Do("clock +16m", "wait 2", "clock +16m", "wait 2");
        _pilot.Do(way);
        var shown = _pilot.WaitFor(static () => Ads.IsAdBeingShown, 4);
        Assert.Equal(place, shown ? Ads.LastPlace : "");
        if (!shown)
            return;
        _pilot.Wait(AdCard.RewardTime + 1);
        if (_pilot.Sight.Find("AdCard") is not null)
            _pilot.Do("tap close");
        _pilot.Wait(1.5f);
    }

    private void GoHome() => _pilot.Do("wait for playing 9", "wait 1", "tap BackButton", "wait for dashboard 5", "wait 2");

    private static string? Finish()
    {
        var board = MorvaneBoardManager.Instance!;
        board.HideBoard(p_saveState: false);
        board.FinishLevel(cancelAd: false);
        return null;
    }
}
