namespace Morvane.Game;

/// <summary>
/// Three places for full-screen ads of one kind. The first to be filled is that of dear ads; the last one asks for more than the
/// other two have got, and for a little less after each refusal.
/// </summary>
internal sealed class AdWaterfall
{
    private const int High = 5, LastTry = 3;

    /// <summary>How much more the last place wants than the others have.</summary>
    private static readonly float[] _steps = [1.2f, 1.18f, 1.12f, 1.06f];

    private readonly HouseAds _ads;
    private readonly PreviousSessionCPMSO _lastSession;
    private readonly AdSlotHandle _high, _first, _second;
    private int _secondHasNoFill;

    /// <param name="type">Of the ads.</param>
    /// <param name="lastSession">The price to beat.</param>
    /// <param name="mayShow">The rules of the game for this kind.</param>
    /// <param name="show">Puts the ad of a slot on the screen.</param>
    /// <param name="gone">It has gone from there, or never came.</param>
    /// <param name="loaded">There is one, where there was none.</param>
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

    /// <summary>In the order in which they are filled.</summary>
    public AdSlotHandle[] Slots => [_high, _first, _second];

    public bool CanShow => Slots.Any(static slot => slot.CanShowAd);

    /// <summary>One is loaded, whether or not the rules let it be shown.</summary>
    public bool IsReady => Slots.Any(_ads.IsReady);

    /// <summary>The dearest one that is ready.</summary>
    public AdSlotHandle? Best => IsHighForced ? _high : AdsMediatorManager.GetBestHandleFromArray([.. Slots.Where(static slot => slot.State == AdState.Ready)]);

    private bool IsHighForced => _high.State == AdState.Ready && GameManager.Instance.InDevelopment
        && ABTests.developersPanelSO.ForceHighAdUnit;

    /// <summary>The kind whose own news makes this kind's old.</summary>
    public AdWaterfall? Rival { get; set; }

    /// <summary>For a thousand ads of the last place, in US dollars.</summary>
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
