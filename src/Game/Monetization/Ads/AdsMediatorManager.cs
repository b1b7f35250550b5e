using System.Globalization;
using Morvane.Game.DevTools;

namespace Morvane.Game;

public enum E_AdStatus { loading, loaded_and_ready, failed_to_load, opened, closed, failed_to_show, user_earned_reward }

/// <summary>
/// Shows all ads, and afterwards continues with what the player was about to do. Interstitials appear between two parts of the game. Rewarded ads are
/// those that the player chooses to watch for a reward; an interstitial can take their place.
/// </summary>
public sealed class AdsMediatorManager : Behaviour
{
    /// <summary>First level with interstitials.</summary>
    public const int ADS_LEVEL_START = 11;

    private const string INTERSTITIAL_AD_DATE = "InterstitialAdDateTime";

    private AdWaterfall _interstitials = null!, _rewarded = null!;
    private AdPresenter _presenter = null!;
    private AdDebugger? _debugger;
    private TaskSlot _rewardTask = null!;
    private readonly ButtonLockHold _buttonLockHold = new("ad");

    /// <summary>Callbacks of the current ad, as passed to <see cref="ShowInterstitialAd"/> or <see cref="ShowRewardedAd"/>.</summary>
    private Action? _afterCloseAction, _earnedRewardAction;

    /// <summary>True from a restart of the game until the dashboard has loaded. During this time, no full-screen ad opens.</summary>
    private bool _isBlockedByRestart;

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

    /// <summary>Whether ads may appear between levels and below the board. Tests turn this off, as unexpected ads would disrupt them.</summary>
    public bool AreAutomaticAdsEnabled { get; set; } = true;

    public bool IsInterstitialAdAvailable => AreAutomaticAdsEnabled && (_interstitials.CanShowAd || _interstitials.HasLoadedAd);

    /// <summary>True if an interstitial is available, and the game's rules allow one now.</summary>
    public bool IsInterstitialAdDue => IsInterstitialAdAvailable && InterstitialConditionsValid();

    public bool IsRewardedAdAvailable => _rewarded.CanShowAd || _interstitials.HasLoadedAd;

    /// <summary>Whether interstitials are shown even if there is a rewarded ad. Only developers can turn this on.</summary>
    private bool PrefersInterstitials => GameManager.Instance.InDevelopment && _interstitials.HasLoadedAd && ABTests.developersPanelSO.ISInsteadOfRAEnabled;

    protected override void OnCreated()
    {
        Instance = this;
        _rewardTask = new TaskSlot(App);
        AdNetwork = Object.Add<HouseAds>();
        bannersController = Object.Add(new BannersController(AdNetwork));
        AdNetwork.Loaded += static (slot, _) => LogStatus(slot.Type, E_AdStatus.loaded_and_ready);
        AdNetwork.LoadFailed += static slot => LogStatus(slot.Type, E_AdStatus.failed_to_load);
        _interstitials = new AdWaterfall(App, AdNetwork, E_AdType.interstitial, PreviousSessionAdPrices[0], canShow: InterstitialConditionsValid);
        _rewarded = new AdWaterfall(App, AdNetwork, E_AdType.rewarded, PreviousSessionAdPrices[1], canShow: static () => true,
            loaded: RewardedAdLoaded.Raise, substitutes: _interstitials);
        _presenter = new AdPresenter(Object, AdNetwork);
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

    /// <summary>Removes the current ad. Its reward isn't granted, and its callbacks aren't called.</summary>
    private void OnGameRestart()
    {
        _isBlockedByRestart = true;
        ClearCallbacks();
        _presenter.CancelAd();
        EndAd();
        AudioManager.Instance?.MuteMasterAudio(false);
        ScreensManager.Instance?.ShowLoadingOverlay(false);
        foreach (var slot in _interstitials.Slots.Concat(_rewarded.Slots).Concat(bannersController.Slots))
            slot.ResumeCancelledRetry();
    }

    /// <summary>Allows ads again after a restart of the game. Called when the dashboard has loaded.</summary>
    public void AllowCallbacks() => _isBlockedByRestart = false;

    /// <summary>Removes the callbacks of the current ad, so that nothing happens when it closes.</summary>
    public void ClearCallbacks()
    {
        _afterCloseAction = null;
        _earnedRewardAction = null;
    }

    /// <summary>Whether the game's rules allow an interstitial now, depending on the level, purchases, and the time since the last interstitial.</summary>
    public bool InterstitialConditionsValid()
    {
        if (!AreAutomaticAdsEnabled || Inventory.AreAdsRemoved || Progress.CurrentlyPlayingLevel < ADS_LEVEL_START)
            return false;
        var cooldown = ABTests.GetAdCooldown();
        var wasAdShown = DateTime.TryParse(App.Preferences.GetText(INTERSTITIAL_AD_DATE), CultureInfo.InvariantCulture, out var lastAdTime);
        if (!wasAdShown)
            return true;
        var secondsLeft = cooldown - (App.Clock.UtcNow - lastAdTime).TotalSeconds;
        // If the clock was set back by a long time, ignore the time of the last ad. Otherwise, there could be no ads for years.
        return secondsLeft <= 0 || secondsLeft > 2 * cooldown;
    }

    /// <param name="afterCloseAction">Continues with what the player was about to do. Called after the ad, or at once if there is none.</param>
    /// <param name="adPlacement">Place in the game where the ad is shown, for crash reports.</param>
    public void ShowInterstitialAd(Action? afterCloseAction, string adPlacement)
    {
        var slot = IsAdsMediatorInitialized && !_isBlockedByRestart ? _interstitials.BestSlot : null;
        if (slot is not { CanShowAd: true })
        {
            Log.Breadcrumb($"No ad available. {adPlacement}");
            afterCloseAction?.Invoke();
            return;
        }
        AudioManager.Instance?.MuteMasterAudio(true);
        _afterCloseAction = afterCloseAction;
        ShowAd(slot, isRewarded: false, adPlacement, closed: _ => OnInterstitialClosed());
    }

    private void OnInterstitialClosed()
    {
        FirebaseManager.CrashlyticsCustomKey("player_ad_status", "interstitial_closed");
        AudioManager.Instance?.MuteMasterAudio(false);
        EndAd();
        // Clear the callback first, as it may open the next ad.
        var afterClose = _afterCloseAction;
        ClearCallbacks();
        afterClose?.Invoke();
        _interstitials.RequestAd();
    }

    /// <summary>
    /// Shows an ad for a reward. From a restart of the game until the dashboard has loaded, does nothing and calls neither callback.
    /// </summary>
    /// <param name="afterCloseAction">Called after the ad has closed, or immediately if there is none. A reward is granted before this call.</param>
    /// <param name="earnedRewardAction">
    /// Grants the reward. Also called if there is no ad to show, so that the player gets the reward anyway. Never called if
    /// <see cref="StartManager"/> hasn't been called yet.
    /// </param>
    /// <param name="adLocation">Place in the game where the ad is shown, for crash reports.</param>
    public void ShowRewardedAd(Action? afterCloseAction, Action? earnedRewardAction, string adLocation)
    {
        if (!IsAdsMediatorInitialized)
        {
            Log.Warning("[Ads][RA][Show] Rewarded -> Can't display | Not Initialized!");
            afterCloseAction?.Invoke();
            return;
        }
        Log.Breadcrumb($"Location {adLocation}");
        if (_isBlockedByRestart)
            return;
        var slot = FindSlotForReward();
        if (slot is null)
        {
            earnedRewardAction?.Invoke();
            afterCloseAction?.Invoke();
            return;
        }
        _afterCloseAction = afterCloseAction;
        _earnedRewardAction = earnedRewardAction;
        ShowAd(slot, isRewarded: true, adLocation,
            closed: hasEarnedReward => _rewardTask.Run(() => C_RewardedAdHidden(slot.Type, hasEarnedReward), owner: Object));
    }

    /// <summary>Returns the slot with the most valuable ad, which may be an interstitial. Null if no ad is available.</summary>
    private AdSlotHandle? FindSlotForReward()
    {
        if (!IsRewardedAdAvailable)
            return null;
        var rewardedSlot = PrefersInterstitials ? null : _rewarded.BestSlot;
        return GetBestHandleFromArray(rewardedSlot, _interstitials.BestSlot);
    }

    /// <param name="shownType">Type of the ad that was shown.</param>
    private IEnumerator<Wait> C_RewardedAdHidden(E_AdType shownType, bool hasEarnedReward)
    {
        FirebaseManager.CrashlyticsCustomKey("player_ad_status", hasEarnedReward ? "rewarded_earned" : "rewarded_closed");
        ScreensManager.Instance?.ShowLoadingOverlay(false);
        // Clear the callbacks first, as granting the reward may open the next ad.
        var grantReward = _earnedRewardAction;
        var afterClose = _afterCloseAction;
        ClearCallbacks();
        if (hasEarnedReward)
            grantReward?.Invoke();
        afterClose?.Invoke();
        var usedWaterfall = shownType == E_AdType.interstitial ? _interstitials : _rewarded;
        usedWaterfall.RequestAd();
        // Keep the buttons disabled for a second, until the actions that follow the reward have started.
        yield return Wait.Seconds(1);
        EndAd();
    }

    private void ShowAd(AdSlotHandle slot, bool isRewarded, string placement, Action<bool> closed)
    {
        // Stop the task of the previous rewarded ad. If that ad has just closed, the task would enable the buttons before the new ad is visible.
        _rewardTask.Kill();
        _buttonLockHold.Acquire();
        LastAdPlacement = placement;
        if (placement.Length > 0)
            FirebaseManager.CrashlyticsCustomKey("ad_location", placement);
        if (slot.Type == E_AdType.interstitial)
        {
            App.Preferences.Set(INTERSTITIAL_AD_DATE, App.Clock.UtcNow.ToString(CultureInfo.InvariantCulture));
            ABTests.InterstitialAdCount++;
        }
        IsAdBeingShown = true;
        _presenter.ShowAd(slot, isRewarded, placement, closed);
    }

    private void EndAd()
    {
        IsAdBeingShown = false;
        _buttonLockHold.Dispose();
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

    public void RegisterRevenue(E_AdType type, HouseAd ad) => AdRevenueReports.Register(type, ad);

    internal static void LogStatus(E_AdType type, E_AdStatus status) => FirebaseManager.CrashlyticsCustomKey($"{type}_ad_status", $"{status}");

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
}
