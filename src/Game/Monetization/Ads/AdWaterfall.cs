namespace Morvane.Game;

/// <summary>
/// Loads full-screen ads of one type into three slots, one after the other. The last slot has a minimum price, so that its ad earns more than those
/// in the other slots. Each failed request of the last slot lowers this price.
/// </summary>
internal sealed class AdWaterfall
{
    private const int FirstSlotId = 5, SecondSlotId = 1, LastSlotId = 2;

    private static readonly float[] _priceFloorFactors = [1.2f, 1.18f, 1.12f, 1.06f];

    private readonly HouseAds _adNetwork;
    private readonly PreviousSessionCPMSO _previousSessionPrice;
    private readonly AdSlotHandle _firstSlot, _secondSlot, _lastSlot;
    private readonly AdWaterfall? _substitutes;
    private readonly PriceFloorFactor _priceFloorFactor = new(static () => _priceFloorFactors);

    /// <summary>The slots, in the order in which they are filled.</summary>
    public AdSlotHandle[] Slots { get; }

    public bool CanShowAd => Slots.Any(static slot => slot.CanShowAd);

    /// <summary>True if the ad network has an ad for one of the slots, even if the game's rules don't allow showing it now.</summary>
    public bool HasLoadedAd => Slots.Any(_adNetwork.IsReady);

    /// <summary>The slot with the most valuable ad. Null if no ad has loaded.</summary>
    public AdSlotHandle? BestSlot
    {
        get
        {
            if (IsFirstSlotPreferred)
                return _firstSlot;
            var readySlots = Slots.Where(static slot => slot.State == AdState.Ready);
            return AdsMediatorManager.GetBestHandleFromArray([.. readySlots]);
        }
    }

    /// <summary>Whether the ad in the first slot is preferred even if another one earns more. Only developers can turn this on.</summary>
    private bool IsFirstSlotPreferred => _firstSlot.State == AdState.Ready && GameManager.Instance.InDevelopment
        && ABTests.developersPanelSO.ForceHighAdUnit;

    /// <summary>
    /// Minimum price of the last slot, in US dollars per thousand ads. Based on the more valuable ad in the other two slots or, in one A/B test group, on
    /// the highest price of the previous session if that is higher.
    /// </summary>
    public float PriceFloor
    {
        get
        {
            var highestPrice = MathF.Max(_secondSlot.CMPFloor, _firstSlot.CMPFloor);
            return _previousSessionPrice.ApplyPriceFloor(highestPrice) * _priceFloorFactor.Value;
        }
    }

    /// <param name="previousSessionPrice">
    /// Highest price of an ad of this type in the previous session. In one A/B test group, the minimum price of the last slot starts above it.
    /// </param>
    /// <param name="canShow">Whether the game's rules allow an ad of this type now.</param>
    /// <param name="loaded">
    /// Called when an ad has loaded. Not called for the second slot while the second slot of <paramref name="substitutes"/> has an ad.
    /// </param>
    /// <param name="substitutes">Waterfall whose ads can be shown instead of those of this one. Null if there is none.</param>
    public AdWaterfall(App app, HouseAds adNetwork, E_AdType type, PreviousSessionCPMSO previousSessionPrice, Func<bool> canShow,
        Action? loaded = null, AdWaterfall? substitutes = null)
    {
        _adNetwork = adNetwork;
        _previousSessionPrice = previousSessionPrice;
        _substitutes = substitutes;
        _firstSlot = CreateSlot(FirstSlotId);
        _secondSlot = CreateSlot(SecondSlotId);
        _lastSlot = CreateSlot(LastSlotId);
        Slots = [_firstSlot, _secondSlot, _lastSlot];
        adNetwork.Loaded += HandleLoaded;
        adNetwork.LoadFailed += HandleLoadFailed;

        AdSlotHandle CreateSlot(int id)
        {
            // Declare the variable first, because the slot's callbacks refer to the slot itself.
            AdSlotHandle slot = null!;
            slot = new AdSlotHandle(app, type, id)
            {
                A_CanDisplayFunc = () => canShow() && adNetwork.IsReady(slot),
                A_RequestAd = () => adNetwork.LoadAd(slot, priceFloor: id == LastSlotId ? PriceFloor : 0),
                A_EV_OnAdLoaded = loaded,
            };
            return slot;
        }
    }

    /// <summary>Requests an ad for the first slot that has none.</summary>
    public void RequestAd() => Array.Find(Slots, static slot => slot.State != AdState.Ready)?.RequestAd();

    private void HandleLoaded(AdSlotHandle slot, HouseAd ad)
    {
        if (!Slots.Contains(slot))
            return;
        slot.AdValue = ad.Revenue;
        _previousSessionPrice.RecordPrice(slot.CMPFloor);
        if (slot == _secondSlot && _substitutes is not null)
            slot.HandleEvent_AdLoaded(_substitutes._secondSlot);
        else
            slot.HandleEvent_AdLoaded();
        if (slot == _lastSlot)
            _priceFloorFactor.Reset();
        else
            RequestNextAd(slot);
    }

    private void HandleLoadFailed(AdSlotHandle slot)
    {
        if (!Slots.Contains(slot))
            return;
        slot.AdValue = 0;
        slot.HandleEvent_AdFailedToLoad(performRetry: slot == _secondSlot);
        if (slot == _lastSlot)
            LowerPriceFloor();
        else if (slot == _firstSlot)
            RequestNextAd(slot);
        // The second slot retries by itself.
    }

    /// <summary>
    /// Requests an ad for the slot after <paramref name="finishedSlot"/>. Skips the second slot if it has an ad. The last slot starts at the highest
    /// minimum price again.
    /// </summary>
    /// <param name="finishedSlot">The first or second slot.</param>
    private void RequestNextAd(AdSlotHandle finishedSlot)
    {
        if (finishedSlot == _firstSlot && _secondSlot.State != AdState.Ready)
        {
            _secondSlot.RequestAd();
            return;
        }
        if (_lastSlot.State == AdState.Ready)
            return;
        _priceFloorFactor.Reset();
        _lastSlot.RequestAd(force: true);
    }

    /// <summary>Requests another ad for the last slot at a lower minimum price, if the price isn't the lowest already.</summary>
    private void LowerPriceFloor()
    {
        if (!_priceFloorFactor.TryLower())
        {
            if (!_previousSessionPrice.TryDisablePriceFloor())
                return;
            _priceFloorFactor.Reset();
        }
        _lastSlot.RequestAd(force: true);
    }
}
