using Morvane.Game.DevTools;

namespace Morvane.Game;

public enum E_AdStatus { loading, loaded_and_ready, failed_to_load, opened, closed, failed_to_show, user_earned_reward }

/// <summary>
/// The only door to ads. Every show is answered: with what the player was about to do, and with the reward if he earned one.
/// </summary>
public sealed partial class AdsMediatorManager : Behaviour
{
    private AdWaterfall _interstitials = null!, _rewarded = null!;
    private AdCard? _card;

    private AdDebugger? _debugger;
    private TaskSlot _opening = null!, _afterReward = null!;
    private readonly GateHold _hold = new("ad");

    /// <summary>From a restart of the game until its dashboard is there again, nobody can take a reward.</summary>
    private bool _cancelCallbacks;

    public static AdsMediatorManager Instance { get; private set; } = null!;

    /// <summary>An ad for a reward can be had again.</summary>
    public static Signal RewardedAdLoaded { get; } = new();

    public HouseAds Network { get; private set; } = null!;
    public BannersController bannersController { get; private set; } = null!;
    public PreviousSessionCPMSO[] PreviousSession { get; } =
        [new(PreviousSessionCPMSO.NEXT_SESSION_IS_CPM), new(PreviousSessionCPMSO.NEXT_SESSION_RA_CPM)];

    public bool IsAdsMediatorInitialized { get; private set; }

    /// <summary>An ad covers the game, or went only just now.</summary>
    public bool IsAdBeingShown { get; private set; }

    protected override void OnCreated()
    {
        Instance = this;
        (_opening, _afterReward) = (new TaskSlot(App), new TaskSlot(App));
        Network = Object.Add<HouseAds>();
        bannersController = Object.Add(new BannersController(Network));
        _interstitials = new AdWaterfall(App, Network, E_AdType.interstitial, PreviousSession[0], InterstitialConditionsValid, ShowInterstitial,
            InterstitialHasGone);
        _rewarded = new AdWaterfall(App, Network, E_AdType.rewarded, PreviousSession[1], static () => true, slot => Open(slot, pays: true),
            RewardedHasGone, () => RewardedAdLoaded.Raise());
        (_interstitials.Rival, _rewarded.Rival) = (_rewarded, _interstitials);
        Network.Loaded += OnAdLoaded;
        Network.LoadFailed += OnAdLoadFailed;
    }

    protected override void OnEnabled() => Hear(GameManager.GameRestarting, OnGameRestart);

    /// <summary>No ad is shown before; further calls do nothing.</summary>
    public void StartManager()
    {
        if (IsAdsMediatorInitialized)
            return;
        IsAdsMediatorInitialized = true;
        App.Tasks.Run(C_PreloadAds());
    }

    private IEnumerator<Wait> C_PreloadAds()
    {
        yield return Wait.Frame;
        _interstitials.Request();
        yield return Wait.Frame;
        _rewarded.Request();
        yield return Wait.Frame;
        bannersController.RequestBannerAd();
    }

    public void AllowCallbacks() => _cancelCallbacks = false;

    /// <summary>The moment in the game at which the last ad came.</summary>
    public string LastPlace { get; private set; } = "";

    private void NotePlace(string place)
    {
        LastPlace = place;
        if (place.Length > 0)
            FirebaseManager.CrashlyticsCustomKey("ad_location", place);
    }

    /// <summary>Nobody waits any more for the end of the ad.</summary>
    public void ClearCallbacks() => _rewardedAdAfterCloseAction = _rewardedAdEarnedRewardAction = null;

    private void OnGameRestart()
    {
        ClearCallbacks();
        AudioManager.Instance?.MuteMasterAudio(false);
        (_ISAdAfterCloseAction, _showingISasRA, _cancelCallbacks, IsAdBeingShown) = (null, false, true, false);
        RemoveCard();
        ScreensManager.Instance?.ShowLoadingOverlay(false);
        foreach (var slot in _interstitials.Slots.Concat(_rewarded.Slots).Concat(bannersController.Slots))
            slot.TryAgainAfterRestart();
    }

    /// <summary>For developers.</summary>
    public void ShowMediationDebugger()
    {
        if (!IsAdsMediatorInitialized)
        {
            Log.Warning("Manager is not initialized.");
            return;
        }
        if (!_debugger.IsAlive())
            _debugger = Object.AddScreen(new AdDebugger([.. _interstitials.Slots, .. _rewarded.Slots, .. bannersController.Slots]));
        _debugger.ShowScreen(true);
    }

    /// <summary>The dearest; of equal ones the first.</summary>
    public static AdSlotHandle? GetBestHandleFromArray(params ReadOnlySpan<AdSlotHandle?> slots)
    {
        AdSlotHandle? best = null;
        foreach (var slot in slots)
            if (slot is not null && (best is null || slot.AdValue > best.AdValue))
                best = slot;
        return best;
    }

    private AdWaterfall? WaterfallOf(AdSlotHandle slot) => slot.Type switch
    {
        E_AdType.interstitial => _interstitials,
        E_AdType.rewarded => _rewarded,
        _ => null,
    };

    private void OnAdLoaded(AdSlotHandle slot, HouseAd ad)
    {
        TellStatus(slot.Type, E_AdStatus.loaded_and_ready);
        WaterfallOf(slot)?.HandleLoaded(slot, ad.Revenue);
    }

    private void OnAdLoadFailed(AdSlotHandle slot)
    {
        TellStatus(slot.Type, E_AdStatus.failed_to_load);
        WaterfallOf(slot)?.HandleLoadFailed(slot);
    }

    private static void TellStatus(E_AdType type, E_AdStatus status) => FirebaseManager.CrashlyticsCustomKey($"{type}_ad_status", $"{status}");

    /// <summary>Puts a card before the game. It appears with its picture, or not at all.</summary>
    private void Open(AdSlotHandle slot, bool pays)
    {
        (IsAdBeingShown, _rewardAdEarned) = (true, false);
        _opening.Run(() => C_Open(slot, pays), bound: Object);
    }

    private IEnumerator<Wait> C_Open(AdSlotHandle slot, bool pays)
    {
        RemoveCard();
        var late = App.Clock.Seconds + 2;
        if (Network.Take(slot) is { } ad)
        {
            _card = Object.AddCanvas("AdCard", "UI", Heights.Ad).Add(new AdCard(ad, pays));
            yield return Wait.Until(() => _card.Ready || App.Clock.Seconds > late);
            if (_card.Ready)
            {
                _card.Closed += earned => Close(slot, earned);
                TellStatus(slot.Type, E_AdStatus.opened);
                _card.Begin();
                ANRVigilor.Instance?.ShowAd(slot.Type, LastPlace, ad.Game);
                RegisterRevenue(slot.Type, ad);
                yield break;
            }
        }
        TellStatus(slot.Type, E_AdStatus.failed_to_show);
        RemoveCard();
        _rewardAdEarned = _showingISasRA;
        slot.HandleEvent_AdDisplayFailed();
        slot.AdValue = 0;
    }

    private void Close(AdSlotHandle slot, bool earned)
    {
        TellStatus(slot.Type, E_AdStatus.closed);
        ANRVigilor.Instance?.FinalizeAd();
        _rewardAdEarned = earned;
        RemoveCard();
        slot.HandleEvent_AdHidden();
        slot.AdValue = 0;
    }

    private void RemoveCard()
    {
        if (_card.IsAlive())
            _card.Object.Destroy();
        _card = null;
    }
}
