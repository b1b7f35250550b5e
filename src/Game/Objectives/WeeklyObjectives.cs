using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Screen with the all-time and the weekly objectives. Requests them from the server when it opens. If there is no response, shows the saved objectives,
/// but leaves out weekly ones without a reward to claim.
/// </summary>
public sealed class WeeklyObjectives : ScreenBase, IUpdate
{
    private const float CellSpacing = 20, Margin = 26, TimeLabelHeight = 118, ResponseTimeout = 3;
    private const int WeeklyTabIndex = 1;

    private Tabs _tabs = null!;
    private UIRect _allTimeBadge = null!, _weeklyBadge = null!;

    private ScrollView _scroll = null!;
    private Column _objectiveColumn = null!;
    private ObjetivesPool _objectivePool = null!;

    /// <summary>Time left in the week. Only visible on the weekly tab, and only if the server has responded.</summary>
    private UIRect _timePanel = null!;
    private Label _timeLeftLabel = null!;

    /// <summary>Text that is shown instead of weekly objectives if there are none.</summary>
    private Label _extraInfoLabel = null!;

    /// <summary>Animation that is visible while the screen waits for the server.</summary>
    private LoaderController _loader = null!;
    private TaskSlot _displayObjectivesTask = null!;

    /// <summary>Repeats the request after the game was in the background, and waits for the response.</summary>
    private TaskSlot _timeOutHandle = null!;

    /// <summary>Whether the server has answered the last request.</summary>
    private bool _conntectedToInternet;

    /// <summary>Whether a new week has begun since the objectives were last displayed. The game then requests them again.</summary>
    private bool _updatedScreenBecauseWeekEnded;

    private bool IsWeeklyTabSelected => _tabs.SelectedIndex == WeeklyTabIndex;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _displayObjectivesTask = new TaskSlot(App);
        _timeOutHandle = new TaskSlot(App);
        page.AddRibbon(Text("objectives_upper")).At(261, 104);
        var sheet = page.AddTabbedPage(312, [Text("all_time_upper"), Text("weekly_upper")], _ => SelectTab());
        _tabs = sheet.Tabs;
        _allTimeBadge = page.AddBadge().Centred(588, 328).Rect;
        _weeklyBadge = page.AddBadge().Centred(1186, 328).Rect;
        _scroll = sheet.Rect.AddScroll().Fill();
        _scroll.FadeLength = 30;
        _objectiveColumn = _scroll.Content.AddColumn(CellSpacing).At(40, Margin).SizeToContent();
        _objectivePool = _objectiveColumn.Object.Add(new ObjetivesPool(place => place.Add(new ObjectiveCellview(RewardWasClaimed))));
        var time = sheet.Rect.AddPill("", Picture.clock).Centred(621, 72);
        _timePanel = time.Rect;
        _timeLeftLabel = time.Label;
        _extraInfoLabel = sheet.Rect.AddLabel("", Theme.StyleText).Centred(621, 260, 960, 200);
        _loader = sheet.Rect.AddLoader().Centred(621, 420);
    }

    protected override void OnEnabled()
    {
        Listen(ObjectivesAPI.ObjectivesReceived, DisplaySelectedTabAfterAPICall);
        Listen(ObjectivesAPI.ObjectivesFailedToReceive, ApiResponseFailed);
        Listen(ObjectivesAPI.ForcedObjectivesFailed, CloseScreenOnforcedObjectivesAPI);
        Listen(WeeklyObjectivesManager.WeekHasEnded, WeekHasFinished);
        Listen(WeeklyObjectivesManager.TimerTicked, UpdateTimer);
        Listen(SoftHardCloseManager.OnAfterSoftClose, OnAfterSoftClose);
        Listen(APIManager.OnGameGotConnected, RetryAfterReconnect);
    }

    protected override void OnVisibilityChanged(bool open)
    {
        if (open)
        {
            ClearObjectives();
            // Start the loading animation before the request, because the response may arrive immediately.
            _loader.StartLoader(0.5f);
            APIManager.ObjectivesAPI.GetObjectives();
        }
        else
        {
            _timeOutHandle.Kill();
            _displayObjectivesTask.Kill();
            _loader.StopLoader();
        }
    }

    protected override void OnClosed() => ClearObjectives();

    private void ClearObjectives()
    {
        _displayObjectivesTask.Kill();
        _objectivePool.ClearPool();
        // Also stop a flick. Otherwise, the list could come to rest slightly below its start while it fills again.
        _scroll.Offset = 0;
        _timePanel.Active = false;
        _extraInfoLabel.Text = "";
        UpdateBadges();
    }

    private void UpdateBadges()
    {
        _allTimeBadge.Active = Objectives.MustShowAllTimeExclamationMark;
        _weeklyBadge.Active = Objectives.MustShowWeeklyExclamationMark;
    }

    /// <summary>Adjusts the page to its cells, even while a cell collapses.</summary>
    public void Update(float seconds)
    {
        if (!isScreenOpen)
            return;
        _scroll.Content.Height = _objectiveColumn.Rect.Height + 2 * Margin;
        // The text is in the place of the first cell, so it must wait until the last claimed objective has collapsed.
        _extraInfoLabel.Object.Active = !_objectivePool.UsedObjects.Exists(static cell => cell.Object.Active);
    }

    private void SelectTab()
    {
        // Remove the objectives of the other tab. Otherwise, DisplaySelectedTab could leave them there after the start of a new week.
        ClearObjectives();
        // While the screen waits for the server, the loading animation stays. The selected tab is displayed when the request has ended.
        if (!_loader.IsRunning)
            DisplaySelectedTab(_conntectedToInternet);
    }

    private void DisplaySelectedTabAfterAPICall() => DisplaySelectedTab(isConnected: true);
    private void ApiResponseFailed() => DisplaySelectedTab(isConnected: false);

    /// <summary>
    /// Closes the screen if the server doesn't respond after an account recovery, because only the server knows the player's objectives then.
    /// </summary>
    private void CloseScreenOnforcedObjectivesAPI()
    {
        if (isScreenOpen)
            Places.Leave();
    }

    private void WeekHasFinished()
    {
        if (!isScreenOpen)
            return;
        _updatedScreenBecauseWeekEnded = true;
        APIManager.ObjectivesAPI.GetObjectives();
    }

    /// <summary>
    /// Requests the objectives again if the last request failed. While the game logs in to a slow server, requests fail before the login ends.
    /// </summary>
    private void RetryAfterReconnect()
    {
        var hasRequestFailed = !_conntectedToInternet && !_loader.IsRunning;
        if (isScreenOpen && hasRequestFailed && APIManager.IsConnected)
            APIManager.ObjectivesAPI.GetObjectives();
    }

    /// <summary>Requests the objectives again, because they may have changed while the game was in the background.</summary>
    private void OnAfterSoftClose(bool dueToAd)
    {
        if (!isScreenOpen)
            return;
        if (IsWeeklyTabSelected)
        {
            ClearObjectives();
            _loader.StartLoader(0.5f);
        }
        _timeOutHandle.Run(C_RetryRequest, owner: Object);
    }

    private IEnumerator<Wait> C_RetryRequest()
    {
        yield return Wait.Seconds(0.75f);
        APIManager.ObjectivesAPI.GetObjectives();
        yield return Wait.Seconds(APIManager.ExtendTimeoutForSlowServer(ResponseTimeout));
        ApiResponseFailed();
    }

    private void DisplaySelectedTab(bool isConnected)
    {
        if (!isScreenOpen)
            return;
        _conntectedToInternet = isConnected;
        var hasOnlyWeekChanged = _updatedScreenBecauseWeekEnded;
        _updatedScreenBecauseWeekEnded = false;
        _timeOutHandle.Kill();
        _loader.StopLoader();
        WeeklyObjectivesManager.Instance.StartTimer();
        // A new week doesn't change the all-time objectives. If they are already displayed, let them stay.
        var showsAllTimeObjectives = !IsWeeklyTabSelected && _objectivePool.UsedObjects.Count > 0;
        if (hasOnlyWeekChanged && showsAllTimeObjectives)
            UpdateBadges();
        else
            ShowObjectives();
    }

    private void ShowObjectives()
    {
        ClearObjectives();
        _timePanel.Active = IsWeeklyTabSelected && _conntectedToInternet;
        _objectiveColumn.At(40, IsWeeklyTabSelected ? TimeLabelHeight + Margin : Margin);
        UpdateTimer();
        var objectives = GetDisplayedObjectives();
        _displayObjectivesTask.Run(() => C_DisplayObjectives(objectives), owner: Object);
        SetWeeklyTabAdditionalInfoLabel();
    }

    private List<ObjectiveData> GetDisplayedObjectives()
    {
        if (IsWeeklyTabSelected)
        {
            var unclaimed = Objectives.WeeklyObjectives.FindAll(static objective => !objective.claimed);
            return _conntectedToInternet ? unclaimed : unclaimed.FindAll(static objective => objective.completed);
        }
        if (_conntectedToInternet)
            return SortByType(Objectives.AllTimeUnclaimedObjectives.FindAll(CanBeCompleted));
        // Begin with the rewards that the player can claim.
        var completed = SortByType(Objectives.AllTimeCompletedAndUnclaimedObjectives);
        return [.. completed, .. SortByType(Objectives.AllTimeUncompletedCompletedAndUnclaimedObjectives.FindAll(CanBeCompleted))];
    }

    /// <summary>False for the objective to sign in if the server doesn't allow that. The settings have no button for it then.</summary>
    private static bool CanBeCompleted(ObjectiveData objective) =>
        objective.objectiveType != E_ObjectiveType.secure_your_account || objective.completed || Accounts.CanSignIn;

    /// <summary>
    /// Groups the objectives by type, so that a claimed objective is replaced by the next one of its type. The types are always in the same order as for
    /// a new player. The order of the list itself would change, because the next objective is added at its end.
    /// </summary>
    private static List<ObjectiveData> SortByType(List<ObjectiveData> objectives)
    {
        var types = ObjectivesLocalDatabase.GetInitialAllTimeObjectives().ConvertAll(static objective => objective.objectiveType);
        return [.. objectives.OrderBy(objective => types.IndexOf(objective.objectiveType))];
    }

    private IEnumerator<Wait> C_DisplayObjectives(List<ObjectiveData> objectives)
    {
        foreach (var objective in objectives)
        {
            var cell = _objectivePool.GetObject();
            cell.Object.MoveToFront();
            cell.SetCellView(objective, (E_ObjectiveTemporality)_tabs.SelectedIndex);
            yield return Wait.Seconds(0.05f);
        }
    }

    private void SetWeeklyTabAdditionalInfoLabel()
    {
        if (IsWeeklyTabSelected && GetDisplayedObjectives().Count == 0)
            _extraInfoLabel.Text = Text(_conntectedToInternet ? "objectives_weekly_completed" : "connect_to_see_weekly");
    }

    private void UpdateTimer()
    {
        if (!_timePanel.Active)
            return;
        var secondsLeft = Math.Max(1, WeeklyObjectivesManager.Instance.currrentWeekTimeLeft);
        _timeLeftLabel.Text = Text("time_value_left", ("time_value", Notation.ShortDate(secondsLeft)));
    }

    /// <summary>Credits a claimed reward. The cell has already marked the objective as claimed, so the reward can't be credited twice.</summary>
    private void RewardWasClaimed(ObjectiveData objective, UIRect icon, E_ObjectiveTemporality temporality)
    {
        Inventory.AddReward(objective.rewardType, objective.rewardAmount, "objectives_reward_claimed");
        Rewards.AnimateRewardAndUpdateBalance(objective.rewardType, objective.rewardAmount, icon);
        SetWeeklyTabAdditionalInfoLabel();
        UpdateBadges();
    }
}
