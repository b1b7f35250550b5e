namespace Morvane.Game;

/// <summary>
/// Loads banners. In some A/B test groups, there are four slots, which are filled one after the other. The last one has a minimum price, so that its banner
/// earns more than the others; each failed request lowers this price. For all other players, only the first slot is used.
/// </summary>
internal sealed class BannerWaterfall
{
    private const int LastSlotId = 4;

    private readonly HouseAds _adNetwork;
    private readonly AdSlotHandle _lastSlot;
    private readonly PriceFloorFactor _priceFloorFactor = new(GetPriceFloorFactors);

    /// <summary>The slots, in the order in which they are filled.</summary>
    public AdSlotHandle[] Slots { get; }

    /// <summary>Whether all slots load banners. If false, only the first slot is used.</summary>
    public static bool UsesAllSlots => ABTests.ShouldBidFloorBanners;

    private IEnumerable<AdSlotHandle> SlotsInUse => UsesAllSlots ? Slots : Slots.Take(1);

    /// <summary>The slot with the most valuable banner. Null if no banner has loaded.</summary>
    public AdSlotHandle? BestSlot
    {
        get
        {
            var readySlots = SlotsInUse.Where(static slot => slot.State == AdState.Ready);
            return AdsMediatorManager.GetBestHandleFromArray([.. readySlots]);
        }
    }

    /// <summary>Whether a banner has loaded that isn't the current one.</summary>
    public bool HasNextBanner => Slots.Any(static slot => slot is { State: AdState.Ready, Active: false });

    /// <summary>Minimum price of the last slot, in US dollars per thousand ads. At first, it is higher than the prices of the other slots.</summary>
    public float PriceFloor
    {
        get
        {
            var highestPrice = Slots.Where(slot => slot != _lastSlot).Max(static slot => slot.CMPFloor);
            return highestPrice * _priceFloorFactor.Value;
        }
    }

    private static float[] GetPriceFloorFactors() => ABTests.BidFloorBannersABTestGroup switch
    {
        "B" or "D" => [1.5f, 1.4f, 1.3f, 1.2f, 1.1f],
        "C" or "E" => [2, 1.5f, 1.25f, 1.1f, 1.05f],
        _ => [1, 1, 1, 1, 1],
    };

    /// <param name="loaded">Called when a banner has loaded.</param>
    public BannerWaterfall(App app, HouseAds adNetwork, Action loaded)
    {
        _adNetwork = adNetwork;
        Slots = [.. Enumerable.Range(1, LastSlotId).Select(id => CreateSlot(app, id, loaded))];
        _lastSlot = Slots[^1];
        adNetwork.Loaded += HandleLoaded;
        adNetwork.LoadFailed += HandleLoadFailed;
    }

    private AdSlotHandle CreateSlot(App app, int id, Action loaded)
    {
        // Declare the variable first, because the slot's callback refers to the slot itself.
        AdSlotHandle slot = null!;
        slot = new AdSlotHandle(app, E_AdType.banner, id)
        {
            A_RequestAd = () => _adNetwork.LoadAd(slot, priceFloor: id == LastSlotId ? PriceFloor : 0),
            A_EV_OnAdLoaded = loaded,
        };
        return slot;
    }

    /// <summary>Requests a banner for the first slot that has none and isn't loading one.</summary>
    public void RequestBanner() => SlotsInUse.FirstOrDefault(static slot => slot.State == AdState.None)?.RequestAd();

    private void HandleLoaded(AdSlotHandle slot, HouseAd ad)
    {
        if (!Slots.Contains(slot))
            return;
        slot.AdValue = ad.Revenue;
        ANRVigilor.Instance?.LogBannerLoaded(ad.Game);
        slot.HandleEvent_AdLoaded();
        RequestFirstNotReady(slot, force: true);
    }

    private void HandleLoadFailed(AdSlotHandle slot)
    {
        if (!Slots.Contains(slot))
            return;
        slot.HandleEvent_AdFailedToLoad(performRetry: slot != _lastSlot);
        slot.AdValue = 0;
        if (slot != _lastSlot)
            RequestFirstNotReady(slot, force: false);
        else if (_priceFloorFactor.TryLower())
            slot.RequestAd(force: true);
    }

    /// <summary>
    /// Requests a banner for the first slot that has none, except for <paramref name="finishedSlot"/>. If the banner is for the last slot, the minimum
    /// price starts at the highest value again.
    /// </summary>
    /// <param name="finishedSlot">Slot whose request has just succeeded or failed.</param>
    /// <param name="force">
    /// Whether to repeat a request that is still running. A request for the last slot is always repeated, because its minimum price changes.
    /// </param>
    private void RequestFirstNotReady(AdSlotHandle finishedSlot, bool force)
    {
        if (!UsesAllSlots)
            return;
        var emptySlot = Array.Find(Slots, slot => slot != finishedSlot && slot.State != AdState.Ready);
        if (emptySlot == _lastSlot)
        {
            _priceFloorFactor.Reset();
            force = true;
        }
        emptySlot?.RequestAd(force);
    }
}
