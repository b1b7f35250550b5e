namespace Morvane.Game;

// Ads that the player watches for a reward.
public sealed partial class AdsMediatorManager
{
    private Action? _rewardedAdAfterCloseAction, _rewardedAdEarnedRewardAction;

    /// <summary>An ad of the other kind has to do.</summary>
    private bool _showingISasRA;
    private bool _rewardAdEarned;

    public bool IsRewardedAdAvailable => _rewarded.CanShow || _interstitials.IsReady;

    private bool PrefersInterstitials => GameManager.Instance.InDevelopment && _interstitials.IsReady && ABTests.developersPanelSO.ISInsteadOfRAEnabled;

    /// <param name="afterCloseAction">Follows the reward.</param>
    /// <param name="earnedRewardAction">Gives the reward: also when there is no ad, so that nobody misses it for that.</param>
    /// <param name="adLocation">The moment in the game.</param>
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
        if (!IsRewardedAdAvailable || GetBestHandleFromArray(PrefersInterstitials ? null : _rewarded.Best, _interstitials.Best) is not { } best)
        {
            earnedRewardAction?.Invoke();
            afterCloseAction?.Invoke();
            return;
        }
        NotePlace(adLocation);
        (_rewardedAdAfterCloseAction, _rewardedAdEarnedRewardAction) = (afterCloseAction, earnedRewardAction);
        _showingISasRA = best.Type == E_AdType.interstitial;
        _hold.Take();
        best.ShowAd();
    }

    private void RewardedHasGone()
    {
        if (!_cancelCallbacks)
            _afterReward.Run(C_RewardedAdHidden, bound: Object);
    }

    private IEnumerator<Wait> C_RewardedAdHidden()
    {
        FirebaseManager.CrashlyticsCustomKey("player_ad_status", _rewardAdEarned ? "rewarded_earned" : "rewarded_closed");
        ScreensManager.Instance?.ShowLoadingOverlay(false);
        // The reward may lead to the next ad.
        var (earned, afterClose) = (_rewardedAdEarnedRewardAction, _rewardedAdAfterCloseAction);
        ClearCallbacks();
        if (_rewardAdEarned)
            earned?.Invoke();
        afterClose?.Invoke();
        (_showingISasRA ? _interstitials : _rewarded).Request();
        // What the reward sets in motion comes first.
        yield return Wait.Seconds(1);
        IsAdBeingShown = false;
        _hold.Dispose();
    }
}
