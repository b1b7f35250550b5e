using Morvane.Game.DevTools;

namespace Morvane.Game;

public enum E_AdStatus { loading, loaded_and_ready, failed_to_load, opened, closed, failed_to_show, user_earned_reward }

/// <summary>
/// Loads and shows all ads. After a full-screen ad, grants the reward if it was earned, and continues with what the player was about to do.
/// </summary>
public sealed partial class AdsMediatorManager : Behaviour
{
    private AdWaterfall _interstitials = null!, _rewarded = null!;
    private FullScreenAd? _fullScreenAd;
    private AdDebugger? _debugger;
    private TaskSlot _openAdTask = null!, _rewardTask = null!;
    private readonly ButtonLockHold _buttonLockHold = new("ad");

    /// <summary>
    /// True from a restart of the game until the dashboard has loaded. During this time, no full-screen ad opens. If one that was already open closes,
    /// its reward isn't granted, and its callback isn't called.
    /// </summary>
    private bool _cancelCallbacks;

    public static AdsMediatorManager Instance { get; private set; } = null!;

    /// <summary>Raised when a rewarded ad has become available.</summary>
    public static Signal RewardedAdLoaded { get; } = new();

    /// <summary>Simulated ad network, which supplies the ads for all slots.</summary>
    public HouseAds AdNetwork { get; private set; } = null!;
    public BannersController bannersController { get; private set; } = null!;

    /// <summary>Highest ad prices of the previous session: first for interstitials, then for rewarded ads.</summary>
    public PreviousSessionCPMSO[] PreviousSessionAdPrices { get; } =
        [new(PreviousSessionCPMSO.NEXT_SESSION_IS_CPM), new(PreviousSessionCPMSO.NEXT_SESSION_RA_CPM)];

    public bool IsAdsMediatorInitialized { get; private set; }

    /// <summary>True during a full-screen ad, and for a second after a rewarded one.</summary>
    public bool IsAdBeingShown { get; private set; }

    /// <summary>Place in the game where the last ad was shown.</summary>
    public string LastAdPlacement { get; private set; } = "";

    protected override void OnCreated()
    {
        Instance = this;
        _openAdTask = new TaskSlot(App);
        _rewardTask = new TaskSlot(App);
        AdNetwork = Object.Add<HouseAds>();
        bannersController = Object.Add(new BannersController(AdNetwork));
        _interstitials = new AdWaterfall(App, AdNetwork, E_AdType.interstitial, PreviousSessionAdPrices[0],
            canShow: InterstitialConditionsValid,
            show: ShowInterstitial,
            closed: OnInterstitialClosed);
        _rewarded = new AdWaterfall(App, AdNetwork, E_AdType.rewarded, PreviousSessionAdPrices[1],
            canShow: static () => true,
            show: slot => OpenAd(slot, isRewarded: true),
            closed: OnRewardedAdClosed,
            loaded: RewardedAdLoaded.Raise);
        _interstitials.WaterfallOfOtherAdType = _rewarded;
        _rewarded.WaterfallOfOtherAdType = _interstitials;
        AdNetwork.Loaded += OnAdLoaded;
        AdNetwork.LoadFailed += OnAdLoadFailed;
    }

    protected override void OnEnabled() => Listen(GameManager.GameRestarting, OnGameRestart);

    /// <summary>Starts loading ads. No ad is shown before the first call. Further calls do nothing.</summary>
    public void StartManager()
    {
        if (IsAdsMediatorInitialized)
            return;
        IsAdsMediatorInitialized = true;
        App.Tasks.Run(C_PreloadAds());
    }

    private IEnumerator<Wait> C_PreloadAds()
    {
        yield return Wait.NextFrame;
        _interstitials.RequestAd();
        yield return Wait.NextFrame;
        _rewarded.RequestAd();
        yield return Wait.NextFrame;
        bannersController.RequestBannerAd();
    }

    /// <summary>Allows ads again after a restart of the game. Called when the dashboard has loaded.</summary>
    public void AllowCallbacks() => _cancelCallbacks = false;

    private void SetAdPlacement(string placement)
    {
        LastAdPlacement = placement;
        if (placement.Length > 0)
            FirebaseManager.CrashlyticsCustomKey("ad_location", placement);
    }

    /// <summary>Removes the callbacks of the rewarded ad.</summary>
    public void ClearCallbacks()
    {
        _rewardedAdAfterCloseAction = null;
        _rewardedAdEarnedRewardAction = null;
    }

    private void OnGameRestart()
    {
        ClearCallbacks();
        AudioManager.Instance?.MuteMasterAudio(false);
        _ISAdAfterCloseAction = null;
        _showingISasRA = false;
        _cancelCallbacks = true;
        IsAdBeingShown = false;
        RemoveFullScreenAd();
        ScreensManager.Instance?.ShowLoadingOverlay(false);
        foreach (var slot in _interstitials.Slots.Concat(_rewarded.Slots).Concat(bannersController.Slots))
            slot.ResumeCancelledRetry();
    }

    /// <summary>Opens an overview of all ad slots, for developers.</summary>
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

    /// <summary>Returns the slot with the most valuable ad. If several ads are equally valuable, returns the first of their slots.</summary>
    public static AdSlotHandle? GetBestHandleFromArray(params ReadOnlySpan<AdSlotHandle?> slots)
    {
        AdSlotHandle? best = null;
        foreach (var slot in slots)
            if (slot is not null && (best is null || slot.AdValue > best.AdValue))
                best = slot;
        return best;
    }

    private AdWaterfall? GetWaterfall(AdSlotHandle slot) => slot.Type switch
    {
        E_AdType.interstitial => _interstitials,
        E_AdType.rewarded => _rewarded,
        _ => null,
    };

    private void OnAdLoaded(AdSlotHandle slot, HouseAd ad)
    {
        LogStatus(slot.Type, E_AdStatus.loaded_and_ready);
        GetWaterfall(slot)?.HandleLoaded(slot, ad.Revenue);
    }

    private void OnAdLoadFailed(AdSlotHandle slot)
    {
        LogStatus(slot.Type, E_AdStatus.failed_to_load);
        GetWaterfall(slot)?.HandleLoadFailed(slot);
    }

    private static void LogStatus(E_AdType type, E_AdStatus status) => FirebaseManager.CrashlyticsCustomKey($"{type}_ad_status", $"{status}");

    /// <summary>Opens a full-screen ad. Fails if the pictures of the ad don't load within two seconds.</summary>
    private void OpenAd(AdSlotHandle slot, bool isRewarded)
    {
        IsAdBeingShown = true;
        _rewardAdEarned = false;
        _openAdTask.Run(() => C_OpenAd(slot, isRewarded), owner: Object);
    }

    private IEnumerator<Wait> C_OpenAd(AdSlotHandle slot, bool isRewarded)
    {
        RemoveFullScreenAd();
        var ad = AdNetwork.ConsumeAd(slot);
        if (ad is not null)
        {
            var deadline = App.Clock.ElapsedSeconds + 2;
            _fullScreenAd = Object.AddCanvas("AdCard", "UI", SortOrders.Ad).Add(new FullScreenAd(ad, isRewarded));
            yield return Wait.Until(() => _fullScreenAd.Ready || App.Clock.ElapsedSeconds > deadline);
            if (_fullScreenAd.Ready)
            {
                ShowFullScreenAd(_fullScreenAd, ad, slot);
                yield break;
            }
        }
        LogStatus(slot.Type, E_AdStatus.failed_to_show);
        RemoveFullScreenAd();
        // If an interstitial was to replace a rewarded ad, grant the reward anyway.
        _rewardAdEarned = _showingISasRA;
        slot.HandleEvent_AdDisplayFailed();
        slot.AdValue = 0;
    }

    private void ShowFullScreenAd(FullScreenAd fullScreenAd, HouseAd ad, AdSlotHandle slot)
    {
        fullScreenAd.Closed += hasEarnedReward => CloseAd(slot, hasEarnedReward);
        LogStatus(slot.Type, E_AdStatus.opened);
        fullScreenAd.ShowAd();
        ANRVigilor.Instance?.ShowAd(slot.Type, LastAdPlacement, ad.Game);
        RegisterRevenue(slot.Type, ad);
    }

    private void CloseAd(AdSlotHandle slot, bool hasEarnedReward)
    {
        LogStatus(slot.Type, E_AdStatus.closed);
        ANRVigilor.Instance?.FinalizeAd();
        _rewardAdEarned = hasEarnedReward;
        RemoveFullScreenAd();
        slot.HandleEvent_AdHidden();
        slot.AdValue = 0;
    }

    private void RemoveFullScreenAd()
    {
        if (_fullScreenAd.IsAlive())
            _fullScreenAd.Object.Destroy();
        _fullScreenAd = null;
    }
}
