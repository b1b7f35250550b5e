namespace Morvane.Game;

// Rewarded ads: the player chooses to watch them for a reward.
public sealed partial class AdsMediatorManager
{
    /// <summary>Callbacks of the current ad, as passed to <see cref="ShowRewardedAd"/>.</summary>
    private Action? _rewardedAdAfterCloseAction, _rewardedAdEarnedRewardAction;

    /// <summary>True if an interstitial is shown instead of a rewarded ad.</summary>
    private bool _showingISasRA;

    /// <summary>Whether the player has earned the reward of the last ad.</summary>
    private bool _rewardAdEarned;

    public bool IsRewardedAdAvailable => _rewarded.CanShowAd || _interstitials.HasLoadedAd;

    private bool PrefersInterstitials => GameManager.Instance.InDevelopment && _interstitials.HasLoadedAd && ABTests.developersPanelSO.ISInsteadOfRAEnabled;

    /// <param name="afterCloseAction">Called after the ad has closed, or immediately if there is none. A reward is granted before this call.</param>
    /// <param name="earnedRewardAction">Grants the reward. Also called if there is no ad to show, so that the player gets the reward anyway.</param>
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
        if (_cancelCallbacks)
            return;
        if (!IsRewardedAdAvailable || GetBestHandleFromArray(PrefersInterstitials ? null : _rewarded.BestSlot, _interstitials.BestSlot) is not { } best)
        {
            earnedRewardAction?.Invoke();
            afterCloseAction?.Invoke();
            return;
        }
        SetAdPlacement(adLocation);
        _rewardedAdAfterCloseAction = afterCloseAction;
        _rewardedAdEarnedRewardAction = earnedRewardAction;
        _showingISasRA = best.Type == E_AdType.interstitial;
        _buttonLockHold.Acquire();
        best.ShowAd();
    }

    private void OnRewardedAdClosed()
    {
        if (!_cancelCallbacks)
            _rewardTask.Run(C_RewardedAdHidden, owner: Object);
    }

    private IEnumerator<Wait> C_RewardedAdHidden()
    {
        FirebaseManager.CrashlyticsCustomKey("player_ad_status", _rewardAdEarned ? "rewarded_earned" : "rewarded_closed");
        ScreensManager.Instance?.ShowLoadingOverlay(false);
        // Clear the callbacks first, as granting the reward may open the next ad.
        var (earned, afterClose) = (_rewardedAdEarnedRewardAction, _rewardedAdAfterCloseAction);
        ClearCallbacks();
        if (_rewardAdEarned)
            earned?.Invoke();
        afterClose?.Invoke();
        (_showingISasRA ? _interstitials : _rewarded).RequestAd();
        // Keep the buttons disabled for a second, until the actions that follow the reward have started.
        yield return Wait.Seconds(1);
        IsAdBeingShown = false;
        _buttonLockHold.Dispose();
    }
}
