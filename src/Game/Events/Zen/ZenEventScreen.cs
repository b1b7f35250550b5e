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
        // Only animate progress since the last visit in the same week. The player joins the new week below.
        var wasWeekShownBefore = _lastShownProgress >= 0 && ZenEvent.PlayerIsParticipating && !ZenEvent.displayingAPastEvent;
        var previousProgress = wasWeekShownBefore ? _lastShownProgress : ZenEvent.CurrentEventProgress;
        if (IsEventRunning)
        {
            ZenEvent.PlayerIsParticipating = true;
            ZenEvent.StartTimer();
        }
        ZenEvent.UpdatePendingRewards();
        // Update the dashboard: it hides the tournament buttons while there are unclaimed zen rewards.
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();

        var week = ZenEvent.displayingAPastEvent ? ZenEvent.CompletedWeek : ZenEvent.CurrentWeek;
        _weekLabel.Text = Text("week_number", ("num", week));
        UpdateFinishedState(!IsEventRunning || ZenEvent.PlayerCompletedAllTiers);
        _levelButton.ShowButton(true);
        _content.FadeTo(1, 0.3f).SetId(TweenId);
        AnimateProgress(previousProgress);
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
        if (ZenEvent.HasPendingRewards)
            UpdateFinishedState(isFinished: true);
        else
            Leave();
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
        if (!IsEventRunning)
            LeavePastWeek();
    }

    /// <summary>Closes the screen after the last reward of a past week was claimed. The delay lets the player see this reward.</summary>
    private void LeavePastWeek()
    {
        _lastShownProgress = -1;
        App.Tasks.RunDelayed(1.2f, () =>
        {
            if (isScreenOpen)
                Leave();
            SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        }, Object);
    }

    private static void PurchaseZenPassButtonClicked() => APIManager.InternetChecker(_ => OpenPassOffer());

    private static void OpenPassOffer()
    {
        if (IAPManager.Instance.IsInitialized)
            ScreensManager.Instance?.ShowScreen(E_ScreenName.PurchaseZenPass);
        else
        {
            IAPManager.Instance.InitializeIAP();
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.iap_not_initialized);
        }
    }

    /// <summary>Unlocks the rewards of the purchased pass, and animates its ticket.</summary>
    public void PurchasedZenPassAction()
    {
        if (!isScreenOpen)
            return;
        ZenEvent.UpdatePendingRewards();
        _lastShownProgress = ZenEvent.CurrentEventProgress;
        AnimateProgress(_lastShownProgress);
        _ticketAnimationTask.Run(C_PurchaseZenTicketAnimation, owner: Object);
    }
}
