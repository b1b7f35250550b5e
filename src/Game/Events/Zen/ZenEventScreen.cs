namespace Morvane.Game;

/// <summary>
/// Screen of the weekly zen event, in which the player wins levels to reach tiers with rewards. Players take part by opening this screen.
/// </summary>
public sealed class ZenEventScreen : ScreenBase
{
    private const string TweenId = "ZenEventScreen";

    /// <summary>Height of the panel at the bottom. It is taller if the level button has a border.</summary>
    private const float FooterHeight = 334, BorderedFooterHeight = 384;

    /// <summary>Everything except the title and the footer. Transparent until the data of the event has arrived.</summary>
    private CanvasGroup _content = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;
    private ZenTierList _tierList = null!;
    private ZenPassOffer _passOffer = null!;
    private Label _weekLabel = null!, _timeLeftLabel = null!;
    private Image _clock = null!;

    /// <summary>Progress towards the next tier. Hidden after the last tier or the end of the week.</summary>
    private ZenTierProgressBar _progressBar = null!;

    /// <summary>Asks the player to collect the remaining rewards. Replaces <see cref="_progressBar"/> until all of them are claimed.</summary>
    private UIRect _collectRewardsHint = null!;
    private UIRect _footer = null!;
    private GeneralLevelButton _levelButton = null!;

    private TaskSlot _tierAnimationTask = null!, _barAnimationTask = null!, _ticketAnimationTask = null!;

    /// <summary>
    /// Number of won levels when the screen was last shown. Only newer progress is animated. -1 at first, and after the last reward of a past week was
    /// claimed.
    /// </summary>
    private int _lastShownProgress = -1;

    protected override Visual BuildUnderlay(UIRect canvas) => canvas.AddRect("Underlay").Fill().Add(new PondBackground());

    protected override void Build(UIRect page)
    {
        _tierAnimationTask = new TaskSlot(App);
        _barAnimationTask = new TaskSlot(App);
        _ticketAnimationTask = new TaskSlot(App);
        var content = page.AddRect("Event").Fill();
        _content = content.Add<CanvasGroup>();
        AddTiers(content);
        AddTimePanel(content);
        _progressBar = new ZenTierProgressBar(content.AddRect("Progress").Fill());
        _collectRewardsHint = content.AddDarkTextPanel(Text("zen_event_finished_desc"), 46).At(141, 396, 960, 130).Rect;
        page.AddRibbon(Text("zen_event_upper")).At(261, 104);
        AddFooter(page);
        _loader = page.AddLoader();
    }

    /// <summary>Adds the tiers in two columns: the free rewards on the left, and those of the pass on the right.</summary>
    private void AddTiers(UIRect content)
    {
        const float freeX = ZenEventUITier.FreeRewardX, passX = ZenEventUITier.PassRewardX;
        content.AddPicture(Picture.lane_free).At(freeX - 254, 616, 508, 2200).Pin(Side.TopAndBottom);
        content.AddPicture(Picture.lane_pass).At(passX - 254, 616, 508, 2200).Pin(Side.TopAndBottom);
        _tierList = new ZenTierList(content, footerHeight: BorderedFooterHeight, ClaimReward);
        content.AddLabel(Text("zen_free_upper"), Theme.StyleHeading).AutoFit(36, 64).Centred(freeX, 712, 440, 90);
        content.AddLabel(Text("zen_pass_upper")).StyleForColor(Theme.Violet, 56).Centred(passX, 716, 440, 90);
        _passOffer = new ZenPassOffer(content, PurchaseZenPassButtonClicked);
    }

    private void AddTimePanel(UIRect content)
    {
        var pills = content.AddRow(spacing: 30).Centred(621, 326, 1100, 90);
        _weekLabel = pills.AddPill("", isDark: true).Label;
        var time = pills.AddPill("", Picture.clock);
        _timeLeftLabel = time.Label;
        _clock = time.Icon!;
    }

    private void AddFooter(UIRect page)
    {
        _footer = page.AddRect("Foot");
        var sheet = _footer.AddBox(Theme.Paper, 64).Fill();
        sheet.ReceivesInput = true;
        sheet.Shadow = new Shadow(Theme.Ink.WithAlpha(0.4f), new(0, 12), 40);
        _levelButton = _footer.AddEventLevelButton(E_LevelButtonLocation.ZenEventScreen, "Zen Event").At(278, 52, 726, 216);
    }

    private void UpdateFooterHeight()
    {
        var hasBorder = _levelButton.SetLevelButtonBorder();
        var visibleHeight = hasBorder ? BorderedFooterHeight : FooterHeight;
        // Extend the footer beyond the page, so that its sides and its rounded lower corners aren't visible.
        _footer.At(-20, 2688 - visibleHeight, 1282, BorderedFooterHeight + 80).Pin(Side.Bottom);
    }

    protected override void OnEnabled()
    {
        Listen(ZenEventAPI.ZenEventResponseReceived, SetZenEventValues);
        Listen(ZenEventSO.EventTimerTick, UpdateTournamentTimer);
        Listen(ZenEventSO.EventFinished, OnZenEventFinished);
        Listen(ZenEventSO.ZenPassPurchased, RequestEventIfPassWindowIsClosed);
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
        {
            _loader.StartLoader(0.3f);
            APIManager.ZenEventAPI.ZenEvent();
        }
        else
            StopAnimations();
    }

    /// <param name="hasServerResponded">If false, the screen shows the saved state of the event, or closes if there is nothing to show.</param>
    private void SetZenEventValues(bool hasServerResponded)
    {
        if (!isScreenOpen)
            return;
        _loader.StopLoader();
        if (!hasServerResponded && !ZenEvent.CanBeShownOffline)
        {
            Leave();
            return;
        }
        // Only animate progress since the last visit in the same week. The player joins the new week below.
        var wasWeekShownBefore = _lastShownProgress >= 0 && ZenEvent.PlayerIsParticipating && !ZenEvent.displayingAPastEvent;
        var previousProgress = wasWeekShownBefore ? _lastShownProgress : ZenEvent.CurrentEventProgress;
        if (ZenEvent.IsDisplayedWeekRunning)
        {
            ZenEvent.PlayerIsParticipating = true;
            ZenEvent.StartTimer();
        }
        ZenEvent.UpdatePendingRewards();
        // Update the dashboard: it hides the tournament buttons while there are unclaimed zen rewards.
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();

        var week = ZenEvent.displayingAPastEvent ? ZenEvent.CompletedWeek : ZenEvent.CurrentWeek;
        _weekLabel.Text = Text("week_number", ("num", week));
        UpdateFinishedState(!ZenEvent.IsDisplayedWeekRunning || ZenEvent.PlayerCompletedAllTiers);
        _levelButton.ShowButton(true);
        _content.FadeTo(1, 0.3f).SetId(TweenId);
        AnimateProgress(previousProgress);
        _lastShownProgress = ZenEvent.CurrentEventProgress;
    }

    /// <param name="isFinished">Whether the week is over, or the player has completed all tiers.</param>
    private void UpdateFinishedState(bool isFinished)
    {
        _progressBar.Panel.Active = !isFinished;
        UpdateCollectRewardsHint();
        _clock.Object.Active = !isFinished;
        if (isFinished)
            _timeLeftLabel.Text = Text("completed_uppercase");
        else
            UpdateTournamentTimer();
        _passOffer.UpdateState();
    }

    private void UpdateCollectRewardsHint() => _collectRewardsHint.Active = !_progressBar.Panel.Active && ZenEvent.ClaimableRewardCount > 0;

    private void UpdateTournamentTimer()
    {
        if (ZenEvent.IsDisplayedWeekRunning && !ZenEvent.PlayerCompletedAllTiers)
            _timeLeftLabel.Text = Text("time_value_left", ("time_value", LocalTime.FormatTimeLeft(ZenEvent.EventEndDate)));
    }

    /// <summary>
    /// Animates the progress since the last visit. If the player has reached new tiers, they are unlocked in the list. Otherwise, the progress bar grows by
    /// one step for each level won.
    /// </summary>
    private void AnimateProgress(int previousProgress)
    {
        var currentProgress = ZenEvent.CurrentEventProgress;
        var hasNewTiers = ZenEvent.GetHighestReachedTier(currentProgress) != ZenEvent.GetHighestReachedTier(previousProgress);
        _tierAnimationTask.Run(() => _tierList.C_VerticalBarsAnimation(previousProgress), owner: Object);
        _barAnimationTask.Run(() => _progressBar.C_ProgressBar(hasNewTiers ? currentProgress : previousProgress), owner: Object);
    }

    private void StopAnimations()
    {
        _loader.StopLoader();
        _tierAnimationTask.Kill();
        _barAnimationTask.Kill();
        _ticketAnimationTask.Kill();
        App.Tweens.Kill(TweenId);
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
        UpdateCollectRewardsHint();
        if (ZenEvent.ClaimableRewardCount > 0)
            return;
        ZenEvent.HasPendingRewards = false;
        if (!ZenEvent.IsDisplayedWeekRunning)
            LeavePastWeek();
    }

    /// <summary>Closes the screen after the last reward of a past week was claimed. The delay lets the player see this reward.</summary>
    private void LeavePastWeek()
    {
        _lastShownProgress = -1;
        // Update the dashboard now, because the player may return to it before the delay is over.
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        App.Tasks.RunDelayed(1.2f, () =>
        {
            // In the meantime, the player may have left the screen and opened it again for the current week.
            if (isScreenOpen && !ZenEvent.IsDisplayedWeekRunning)
                Leave();
        }, Object);
    }

    private static void PurchaseZenPassButtonClicked() => APIManager.InternetChecker(_ => OpenPassOffer());

    private static void OpenPassOffer()
    {
        // After a purchase, the button stays visible until the ticket has reached it.
        if (ZenEvent.PlayerPurchasedZenPass)
            return;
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
        // The pass adds a reward to each tier, so there may be rewards to collect again.
        UpdateCollectRewardsHint();
        _lastShownProgress = ZenEvent.CurrentEventProgress;
        AnimateProgress(_lastShownProgress);
        _ticketAnimationTask.Run(_passOffer.C_PurchaseZenTicketAnimation, owner: Object);
    }

    /// <summary>
    /// Requests the event again if the server grants the pass late, after the player has closed the window that sells it. While that window is open, it calls
    /// <see cref="PurchasedZenPassAction"/> instead.
    /// </summary>
    private void RequestEventIfPassWindowIsClosed()
    {
        var isPassWindowOpen = ScreensManager.Instance is { currentScreenName: E_ScreenName.PurchaseZenPass };
        if (isScreenOpen && !isPassWindowOpen)
            APIManager.ZenEventAPI.ZenEvent();
    }
}
