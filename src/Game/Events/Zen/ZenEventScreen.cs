namespace Morvane.Game;

/// <summary>
/// Screen of the weekly zen event, in which the player wins levels to reach tiers with rewards. Players take part by opening this screen.
/// </summary>
public sealed partial class ZenEventScreen : ScreenBase, IListSource
{
    private const string TweenId = "ZenEventScreen";

    /// <summary>
    /// Number of won levels when the screen was last shown. Only newer progress is animated. -1 at first, and after the last reward of a past week was
    /// claimed.
    /// </summary>
    private int _lastShownProgress = -1;

    private static bool IsEventRunning => ZenEvent is { IsActive: true, displayingAPastEvent: false };

    protected override void OnEnabled()
    {
        Listen(ZenEventAPI.ZenEventResponseReceived, SetZenEventValues);
        Listen(ZenEventSO.EventTimerTick, UpdateTournamentTimer);
        Listen(ZenEventSO.EventFinished, OnZenEventFinished);
    }

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen)
            return;
        if (open)
        {
            UpdateFooterHeight();
            _levelButton.SetLevel(Progress.CurrentlyPlayingLevel);
            _content.Alpha = 0;
        }
        base.ShowScreen(open);
        if (open)
            APIManager.ZenEventAPI.ZenEvent();
        else
        {
            StopAnimations();
            App.Tweens.Kill(TweenId);
        }
    }

    /// <param name="hasServerResponded">If false, the screen shows the saved state of the event, or closes if there is nothing to show.</param>
    private void SetZenEventValues(bool hasServerResponded)
    {
        if (!isScreenOpen)
            return;
        if (!hasServerResponded && !ZenEvent.CanBeShownOffline)
        {
            Leave();
            return;
        }
        // If the player hasn't joined this week's event yet, the last shown progress is from an earlier week. Replace it before the player joins below.
        if (_lastShownProgress < 0 || ZenEvent.displayingAPastEvent || !ZenEvent.PlayerIsParticipating)
            _lastShownProgress = ZenEvent.CurrentEventProgress;
        if (IsEventRunning)
        {
            ZenEvent.PlayerIsParticipating = true;
            ZenEvent.StartTimer();
        }
        ZenEvent.UpdatePendingRewards();
        // Update the dashboard: it hides the tournament buttons while there are unclaimed zen rewards.
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        _weekLabel.Text = Text("week_number", ("num", ZenEvent.displayingAPastEvent ? ZenEvent.CompletedWeek : ZenEvent.CurrentWeek));
        UpdateFinishedState(!IsEventRunning || ZenEvent.PlayerCompletedAllTiers);
        UpdatePassState();
        _levelButton.ShowButton(true);
        _content.FadeTo(1, 0.3f).SetId(TweenId);
        AnimateProgress(_lastShownProgress);
        _lastShownProgress = ZenEvent.CurrentEventProgress;
    }

    private void UpdateTournamentTimer()
    {
        if (IsEventRunning && !ZenEvent.PlayerCompletedAllTiers)
            _timeLeftLabel.Text = Text("time_value_left", ("time_value", LocalTime.FormatTimeLeft(ZenEvent.EventEndDate)));
    }

    /// <summary>Closes the screen when the event ends, unless there are still rewards to claim.</summary>
    private void OnZenEventFinished()
    {
        if (!isScreenOpen)
            return;
        if (!ZenEvent.HasPendingRewards)
            Leave();
        else
            UpdateFinishedState(true);
    }

    private static void Leave() => Places.Leave(E_CurrentGameState.zenEvent);

    private void ClaimReward(int tier, E_ZenEventRewardType type)
    {
        if (ZenEvent.GetTierData(tier) is not { } data || !ZenEvent.CanClaim(data, type))
            return;
        ObjectivesRegistry.IncreaseZenEventRewardsCounter();
        APIManager.ZenEventAPI.ZenEventClaim(tier, type);
        ZenEvent.ClaimReward(tier, type);
        if (ZenEvent.ClaimableRewardCount > 0)
            return;
        ZenEvent.HasPendingRewards = false;
        if (IsEventRunning)
            return;
        // If the week is over, let the player see the last reward before the screen closes.
        _lastShownProgress = -1;
        App.Tasks.RunDelayed(1.2f, () =>
        {
            if (isScreenOpen)
                Leave();
            SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        }, Object);
    }

    private static void PurchaseZenPassButtonClicked() => APIManager.InternetChecker(_ =>
    {
        if (IAPManager.Instance.IsInitialized)
        {
            ScreensManager.Instance?.ShowScreen(E_ScreenName.PurchaseZenPass);
            return;
        }
        IAPManager.Instance.InitializeIAP();
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.iap_not_initialized);
    });

    /// <summary>Unlocks the rewards of the purchased pass, and animates its ticket.</summary>
    public void PurchasedZenPassAction()
    {
        if (!isScreenOpen)
            return;
        ZenEvent.UpdatePendingRewards();
        AnimateProgress(_lastShownProgress = ZenEvent.CurrentEventProgress);
        _ticketAnimationTask.Run(C_PurchaseZenTicketAnimation, owner: Object);
    }
}
