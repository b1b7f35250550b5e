namespace Morvane.Game;

/// <summary>Shows a banner below the board during levels, and replaces it regularly.</summary>
public sealed class BannersController(HouseAds adNetwork) : Behaviour, IUpdate
{
    private const int FirstLevelWithBanner = 13;

    /// <summary>Seconds between two banners if only one slot is used.</summary>
    private const float SingleSlotRefreshSeconds = 30;

    private BannerWaterfall _waterfall = null!;
    private TaskSlot _refreshLoopHandle = null!;

    /// <summary>Slot of the current banner, which may be hidden. Null if there is no banner.</summary>
    private AdSlotHandle? _displayingBannerHandle;
    private AdBanner? _banner;

    /// <summary>The previous banner. It stays visible until the picture of <see cref="_banner"/> has loaded.</summary>
    private AdBanner? _replacedBanner;

    public AdSlotHandle[] Slots => _waterfall.Slots;

    /// <summary>True while a banner should be visible, whether or not one has loaded.</summary>
    public bool BannerShouldBeDisplayed { get; private set; }
    public bool BannerIsActuallyDisplayed => _banner.IsAlive() && _banner.Object.Active;

    /// <summary>Seconds before the banner of another slot may replace the current one.</summary>
    public static float RefreshRate => ABTests.BidFloorBannersABTestGroup switch
    {
        "D" => 10,
        "E" => 15,
        _ => 5,
    };

    public static bool AreBannerUnlocked => Progress.LastAvailableLevel >= FirstLevelWithBanner;

    /// <summary>Whether levels reserve space for a banner.</summary>
    public static bool ShouldReserveSpace => AreBannerUnlocked && !Inventory.AreAdsRemoved && AdsMediatorManager.Instance.AreAutomaticAdsEnabled;

    protected override void OnCreated()
    {
        _refreshLoopHandle = new TaskSlot(App);
        _waterfall = new BannerWaterfall(App, adNetwork, loaded: ShowBannerIfNeeded);
        APIManager.ShopApiModule.RemoveAdsPurchased += _ => RemoveBanner();
    }

    /// <summary>Starts to load banners.</summary>
    public void RequestBannerAd() => _waterfall.RequestBanner();

    /// <summary>Whether a banner may be visible now: only during a level, and not behind a full-screen ad.</summary>
    public static bool BannerConditionsValid() => ShouldReserveSpace && GameManager.CurrentGameState == E_CurrentGameState.game
        && Gameplay.playerIsInGameplay && !AdsMediatorManager.Instance.IsAdBeingShown;

    /// <summary>
    /// Shows the banner when a level begins, and hides it when the level ends. Checks this in each frame, as levels can begin and end in many ways.
    /// </summary>
    public void Update(float seconds)
    {
        var shouldBeDisplayed = BannerConditionsValid();
        if (shouldBeDisplayed != BannerShouldBeDisplayed)
            ShowBanner(shouldBeDisplayed);
        if (_replacedBanner is not null && _banner is { IsReady: true })
            RemoveReplacedBanner();
    }

    private void ShowBannerIfNeeded()
    {
        if (BannerShouldBeDisplayed && !BannerIsActuallyDisplayed)
            ShowBanner(true);
    }

    /// <summary>Shows the banner if the game's rules allow it now, or hides it.</summary>
    public void ShowBanner(bool enable)
    {
        if (!AdsMediatorManager.Instance.IsAdsMediatorInitialized)
            return;
        BannerShouldBeDisplayed = enable && BannerConditionsValid();
        if (!BannerShouldBeDisplayed)
        {
            HideBanner();
            return;
        }
        _displayingBannerHandle ??= _waterfall.BestSlot;
        if (_displayingBannerHandle is null)
            return;
        _displayingBannerHandle.ShowAd();
        if (_banner.IsAlive())
            _banner.Object.Active = true;
        else if (adNetwork.ConsumeAd(_displayingBannerHandle) is { } ad)
            AddBanner(ad);
        _refreshLoopHandle.Run(BannerWaterfall.UsesAllSlots ? C_BannerRefresh : C_ReplaceBannerRegularly, owner: Object);
    }

    private void HideBanner()
    {
        _refreshLoopHandle.Kill();
        _displayingBannerHandle?.HideAd();
        _banner?.Object.Active = false;
        RemoveReplacedBanner();
    }

    private void AddBanner(HouseAd ad)
    {
        _banner = Object.AddCanvas("Banner", "UI", SortOrders.Banner).Add(new AdBanner(ad));
        AdsMediatorManager.Instance.RegisterRevenue(E_AdType.banner, ad);
    }

    private void RemoveBanner()
    {
        if (_banner.IsAlive())
            _banner.Object.Destroy();
        _banner = null;
        _displayingBannerHandle = null;
        RemoveReplacedBanner();
    }

    /// <summary>Makes room for a new banner in <see cref="_banner"/>, but leaves the current one on the screen until the new one can be seen.</summary>
    private void KeepBannerUntilReplaced()
    {
        RemoveReplacedBanner();
        _replacedBanner = _banner;
        _banner = null;
    }

    private void RemoveReplacedBanner()
    {
        if (_replacedBanner.IsAlive())
            _replacedBanner.Object.Destroy();
        _replacedBanner = null;
    }

    /// <summary>Replaces the banner when the refresh time is over and another slot has an ad. Then starts again, by showing the new banner.</summary>
    private IEnumerator<Wait> C_BannerRefresh()
    {
        yield return Wait.Seconds(RefreshRate);
        while (!_waterfall.HasNextBanner)
            yield return Wait.Seconds(1);
        _displayingBannerHandle?.DestroyAd();
        _displayingBannerHandle = null;
        KeepBannerUntilReplaced();
        _waterfall.RequestBanner();
        ShowBanner(true);
    }

    /// <summary>Replaces the banner regularly, as an ad network would. Used instead of <see cref="C_BannerRefresh"/> if only one slot loads banners.</summary>
    private IEnumerator<Wait> C_ReplaceBannerRegularly()
    {
        while (true)
        {
            yield return Wait.Seconds(SingleSlotRefreshSeconds);
            if (!_banner.IsAlive())
                continue;
            var newAd = adNetwork.GetReplacement(_banner.Ad);
            if (newAd is null)
                continue;
            KeepBannerUntilReplaced();
            AddBanner(newAd);
        }
    }
}
