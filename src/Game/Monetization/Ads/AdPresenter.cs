namespace Morvane.Game;

/// <summary>Shows full-screen ads, one at a time. Afterwards, marks the slot of the ad as empty.</summary>
/// <param name="parent">Object to which the ads are added.</param>
internal sealed class AdPresenter(SceneObject parent, HouseAds adNetwork)
{
    /// <summary>Seconds after which an ad fails if its pictures haven't loaded.</summary>
    private const float PictureTimeoutSeconds = 2;

    private readonly App _app = parent.App;
    private readonly TaskSlot _openTask = new(parent.App);

    /// <summary>Slot of the current ad. Null if there is none.</summary>
    private AdSlotHandle? _slot;

    /// <summary>The current ad. Null if there is none, or if the slot's ad has turned out to be unavailable.</summary>
    private FullScreenAd? _ad;

    /// <summary>Shows the ad of a slot. If there is still another ad, removes that one without calling its callback.</summary>
    /// <param name="isRewarded">Whether the player earns a reward by watching the ad. This is also possible for an interstitial.</param>
    /// <param name="placement">Place in the game where the ad is shown, for crash reports.</param>
    /// <param name="closed">Called when the ad has closed or couldn't be shown. The argument is true if the player gets the reward.</param>
    public void ShowAd(AdSlotHandle slot, bool isRewarded, string placement, Action<bool> closed)
    {
        CancelAd();
        _slot = slot;
        slot.ShowAd();
        _openTask.Run(() => C_ShowAd(slot, isRewarded, placement, closed), owner: parent);
    }

    private IEnumerator<Wait> C_ShowAd(AdSlotHandle slot, bool isRewarded, string placement, Action<bool> closed)
    {
        var houseAd = adNetwork.ConsumeAd(slot);
        if (houseAd is not null)
        {
            var ad = parent.AddCanvas("AdCard", "UI", SortOrders.Ad).Add(new FullScreenAd(houseAd, isRewarded));
            _ad = ad;
            var deadline = _app.Clock.ElapsedSeconds + PictureTimeoutSeconds;
            yield return Wait.Until(() => ad.Ready || _app.Clock.ElapsedSeconds > deadline);
            if (ad.Ready)
            {
                ad.Closed += hasEarnedReward => HandleClosed(slot, hasEarnedReward, closed);
                AdsMediatorManager.LogStatus(slot.Type, E_AdStatus.opened);
                ad.ShowAd();
                ANRVigilor.Instance?.ShowAd(slot.Type, placement, houseAd.Game);
                AdsMediatorManager.Instance.RegisterRevenue(slot.Type, houseAd);
                yield break;
            }
        }
        AdsMediatorManager.LogStatus(slot.Type, E_AdStatus.failed_to_show);
        RemoveAd();
        // Grant the reward anyway if the ad that couldn't be shown is an interstitial in place of a rewarded ad.
        closed(isRewarded && slot.Type == E_AdType.interstitial);
    }

    private void HandleClosed(AdSlotHandle slot, bool hasEarnedReward, Action<bool> closed)
    {
        AdsMediatorManager.LogStatus(slot.Type, E_AdStatus.closed);
        ANRVigilor.Instance?.FinalizeAd();
        RemoveAd();
        closed(hasEarnedReward);
    }

    /// <summary>Removes the current ad without calling its callback, and loads another one into its slot. Does nothing if there is no ad.</summary>
    public void CancelAd()
    {
        if (_slot is not { } slot)
            return;
        _openTask.Kill();
        ANRVigilor.Instance?.FinalizeAd();
        RemoveAd();
        slot.RequestAd();
    }

    private void RemoveAd()
    {
        if (_ad.IsAlive())
            _ad.Object.Destroy();
        _ad = null;
        if (_slot is null)
            return;
        _slot.HandleEvent_AdHidden();
        _slot.AdValue = 0;
        _slot = null;
    }
}
