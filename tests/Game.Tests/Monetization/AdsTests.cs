using Morvane.Rules;

namespace Morvane.Game.Tests.Monetization;

public sealed class AdsTests : IDisposable
{
    private readonly List<string> _callbacks = [];
    private readonly Pilot _pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;

    public void Dispose() => _pilot.Dispose();

    private void StartAds()
    {
        Ads.StartManager();
        _pilot.Wait(4);
    }

    private void ShowRewarded() => Ads.ShowRewardedAd(() => _callbacks.Add("closed"), () => _callbacks.Add("reward"), "Revive");

    [Fact]
    public void A_rewarded_ad_pauses_the_game_and_pays_only_after_it_has_ended()
    {
        ShowRewarded();
        Assert.Equal(["closed"], _callbacks);
        StartAds();
        _callbacks.Clear();

        ShowRewarded();
        _pilot.Wait(1);
        var seconds = _pilot.App.Clock.ElapsedSeconds;
        _pilot.Wait(3);
        Assert.Equal((true, false, seconds), (Ads.IsAdBeingShown, ButtonLock.IsOpen, _pilot.App.Clock.ElapsedSeconds));
        Assert.Empty(_callbacks);
        _pilot.Wait(2);
        Assert.Equal(["reward", "closed"], _callbacks);
        _pilot.Wait(1);
        Assert.Equal((false, true), (Ads.IsAdBeingShown, ButtonLock.IsOpen));
    }

    [Fact]
    public void An_ad_card_stays_invisible_until_its_picture_is_loaded()
    {
        StartAds();
        ShowRewarded();
        var card = Ads.Object.GetBehavioursInTree<FullScreenAd>()[0];
        var hiddenCheckCount = 0;
        for (; !card.Ready; hiddenCheckCount++)
        {
            Assert.Equal(0, card.Object.GetBehaviour<CanvasGroup>()!.Alpha);
            _pilot.Wait(0.02f);
        }
        Assert.NotEqual(0, hiddenCheckCount);
        _pilot.Wait(0.1f);
        Assert.Equal(1, card.Object.GetBehaviour<CanvasGroup>()!.Alpha);
    }

    [Fact]
    public void Closing_a_rewarded_ad_early_asks_for_confirmation_and_gives_no_reward()
    {
        StartAds();
        ShowRewarded();
        _pilot.Wait(1);
        _pilot.Execute("tap close");
        _pilot.Wait(9);
        Assert.Empty(_callbacks);
        _pilot.Execute("tap NO", "tap close", "tap YES");
        Assert.Equal(["closed"], _callbacks);
        _pilot.Wait(2);
        Assert.True(ButtonLock.IsOpen);
    }

    [Fact]
    public void An_ad_that_opens_when_another_one_closes_also_pays_and_enables_the_buttons_afterwards()
    {
        StartAds();
        Ads.ShowRewardedAd(ShowRewarded, earnedRewardAction: null, "Revive");
        _pilot.Wait(FullScreenAd.SecondsUntilReward + 3);
        Assert.Equal((true, false), (Ads.IsAdBeingShown, ButtonLock.IsOpen));
        Assert.Empty(_callbacks);
        _pilot.Wait(FullScreenAd.SecondsUntilReward + 1);
        Assert.Equal(["reward", "closed"], _callbacks);
        Assert.Equal((false, true), (Ads.IsAdBeingShown, ButtonLock.IsOpen));
    }

    [Fact]
    public void The_reward_is_given_even_if_no_ad_is_available()
    {
        StartAds();
        Ads.AdNetwork.HasAds = false;
        Assert.False(Ads.IsRewardedAdAvailable);
        ShowRewarded();
        _pilot.Wait(0.1f);
        Assert.Equal(["reward", "closed"], _callbacks);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Personalised_ads_mostly_show_the_game_that_the_player_has_looked_at(bool personalised)
    {
        DataStores.Settings.LastOpenedPromotedGame = "tessivar";
        DataStores.Settings.AllowPersonalizedAds = personalised;
        var slot = new AdSlotHandle(_pilot.App, E_AdType.banner, 9);
        var games = new List<string>();
        while (games.Count < 60)
        {
            Ads.AdNetwork.LoadAd(slot, 0);
            _pilot.Wait(1.1f);
            if (Ads.AdNetwork.ConsumeAd(slot) is { } ad)
                games.Add(ad.Game);
        }
        Assert.Equal(personalised, games.Count(static game => game == "tessivar") > 35);
    }

    [Theory]
    [InlineData(10, 1000, false, false)]
    [InlineData(11, 1000, false, true)]
    [InlineData(11, 1000, true, false)]
    [InlineData(11, 89, false, false)]
    [InlineData(11, 90, false, true)]
    public void Interstitial_ads_depend_on_level_cooldown_and_removed_ads(int level, int secondsSinceLast, bool adsRemoved, bool isShown)
    {
        StartAds();
        Progress.CurrentlyPlayingLevel = 11;
        PassMinutes(29);
        Assert.False(Ads.IsInterstitialAdAvailable);
        PassMinutes(1);
        Ads.ShowInterstitialAd(() => _callbacks.Add("first"), "");
        _pilot.Wait(FullScreenAd.MaxDuration + 1);
        Assert.Equal(["first"], _callbacks);
        _pilot.Wait(4);

        _pilot.App.Clock.Shift(TimeSpan.FromSeconds(secondsSinceLast) - TimeSinceLastInterstitial());
        Progress.CurrentlyPlayingLevel = level;
        Inventory.AreAdsRemoved = adsRemoved;
        Ads.ShowInterstitialAd(() => _callbacks.Add("next"), "");
        Assert.Equal((isShown, isShown ? 1 : 2), (Ads.IsAdBeingShown, _callbacks.Count));
        _pilot.Wait(FullScreenAd.MinSeconds + 1);
        if (isShown)
            _pilot.Execute("tap close");
        Assert.Equal(["first", "next"], _callbacks);
        Assert.True(ButtonLock.IsOpen);
    }

    [Fact]
    public void No_interstitial_ad_is_available_right_after_the_computer_wakes_up()
    {
        StartAds();
        Progress.CurrentlyPlayingLevel = 11;
        PassMinutes(20);
        PassMinutes(20);
        Assert.True(Ads.IsInterstitialAdAvailable);
        PassMinutes(12 * 60);
        Assert.False(Ads.IsInterstitialAdAvailable);
    }

    private void PassMinutes(int minutes)
    {
        _pilot.App.Clock.Shift(TimeSpan.FromMinutes(minutes));
        _pilot.Wait(0.1f);
    }

    private TimeSpan TimeSinceLastInterstitial() =>
        _pilot.App.Clock.UtcNow - DateTime.Parse(_pilot.App.Preferences.GetText("InterstitialAdDateTime"), System.Globalization.CultureInfo.InvariantCulture);

    private void StartAdsInLevel(int level)
    {
        StartAds();
        Progress.LastAvailableLevel = level;
        Gameplay.Status = E_GameplayStatus.gameplay;
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
    }

    [Theory]
    [InlineData(12, false)]
    [InlineData(13, true)]
    public void A_banner_is_shown_only_in_levels_from_13_on_and_until_ads_are_removed(int level, bool isShown)
    {
        StartAdsInLevel(level);
        _pilot.Wait(1);
        Assert.Equal(isShown, HasBanner());
        Places.Enter(E_CurrentGameState.shop);
        _pilot.Wait(0.5f);
        Assert.False(HasBanner());
        Places.Leave();
        Inventory.AreAdsRemoved = true;
        _pilot.Wait(8);
        Assert.False(HasBanner());
        Assert.True(Ads.IsRewardedAdAvailable);

        bool HasBanner() => _pilot.Screen.Find("Banner") is not null;
    }

    [Fact]
    public void A_banner_is_replaced_after_a_while_even_without_competing_banners()
    {
        StartAdsInLevel(13);
        var games = new HashSet<string>();
        for (var minutes = 0; minutes < 6; minutes++)
        {
            _pilot.Wait(60);
            games.Add(_pilot.Screen.Find("Banner")!.GetBehaviour<AdBanner>()!.Ad.Game);
        }
        Assert.InRange(games.Count, 2, 3);
    }

    [Fact]
    public void A_banner_stays_visible_until_the_picture_of_the_next_one_has_loaded()
    {
        StartAdsInLevel(13);
        _pilot.Wait(1);
        var loadingBanners = new HashSet<AdBanner>();
        _pilot.FrameEnded += () =>
        {
            var banners = Ads.Object.GetBehavioursInTree<AdBanner>().ToLookup(static banner => banner.IsReady);
            Assert.NotEmpty(banners[true]);
            foreach (var banner in banners[false])
            {
                loadingBanners.Add(banner);
                Assert.False(banner.Object.GetBehavioursInTree<Label>()[0].IsActiveAndEnabled);
            }
        };
        _pilot.Wait(180);
        Assert.NotEmpty(loadingBanners);
        Assert.True(_pilot.WaitFor(static () => Ads.Object.GetBehavioursInTree<AdBanner>().Count == 1, 1));
    }

    [Fact]
    public void A_restart_of_the_game_ends_the_ad_without_a_reward()
    {
        StartAds();
        ShowRewarded();
        _pilot.Wait(2);
        GameManager.Instance.RestartGame();
        ShowRewarded();
        _pilot.Wait(7);
        Assert.Empty(_callbacks);
        Assert.False(Ads.IsAdBeingShown);
        Assert.Null(_pilot.Screen.Find("AdCard"));
    }

    /// <summary>Waiting for the dashboard would take long, so this test does what the dashboard does when it has loaded.</summary>
    [Fact]
    public void The_next_ad_after_a_restart_during_an_ad_grants_its_reward()
    {
        StartAds();
        ShowRewarded();
        _pilot.Wait(2);
        GameManager.Instance.RestartGame();
        Ads.AllowCallbacks();
        _pilot.Wait(2);
        ShowRewarded();
        _pilot.Wait(FullScreenAd.SecondsUntilReward + 1);
        Assert.Equal(["reward", "closed"], _callbacks);
    }

    [Fact]
    public void Crash_reports_dont_name_an_ad_that_a_restart_has_removed()
    {
        ANRVigilor.Instance!.Initialize();
        StartAds();
        ShowRewarded();
        _pilot.Wait(2);
        GameManager.Instance.RestartGame();
        _pilot.App.ReportCrash(new InvalidOperationException("on purpose"));
        var report = Directory.GetFiles(_pilot.App.Storage.Home, $"{ANRReports.CrashPrefix}*").Single();
        Assert.DoesNotContain("ShowAd", File.ReadAllText(report));
    }

    [Fact]
    public void Failed_ad_loads_are_retried_with_exponential_backoff()
    {
        List<double> requestTimes = [];
        AdSlotHandle slot = null!;
        slot = new AdSlotHandle(_pilot.App, E_AdType.rewarded, 1)
        {
            A_RequestAd = () =>
            {
                requestTimes.Add(_pilot.App.Clock.ElapsedSeconds);
                slot.HandleEvent_AdFailedToLoad(performRetry: true);
            },
        };
        slot.RequestAd();
        _pilot.Wait(200);
        Assert.Equal([2, 4, 8, 16, 32, 64, 64], requestTimes.Zip(requestTimes.Skip(1), (one, next) => Math.Round(next - one)));
    }

    [Fact]
    public void A_scheduled_retry_keeps_an_ad_that_has_loaded_meanwhile()
    {
        var slot = new AdSlotHandle(_pilot.App, E_AdType.rewarded, 1);
        slot.RequestAd();
        slot.HandleEvent_AdFailedToLoad(performRetry: true);
        slot.RequestAd();
        slot.HandleEvent_AdLoaded();
        _pilot.Wait(AdSlotHandle.RETRY_COOLDOWN_MIN + 1);
        Assert.Equal((false, AdState.Ready), (slot.RetryWaiting, slot.State));
    }

    [Theory]
    [InlineData("A", 0, 1)]
    [InlineData("B", 0, 1.5f)]
    [InlineData("B", 1, 1.4f)]
    [InlineData("C", 0, 2)]
    [InlineData("C", 4, 1.05f)]
    public void The_fourth_banner_starts_with_a_raised_bid_floor_and_lowers_it_after_each_refusal(string group, int refusals, float factor)
    {
        var test = ABTests.abTestsManager;
        _pilot.App.Preferences.Set($"{E_ABTest.bidfloor_banners}", group);
        test.ClearCacheDictionary();
        var banners = new BannerWaterfall(_pilot.App, Ads.AdNetwork, loaded: static () => { });
        banners.Slots[1].AdValue = 0.0012f;
        Ads.AdNetwork.HasAds = false;
        banners.Slots[3].RequestAd();
        while (refusals-- > 0)
        {
            var floor = banners.PriceFloor;
            Assert.True(_pilot.WaitFor(() => banners.PriceFloor != floor, 3));
        }
        Assert.Equal(1.2f * factor, banners.PriceFloor, 0.0001f);
    }
}
