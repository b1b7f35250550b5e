namespace Morvane.Game;

/// <summary>
/// Loads full-screen ads of one type into three slots, one after the other. The last slot only accepts an ad that earns more than those in the other
/// slots. It lowers this minimum price after each failed request.
/// </summary>
internal sealed class AdWaterfall
{
    private const int High = 5, LastTry = 3;

    /// <summary>Factors for the minimum price of the last slot. Each failed request selects the next factor.</summary>
    private static readonly float[] _steps = [1.2f, 1.18f, 1.12f, 1.06f];

    private readonly HouseAds _ads;
    private readonly PreviousSessionCPMSO _lastSession;
    private readonly AdSlotHandle _high, _first, _second;
    private int _secondHasNoFill;

    /// <param name="lastSession">Highest price of the previous session, which the last slot tries to exceed.</param>
    /// <param name="mayShow">Whether the game's rules allow an ad of this type now.</param>
    /// <param name="show">Shows the ad of a slot.</param>
    /// <param name="gone">Called when an ad has closed or couldn't be shown.</param>
    /// <param name="loaded">Called when an ad has loaded.</param>
    public AdWaterfall(App app, HouseAds ads, E_AdType type, PreviousSessionCPMSO lastSession, Func<bool> mayShow, Action<AdSlotHandle> show, Action gone,
        Action? loaded = null)
    {
        (_ads, _lastSession) = (ads, lastSession);
        (_high, _first, _second) = (Slot(High), Slot(1), Slot(2));

        AdSlotHandle Slot(int id)
        {
            AdSlotHandle slot = null!;
            return slot = new AdSlotHandle(app, type, id)
            {
                A_CanDisplayFunc = () => mayShow() && ads.IsReady(slot),
                A_RequestAd = () => ads.Load(slot, id == 2 ? Floor : 0),
                A_ShowAd = () => show(slot),
                A_EV_OnAdLoaded = loaded,
                A_EV_OnAdHidden = gone,
                A_EV_OnAdDisplayFailed = gone,
            };
        }
    }

    /// <summary>The slots, in the order in which they are filled.</summary>
    public AdSlotHandle[] Slots => [_high, _first, _second];

    public bool CanShow => Slots.Any(static slot => slot.CanShowAd);

    /// <summary>True if an ad has loaded, even if the game's rules don't allow showing it now.</summary>
    public bool IsReady => Slots.Any(_ads.IsReady);

    /// <summary>The slot with the most valuable ad. Null if no ad has loaded.</summary>
    public AdSlotHandle? Best => IsHighForced ? _high : AdsMediatorManager.GetBestHandleFromArray([.. Slots.Where(static slot => slot.State == AdState.Ready)]);

    private bool IsHighForced => _high.State == AdState.Ready && GameManager.Instance.InDevelopment
        && ABTests.developersPanelSO.ForceHighAdUnit;

    /// <summary>
    /// Slots for the other type of ad. If slot 1 there has an ad, the <c>loaded</c> callback isn't called for a new ad in slot 1 here.
    /// </summary>
    public AdWaterfall? Rival { get; set; }

    /// <summary>Minimum price of the last slot, in US dollars per thousand ads.</summary>
    public float Floor => _lastSession.AtLeast(MathF.Max(_first.CMPFloor, _high.CMPFloor)) * _steps[_secondHasNoFill];

    public void Request() => Array.Find(Slots, static slot => slot.State != AdState.Ready)?.RequestAd();

    public void HandleLoaded(AdSlotHandle slot, float value)
    {
        slot.AdValue = value;
        _lastSession.SetNextSessionCPM(slot.CMPFloor);
        if (slot == _first && Rival is not null)
            slot.HandleEvent_AdLoaded(Rival._first);
        else
            slot.HandleEvent_AdLoaded();
        if (slot == _second)
            _secondHasNoFill = 0;
        else if (slot == _high && _first.State != AdState.Ready)
            _first.RequestAd();
        else
            RequestSecondAnew();
    }

    public void HandleLoadFailed(AdSlotHandle slot)
    {
        slot.AdValue = 0;
        slot.HandleEvent_AdFailedToLoad(performRetry: slot == _first);
        if (slot == _second)
            LowerFloor();
        else if (slot == _high && _first.State != AdState.Ready)
            _first.RequestAd();
        else if (slot == _high)
            RequestSecondAnew();
    }

    private void RequestSecondAnew()
    {
        if (_second.State == AdState.Ready)
            return;
        _secondHasNoFill = 0;
        _second.RequestAd(force: true);
    }

    private void LowerFloor()
    {
        if (_secondHasNoFill < LastTry)
            _secondHasNoFill++;
        else if (_lastSession.CancelUse())
            _secondHasNoFill = 0;
        else
            return;
        _second.RequestAd(force: true);
    }
}
