using Morvane.Engine;

namespace Morvane.Game;

/// <summary>
/// The only door to ads. This game shows none of others: for a reward it has a card of its own, which is always ready. Between
/// two moments of the game there are no ads, and whoever asks for one goes on at once.
/// </summary>
public sealed class AdsMediatorManager : Behaviour
{
    private TaskSlot _rewardedAd = null!;
    private AdCard? _card;
    private Action? _rewardedAdAfterCloseAction, _rewardedAdEarnedRewardAction;

    /// <summary>From a restart of the game until its dashboard is there again, nobody can take a reward.</summary>
    private bool _cancelCallbacks;

    public static AdsMediatorManager Instance { get; private set; } = null!;

    /// <summary>An ad for a reward can be had again.</summary>
    public static event Action? RewardedAdLoaded;

    public bool IsAdsMediatorInitialized { get; private set; }

    /// <summary>An ad covers the game, or went only just now.</summary>
    public bool IsAdBeingShown { get; private set; }

    public bool IsRewardedAdAvailable => IsAdsMediatorInitialized;
    public bool IsInterstitialAdAvailable => false;

    protected override void OnCreated()
    {
        (Instance, RewardedAdLoaded) = (this, null);
        _rewardedAd = new TaskSlot(App);
    }

    protected override void OnEnabled() => GameManager.GameRestarting += OnGameRestart;
    protected override void OnDisabled() => GameManager.GameRestarting -= OnGameRestart;

    /// <summary>No ad is shown before; further calls do nothing.</summary>
    public void StartManager()
    {
        if (IsAdsMediatorInitialized)
            return;
        IsAdsMediatorInitialized = true;
        RewardedAdLoaded?.Invoke();
    }

    public void AllowCallbacks() => _cancelCallbacks = false;

    /// <summary>Nobody waits any more for the end of the ad.</summary>
    public void ClearCallbacks() => _rewardedAdAfterCloseAction = _rewardedAdEarnedRewardAction = null;

    private void OnGameRestart()
    {
        ClearCallbacks();
        (_cancelCallbacks, IsAdBeingShown) = (true, false);
        RemoveCard();
    }

    /// <param name="afterCloseAction">What the player was about to do.</param>
    /// <param name="adPlace">The moment in the game.</param>
    public void ShowInterstitialAd(Action? afterCloseAction, string adPlace)
    {
        FirebaseManager.CrashlyticsLog($"[AdsMediatorManager][ShowInterstitialAd] No ad available. {adPlace}");
        afterCloseAction?.Invoke();
    }

    /// <param name="afterCloseAction">Follows the reward.</param>
    /// <param name="earnedRewardAction">Gives the reward: also when there is no ad, so that nobody misses it for that.</param>
    /// <param name="adLocation">The moment in the game.</param>
    /// <param name="forceInterstitial">An ad of the other kind has to do.</param>
    public void ShowRewardedAd(Action? afterCloseAction, Action? earnedRewardAction, string adLocation, bool forceInterstitial = false)
    {
        if (!IsAdsMediatorInitialized)
        {
            Log.Warning("[Ads][RA][Show] Rewarded -> Can't display | Not Initialized!");
            afterCloseAction?.Invoke();
            return;
        }
        FirebaseManager.CrashlyticsLog($"[AdsMediatorManager][ShowRewardedAd] Location {adLocation}");
        if (forceInterstitial)
        {
            earnedRewardAction?.Invoke();
            afterCloseAction?.Invoke();
            return;
        }
        if (_cancelCallbacks)
            return;
        if (adLocation.Length > 0)
            FirebaseManager.CrashlyticsCustomKey("ad_location", adLocation);
        (_rewardedAdAfterCloseAction, _rewardedAdEarnedRewardAction) = (afterCloseAction, earnedRewardAction);
        _rewardedAd.Run(C_ShowRewardedAd, bound: Object);
    }

    private IEnumerator<Wait> C_ShowRewardedAd()
    {
        IsAdBeingShown = true;
        MasterCanvasManager.Instance?.EnableCanvasInteraction(false);
        RemoveCard();
        _card = Object.AddScreen(new AdCard(), height: Heights.Ad);
        _card.ShowScreen(true);
        yield return Wait.Until(() => _card.HasRun);
        _card.ShowScreen(false);
        FirebaseManager.CrashlyticsCustomKey("player_ad_status", "rewarded_closed");
        ScreensManager.Instance?.ShowLoadingOverlay(false);
        // The reward may lead to the next ad.
        var (earned, afterClose) = (_rewardedAdEarnedRewardAction, _rewardedAdAfterCloseAction);
        ClearCallbacks();
        earned?.Invoke();
        afterClose?.Invoke();
        RewardedAdLoaded?.Invoke();
        // What the reward sets in motion comes first.
        yield return Wait.Seconds(1);
        IsAdBeingShown = false;
        MasterCanvasManager.Instance?.EnableCanvasInteraction(true);
        RemoveCard();
    }

    private void RemoveCard()
    {
        if (_card.IsAlive())
            _card.Object.Destroy();
        _card = null;
    }
}
