namespace Morvane.Game;

/// <summary>
/// Shows a banner below the board during levels. In some A/B test groups, four slots compete: every few seconds, the most valuable of their banners
/// replaces the current one.
/// </summary>
public sealed class BannersController(HouseAds adNetwork) : Behaviour, IUpdate
{
    private const int FirstLevelWithBanner = 13, FourthSlotId = 4;

    /// <summary>How often the minimum price of the fourth slot can be lowered.</summary>
    private const int MaxPriceReductions = 4;

    /// <summary>Slot of the current banner, which may be hidden. Null if there is no banner.</summary>
    private AdSlotHandle? _displayingBannerHandle;
    private AdBanner? _banner;
    private TaskSlot _refreshLoopHandle = null!;

    /// <summary>Failed ad requests for the fourth slot since its minimum price was last reset. Each failure lowers that price.</summary>
    private int _bannerHandle4HasNoFill;

    public AdSlotHandle[] Slots { get; private set; } = [];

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

    /// <summary>Whether four slots load banners, of which the most valuable one is shown. If false, only the first slot is used.</summary>
    private static bool IsBiddingEnabled => ABTests.ShouldBidFloorBanners;
    private IEnumerable<AdSlotHandle> SlotsInUse => Slots.Take(IsBiddingEnabled ? FourthSlotId : 1);

    /// <summary>
    /// Minimum price of the fourth slot, in US dollars per thousand ads. It starts above the prices of the other slots, and is lowered after each
    /// failed request.
    /// </summary>
    public float PriceFloor
    {
        get
        {
            float[] factors = ABTests.BidFloorBannersABTestGroup switch
            {
                "B" or "D" => [1.5f, 1.4f, 1.3f, 1.2f, 1.1f],
                "C" or "E" => [2, 1.5f, 1.25f, 1.1f, 1.05f],
                _ => [1, 1, 1, 1, 1],
            };
            var highestPrice = Slots.Take(FourthSlotId - 1).Max(static slot => slot.CMPFloor);
            return highestPrice * factors[_bannerHandle4HasNoFill];
        }
    }

    protected override void OnCreated()
    {
        _refreshLoopHandle = new TaskSlot(App);
        Slots = [.. Enumerable.Range(1, FourthSlotId).Select(CreateSlot)];
        adNetwork.Loaded += OnAdLoaded;
        adNetwork.LoadFailed += OnAdLoadFailed;
        APIManager.ShopApiModule.RemoveAdsPurchased += _ => RemoveBanner();
    }

    private AdSlotHandle CreateSlot(int id)
    {
        // Declare the variable first, because the slot's callbacks refer to the slot itself.
        AdSlotHandle slot = null!;
        slot = new AdSlotHandle(App, E_AdType.banner, id)
        {
            A_RequestAd = () => adNetwork.LoadAd(slot, priceFloor: id == FourthSlotId ? PriceFloor : 0),
            A_ShowAd = () => ShowBannerFrom(slot),
            A_HideAd = () => _banner?.Object.Active = false,
            A_DestroyAd = RemoveBanner,
            A_EV_OnAdLoaded = ShowBannerIfNeeded,
        };
        return slot;
    }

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
    }

    /// <summary>Shows the banner if the game's rules allow it now, or hides it.</summary>
    public void ShowBanner(bool enable)
    {
        if (!AdsMediatorManager.Instance.IsAdsMediatorInitialized)
            return;
        BannerShouldBeDisplayed = enable && BannerConditionsValid();
        if (!BannerShouldBeDisplayed)
        {
            _displayingBannerHandle?.HideAd();
            _refreshLoopHandle.Kill();
            return;
        }
        if (_displayingBannerHandle is null)
        {
            var readySlots = SlotsInUse.Where(static slot => slot.State == AdState.Ready);
            _displayingBannerHandle = AdsMediatorManager.GetBestHandleFromArray([.. readySlots]);
        }
        if (_displayingBannerHandle is null)
            return;
        _displayingBannerHandle.ShowAd();
        _refreshLoopHandle.Run(IsBiddingEnabled ? C_BannerRefresh : C_ReplaceBannerRegularly, owner: Object);
    }

    private void ShowBannerIfNeeded()
    {
        if (BannerShouldBeDisplayed && !BannerIsActuallyDisplayed)
            ShowBanner(true);
    }

    /// <summary>Shows the hidden banner again. If there is none, adds one with the ad of the given slot.</summary>
    private void ShowBannerFrom(AdSlotHandle slot)
    {
        if (_banner.IsAlive())
            _banner.Object.Active = true;
        else if (adNetwork.ConsumeAd(slot) is { } ad)
            AddBanner(ad);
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
    }

    /// <summary>Requests an ad for the first slot that has none and isn't loading one.</summary>
    public void RequestBannerAd() => SlotsInUse.FirstOrDefault(static slot => slot.State == AdState.None)?.RequestAd();

    /// <summary>Replaces the banner when the refresh time is over and another slot has an ad. Then starts again, by showing the new banner.</summary>
    private IEnumerator<Wait> C_BannerRefresh()
    {
        yield return Wait.Seconds(RefreshRate);
        while (!Slots.Any(static slot => slot is { State: AdState.Ready, Active: false }))
            yield return Wait.Seconds(1);
        _displayingBannerHandle?.DestroyAd();
        RequestBannerAd();
        ShowBanner(true);
    }

    /// <summary>
    /// Replaces the banner every 30 seconds, as an ad network would. Used instead of <see cref="C_BannerRefresh"/> if only one slot loads banners.
    /// </summary>
    private IEnumerator<Wait> C_ReplaceBannerRegularly()
    {
        while (true)
        {
            yield return Wait.Seconds(30);
            if (!_banner.IsAlive())
                continue;
            var newAd = adNetwork.GetReplacement(_banner.Ad);
            if (newAd is null)
                continue;
            _banner.Object.Destroy();
            AddBanner(newAd);
        }
    }

    private void OnAdLoaded(AdSlotHandle slot, HouseAd ad)
    {
        if (slot.Type != E_AdType.banner)
            return;
        slot.AdValue = ad.Revenue;
        ANRVigilor.Instance?.LogBannerLoaded(ad.Game);
        slot.HandleEvent_AdLoaded();
        RequestFirstNotReady(slot, force: true);
    }

    private void OnAdLoadFailed(AdSlotHandle slot)
    {
        if (slot.Type != E_AdType.banner)
            return;
        var isFourthSlot = slot.Id == FourthSlotId;
        slot.HandleEvent_AdFailedToLoad(performRetry: !isFourthSlot);
        slot.AdValue = 0;
        if (!isFourthSlot)
            RequestFirstNotReady(slot, force: false);
        else if (_bannerHandle4HasNoFill < MaxPriceReductions)
        {
            _bannerHandle4HasNoFill++;
            slot.RequestAd(force: true);
        }
    }

    /// <summary>
    /// Requests an ad for the first slot that has none, except <paramref name="excludedSlot"/>. Does nothing if <see cref="IsBiddingEnabled"/> is false.
    /// If the request is for the fourth slot, its minimum price starts at the highest value again.
    /// </summary>
    private void RequestFirstNotReady(AdSlotHandle excludedSlot, bool force)
    {
        if (!IsBiddingEnabled)
            return;
        var emptySlot = Slots.FirstOrDefault(slot => slot != excludedSlot && slot.State != AdState.Ready);
        if (emptySlot is null)
            return;
        var isFourthSlot = emptySlot.Id == FourthSlotId;
        if (isFourthSlot)
            _bannerHandle4HasNoFill = 0;
        emptySlot.RequestAd(force || isFourthSlot);
    }
}
