using Morvane.Engine;

namespace Morvane.Player;

public enum AdState : byte { None, Loading, Ready }

/// <summary>Slot for an ad of one type. Requests the ad, tracks its state and revenue, and retries failed loads.</summary>
/// <param name="id">Number of the slot. Unique among the slots for this type of ad.</param>
public sealed class AdSlotHandle(App app, E_AdType type, int id)
{
    /// <summary>Minimum and maximum seconds before a failed load is retried. The delay doubles with each retry, and is never reset.</summary>
    public const float RETRY_COOLDOWN_MIN = 2, RETRY_COODOWN_MAX = 64;

    public int Id => id;
    public E_AdType Type => type;
    public AdState State { get; private set; }

    /// <summary>True from the call of <see cref="ShowAd"/> until the ad has disappeared.</summary>
    public bool Active { get; private set; }

    /// <summary>Revenue from showing the ad once, in US dollars. 0 while no ad is loaded.</summary>
    public float AdValue { get; set; }

    /// <summary>The ad's revenue per thousand impressions in US dollars. Used to calculate the minimum price for other slots.</summary>
    public float CMPFloor => AdValue * 1000;

    public bool CanShowAd => State == AdState.Ready && IsDisplayAllowed;
    private bool IsDisplayAllowed => A_CanDisplayFunc?.Invoke() == true;

    /// <summary>True while the slot waits to retry a failed load.</summary>
    public bool RetryWaiting { get; private set; }
    public float RetryCooldown { get; private set; } = RETRY_COOLDOWN_MIN;

    // Callbacks that connect the slot to an ad network. All are optional, and each network sets only those that it needs.

    /// <summary>Returns whether the ad may be shown now. Without this callback, <see cref="CanShowAd"/> is false.</summary>
    public Func<bool>? A_CanDisplayFunc { get; init; }
    public Action? A_RequestAd { get; init; }
    public Action? A_ShowAd { get; init; }
    public Action? A_HideAd { get; init; }
    public Action? A_DestroyAd { get; init; }
    public Action? A_EV_OnAdLoaded { get; init; }
    public Action? A_EV_OnAdFailedToLoad { get; init; }

    /// <summary>Called when the ad has disappeared from the screen.</summary>
    public Action? A_EV_OnAdHidden { get; init; }
    public Action? A_EV_OnAdDisplayFailed { get; init; }

    /// <param name="force">Whether to request an ad even while one is loading.</param>
    public void RequestAd(bool force = false)
    {
        if (State == AdState.Loading && !force)
            return;
        State = AdState.Loading;
        A_RequestAd?.Invoke();
    }

    public void ShowAd()
    {
        Active = true;
        A_ShowAd?.Invoke();
    }

    /// <summary>Hides the ad. The slot stays ready if its ad may be shown again.</summary>
    public void HideAd()
    {
        if (!Active)
            return;
        A_HideAd?.Invoke();
        State = IsDisplayAllowed ? AdState.Ready : AdState.None;
        Active = false;
    }

    public void DestroyAd()
    {
        if (!Active)
            return;
        A_DestroyAd?.Invoke();
        State = AdState.None;
        Active = false;
    }

    /// <param name="others">Slots to check first. If one of them already has an ad, <see cref="A_EV_OnAdLoaded"/> isn't called.</param>
    public void HandleEvent_AdLoaded(params ReadOnlySpan<AdSlotHandle> others)
    {
        if (State != AdState.Loading)
            return;
        State = AdState.Ready;
        foreach (var other in others)
            if (other.State == AdState.Ready)
                return;
        A_EV_OnAdLoaded?.Invoke();
    }

    /// <param name="performRetry">Whether to retry automatically.</param>
    /// <param name="others">Slots to check first. If one of them is loading or ready, <see cref="A_EV_OnAdFailedToLoad"/> isn't called.</param>
    public void HandleEvent_AdFailedToLoad(bool performRetry, params ReadOnlySpan<AdSlotHandle> others)
    {
        if (State != AdState.Loading)
            return;
        State = AdState.None;
        if (performRetry)
            RetryFetch();
        foreach (var other in others)
            if (other.State != AdState.None)
                return;
        A_EV_OnAdFailedToLoad?.Invoke();
    }

    public void HandleEvent_AdHidden() => EndAd(A_EV_OnAdHidden);
    public void HandleEvent_AdDisplayFailed() => EndAd(A_EV_OnAdDisplayFailed);

    private void EndAd(Action? callback)
    {
        if (!Active)
            return;
        State = AdState.None;
        Active = false;
        callback?.Invoke();
    }

    private void RetryFetch()
    {
        if (RetryWaiting)
            return;
        RetryWaiting = true;
        app.Tasks.RunDelayed(RetryCooldown, PerformRetry);
    }

    private void PerformRetry()
    {
        RetryWaiting = false;
        RetryCooldown = MathF.Min(RetryCooldown * 2, RETRY_COODOWN_MAX);
        // Another request may have loaded an ad since the retry was scheduled. A new request would discard that ad.
        if (State == AdState.None)
            RequestAd();
    }

    /// <summary>Performs the pending retry now, if there is one. Called after a restart of the game, which cancels the delayed retry.</summary>
    public void ResumeCancelledRetry()
    {
        if (RetryWaiting)
            PerformRetry();
    }
}
