namespace Morvane.Game;

/// <summary>
/// Loads full-screen ads of one type into three slots, one after the other. The last slot has a minimum price, so that its ad earns more than those
/// in the other slots. Each failed request of the last slot lowers this price.
/// </summary>
internal sealed class AdWaterfall
{
    private const int FirstSlotId = 5, LastFloorFactorIndex = 3;

    /// <summary>Factors for the minimum price of the last slot. Each failed request selects the next factor.</summary>
    private static readonly float[] _floorFactors = [1.2f, 1.18f, 1.12f, 1.06f];

    private readonly HouseAds _ads;
    private readonly PreviousSessionCPMSO _previousPrice;
    private readonly AdSlotHandle _firstSlot, _secondSlot, _lastSlot;
    private int _lastSlotFailures;

    /// <param name="previousPrice">Highest price of an ad of this type in the previous session. The last slot tries to exceed it.</param>
    /// <param name="canShow">Whether the game's rules allow an ad of this type now.</param>
    /// <param name="show">Shows the ad of a slot.</param>
    /// <param name="closed">Called when an ad has closed or couldn't be shown.</param>
    /// <param name="loaded">Called when an ad has loaded. See <see cref="CompetingWaterfall"/> for an exception.</param>
    public AdWaterfall(App app, HouseAds ads, E_AdType type, PreviousSessionCPMSO previousPrice, Func<bool> canShow, Action<AdSlotHandle> show, Action closed,
        Action? loaded = null)
    {
        (_ads, _previousPrice) = (ads, previousPrice);
        (_firstSlot, _secondSlot, _lastSlot) = (CreateSlot(FirstSlotId), CreateSlot(1), CreateSlot(2));

        AdSlotHandle CreateSlot(int id)
        {
            AdSlotHandle slot = null!;
            return slot = new AdSlotHandle(app, type, id)
            {
                A_CanDisplayFunc = () => canShow() && ads.IsReady(slot),
                A_RequestAd = () => ads.LoadAd(slot, id == 2 ? PriceFloor : 0),
                A_ShowAd = () => show(slot),
                A_EV_OnAdLoaded = loaded,
                A_EV_OnAdHidden = closed,
                A_EV_OnAdDisplayFailed = closed,
            };
        }
    }

    /// <summary>The slots, in the order in which they are filled.</summary>
    public AdSlotHandle[] Slots => [_firstSlot, _secondSlot, _lastSlot];

    public bool CanShowAd => Slots.Any(static slot => slot.CanShowAd);

    /// <summary>True if the ad network has an ad for one of the slots, even if the game's rules don't allow showing it now.</summary>
    public bool HasLoadedAd => Slots.Any(_ads.IsReady);

    /// <summary>The slot with the most valuable ad. Null if no ad has loaded.</summary>
    public AdSlotHandle? BestSlot =>
        IsFirstSlotPreferred ? _firstSlot : AdsMediatorManager.GetBestHandleFromArray([.. Slots.Where(static slot => slot.State == AdState.Ready)]);

    /// <summary>For developers: whether the ad of the slot that is filled first is always preferred, however little it earns.</summary>
    private bool IsFirstSlotPreferred => _firstSlot.State == AdState.Ready && GameManager.Instance.InDevelopment
        && ABTests.developersPanelSO.ForceHighAdUnit;

    /// <summary>
    /// The waterfall for the other type of full-screen ads. While its slot with the id 1 has an ad, a new ad in the slot with the same id of this
    /// waterfall isn't reported by the <c>loaded</c> callback.
    /// </summary>
    public AdWaterfall? CompetingWaterfall { get; set; }

    /// <summary>Minimum price of the last slot, in US dollars per thousand ads.</summary>
    public float PriceFloor => _previousPrice.ApplyMinimum(MathF.Max(_secondSlot.CMPFloor, _firstSlot.CMPFloor)) * _floorFactors[_lastSlotFailures];

    public void RequestAd() => Array.Find(Slots, static slot => slot.State != AdState.Ready)?.RequestAd();

    public void HandleLoaded(AdSlotHandle slot, float revenue)
    {
        slot.AdValue = revenue;
        _previousPrice.RecordCPM(slot.CMPFloor);
        if (slot == _secondSlot && CompetingWaterfall is not null)
            slot.HandleEvent_AdLoaded(CompetingWaterfall._secondSlot);
        else
            slot.HandleEvent_AdLoaded();
        if (slot == _lastSlot)
            _lastSlotFailures = 0;
        else if (slot == _firstSlot && _secondSlot.State != AdState.Ready)
            _secondSlot.RequestAd();
        else
            RestartLastSlot();
    }

    public void HandleLoadFailed(AdSlotHandle slot)
    {
        slot.AdValue = 0;
        slot.HandleEvent_AdFailedToLoad(performRetry: slot == _secondSlot);
        if (slot == _lastSlot)
            LowerPriceFloor();
        else if (slot == _firstSlot && _secondSlot.State != AdState.Ready)
            _secondSlot.RequestAd();
        else if (slot == _firstSlot)
            RestartLastSlot();
    }

    private void RestartLastSlot()
    {
        if (_lastSlot.State == AdState.Ready)
            return;
        _lastSlotFailures = 0;
        _lastSlot.RequestAd(force: true);
    }

    private void LowerPriceFloor()
    {
        if (_lastSlotFailures < LastFloorFactorIndex)
            _lastSlotFailures++;
        else if (_previousPrice.TryDisableMinimum())
            _lastSlotFailures = 0;
        else
            return;
        _lastSlot.RequestAd(force: true);
    }
}
