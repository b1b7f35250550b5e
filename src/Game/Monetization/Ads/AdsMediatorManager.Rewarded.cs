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

    /// <summary>Whether interstitials are shown even if there is a rewarded ad. Only developers can turn this on.</summary>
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
        var slot = FindSlotForReward();
        if (slot is null)
        {
            earnedRewardAction?.Invoke();
            afterCloseAction?.Invoke();
            return;
        }
        SetAdPlacement(adLocation);
        _rewardedAdAfterCloseAction = afterCloseAction;
        _rewardedAdEarnedRewardAction = earnedRewardAction;
        _showingISasRA = slot.Type == E_AdType.interstitial;
        _buttonLockHold.Acquire();
        slot.ShowAd();
    }

    /// <summary>Returns the slot with the most valuable ad, which may be an interstitial. Null if no ad is available.</summary>
    private AdSlotHandle? FindSlotForReward()
    {
        if (!IsRewardedAdAvailable)
            return null;
        var rewardedSlot = PrefersInterstitials ? null : _rewarded.BestSlot;
        return GetBestHandleFromArray(rewardedSlot, _interstitials.BestSlot);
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
        var grantReward = _rewardedAdEarnedRewardAction;
        var afterClose = _rewardedAdAfterCloseAction;
        ClearCallbacks();
        if (_rewardAdEarned)
            grantReward?.Invoke();
        afterClose?.Invoke();
        var usedWaterfall = _showingISasRA ? _interstitials : _rewarded;
        usedWaterfall.RequestAd();
        // Keep the buttons disabled for a second, until the actions that follow the reward have started.
        yield return Wait.Seconds(1);
        IsAdBeingShown = false;
        _buttonLockHold.Dispose();
    }
}
