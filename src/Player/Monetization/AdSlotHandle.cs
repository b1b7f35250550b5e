using Morvane.Engine;

namespace Morvane.Player;

public enum AdState : byte { None, Loading, Ready }

/// <summary>One place for an ad: whether one is loading or ready, what it is worth, and when a failed load is tried again.</summary>
/// <param name="id">Its number among those of its kind.</param>
public sealed class AdSlotHandle(App app, E_AdType type, int id)
{
    /// <summary>Seconds before a new try. Each wait is twice as long as the last.</summary>
    public const float RETRY_COOLDOWN_MIN = 2, RETRY_COODOWN_MAX = 64;

    public int Id => id;
    public E_AdType Type => type;
    public AdState State { get; private set; }

    /// <summary>It was asked to show, and has not gone since.</summary>
    public bool Active { get; private set; }

    /// <summary>What showing it once brings, in US dollars; 0 while nothing is loaded.</summary>
    public float AdValue { get; set; }

    /// <summary>The same for a thousand times, as floors are given.</summary>
    public float CMPFloor => AdValue * 1000;

    public bool RetryWaiting { get; private set; }
    public float RetryCooldown { get; private set; } = RETRY_COOLDOWN_MIN;

    /// <summary>Whether the rules and the ad itself allow it to be shown now.</summary>
    public Func<bool>? A_CanDisplayFunc { get; init; }
    public Action? A_RequestAd { get; init; }
    public Action? A_ShowAd { get; init; }
    public Action? A_HideAd { get; init; }
    public Action? A_DestroyAd { get; init; }
    public Action? A_EV_OnAdLoaded { get; init; }
    public Action? A_EV_OnAdFailedToLoad { get; init; }

    /// <summary>It has gone from the screen.</summary>
    public Action? A_EV_OnAdHidden { get; init; }
    public Action? A_EV_OnAdDisplayFailed { get; init; }

    /// <param name="force">Also while it is loading.</param>
    public void RequestAd(bool force = false)
    {
        if (State == AdState.Loading && !force)
            return;
        State = AdState.Loading;
        A_RequestAd?.Invoke();
    }

    public bool CanShowAd => State == AdState.Ready && A_CanDisplayFunc is { } allowed && allowed();

    public void ShowAd()
    {
        Active = true;
        A_ShowAd?.Invoke();
    }

    /// <summary>It may come back.</summary>
    public void HideAd()
    {
        if (!Active)
            return;
        A_HideAd?.Invoke();
        (State, Active) = (A_CanDisplayFunc is { } allowed && allowed() ? AdState.Ready : AdState.None, false);
    }

    public void DestroyAd()
    {
        if (!Active)
            return;
        A_DestroyAd?.Invoke();
        (State, Active) = (AdState.None, false);
    }

    /// <param name="others">Places that make this news old if one of them is ready.</param>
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

    /// <param name="performRetry">Whether it is tried again by itself.</param>
    /// <param name="others">Places that can still bring an ad.</param>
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

    public void HandleEvent_AdHidden() => End(A_EV_OnAdHidden);
    public void HandleEvent_AdDisplayFailed() => End(A_EV_OnAdDisplayFailed);

    private void End(Action? told)
    {
        if (!Active)
            return;
        (State, Active) = (AdState.None, false);
        told?.Invoke();
    }

    private void RetryFetch()
    {
        if (RetryWaiting)
            return;
        RetryWaiting = true;
        app.Tasks.Call(RetryCooldown, PerformRetry);
    }

    private void PerformRetry()
    {
        RetryWaiting = false;
        RetryCooldown = MathF.Min(RetryCooldown * 2, RETRY_COODOWN_MAX);
        RequestAd();
    }

    /// <summary>A new start of the game has ended all tasks, and with them the wait for the next try.</summary>
    public void TryAgainAfterRestart()
    {
        if (RetryWaiting)
            PerformRetry();
    }
}
