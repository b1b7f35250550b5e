using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The player's objectives: all-time ones with several steps, and weekly ones, which the server selects.</summary>
public sealed class WeeklyObjectivesSO
{
    public const string OBJECTIVES_FILE_NAME = "objectives.qdrz",
        FORCE_GET_OBJECTIVES = "force_player_to_get_objectives_after_an_account_recover";

    private readonly StoredRecord<ObjectivesListsData> _storedObjectives = new(OBJECTIVES_FILE_NAME);
    private ObjectivesListsData SavedState => _storedObjectives.Record;

    /// <summary>Raised when the exclamation mark for all-time or for weekly objectives has to appear or disappear.</summary>
    public static Signal ObjectivesHaveChanged { get; } = new();

    public List<ObjectiveData> WeeklyObjectives => SavedState.weeklyObjectivesData;
    internal List<ObjectiveData> AllTimeObjectives => SavedState.allTimeObjectives;

    public List<ObjectiveData> AllTimeUnclaimedObjectives => AllTimeObjectives.FindAll(static entry => !entry.claimed);
    public List<ObjectiveData> AllTimeCompletedAndUnclaimedObjectives => AllTimeObjectives.FindAll(static entry => entry.completed && !entry.claimed);

    /// <summary>All-time objectives that the player hasn't completed yet.</summary>
    public List<ObjectiveData> AllTimeUncompletedCompletedAndUnclaimedObjectives =>
        AllTimeObjectives.FindAll(static entry => !entry.completed && !entry.claimed);

    public bool MustShowAllTimeExclamationMark
    {
        get => SavedState.mustShowAllTimeExclamationMark;
        set
        {
            SavedState.mustShowAllTimeExclamationMark = value;
            OnExclamationMarkChanged(value);
        }
    }

    public bool MustShowWeeklyExclamationMark
    {
        get => SavedState.mustShowWeeklyExclamationMark;
        set
        {
            SavedState.mustShowWeeklyExclamationMark = value;
            OnExclamationMarkChanged(value);
        }
    }

    private static void OnExclamationMarkChanged(bool isShown)
    {
        if (!isShown)
            RequestSave();
        ObjectivesHaveChanged.Raise();
    }

    public bool MustShowDashboardButtonExclamationMark => MustShowAllTimeExclamationMark || MustShowWeeklyExclamationMark;
    public bool WeeklyObjectivesButtonShouldBeShown => Progress.LastAvailableLevel > 9;

    /// <summary>The server's number for the current week.</summary>
    public int CurrentWeekIndex => SavedState.currentWeekIndex;

    /// <summary>Whole seconds left in the current week; -1 if it is over or unknown.</summary>
    public int CurrentWeekTimeLeft
    {
        get
        {
            var endOfWeek = LocalTime.Parse(SavedState.currentWeekEndTime);
            return Math.Max(LocalTime.GetSecondsUntil(endOfWeek), -1);
        }
    }

    /// <summary>True from the recovery of an account until the server has sent the objectives of that account.</summary>
    public bool ForcePlayerToGetObjectivesAfterAnAccountRecover
    {
        get => MorvaneGame.App.Preferences.HasKey(FORCE_GET_OBJECTIVES);
        set => MorvaneGame.App.Preferences.SetFlag(FORCE_GET_OBJECTIVES, value);
    }

    /// <summary>
    /// True if the objectives on this machine are only a guess, as their file was lost or the account was just recovered. The server's objectives should
    /// replace them.
    /// </summary>
    public bool NeedsServerData => SavedState.isGuess;

    private static bool LogsEnabled => GameManager.Instance is { enableObjectivesDebugs: true };

    public IEnumerator<Wait> LoadObjectivesData()
    {
        yield return Wait.NextFrame;
        if (_storedObjectives.Read())
        {
            if (AddNewObjectiveTypes())
                RequestSave();
            yield break;
        }
        Log.Debug("objectives file is Null or Empty");
        SavedState.allTimeObjectives = ObjectivesLocalDatabase.GetInitialAllTimeObjectives();
        if (!ForcePlayerToGetObjectivesAfterAnAccountRecover)
            RestoreProgress();
        SavedState.isGuess = DataManager.Instance.IsPlayerRegistered;
        AddNewObjectiveTypes();
        RequestSave();
    }

    private bool AddNewObjectiveTypes() => ObjectiveTracker.AddNewObjectives(AllTimeObjectives, ref SavedState.newestKind);

    /// <summary>Restores the progress from other saved data, if the file with the objectives is lost.</summary>
    private void RestoreProgress()
    {
        if (Accounts.IsSignedIn)
            IncreaseObjectiveCounter(E_ObjectiveType.secure_your_account, 1, save: true);
        if (Profile.selfPlayerProfileData.playerNameHasBeenSetLocalyAlready)
            IncreaseObjectiveCounter(E_ObjectiveType.change_your_username, 1, save: true);
        if (Club.IsPlayerInAClub)
            IncreaseObjectiveCounter(E_ObjectiveType.join_a_club, 1, save: true);
        for (var chapter = 2; chapter <= Progress.CurrentChapter; chapter++)
        {
            var firstLevel = LevelNumbering.GetInitialChapterLevel(chapter);
            var firstLevelNotWon = Math.Min(LevelNumbering.GetFinalChapterLevel(chapter) + 1, Progress.LastAvailableLevel);
            AddChapterObjectiveProgress(chapter, firstLevelNotWon - firstLevel);
        }
    }

    /// <summary>
    /// Saves the objectives immediately. Only called by <see cref="WeeklyObjectivesManager"/>, at most once per frame. Elsewhere, call
    /// <see cref="WeeklyObjectivesManager.SetSaveObjectives"/> instead.
    /// </summary>
    public void SaveObjectivesData() => _storedObjectives.Save();

    private static void RequestSave() => WeeklyObjectivesManager.Instance.SetSaveObjectives();

    public void DeleteAllData()
    {
        ForcePlayerToGetObjectivesAfterAnAccountRecover = false;
        _storedObjectives.Delete();
        WeeklyObjectivesManager.Instance.Reset();
    }

    public void AccountRecovered()
    {
        DeleteAllData();
        ForcePlayerToGetObjectivesAfterAnAccountRecover = true;
        SavedState.isGuess = true;
    }

    /// <summary>Increases the progress of the all-time and the weekly objectives of this type.</summary>
    public void IncreaseObjectiveCounter(E_ObjectiveType objectiveType, int amountToIncrease, bool save)
    {
        if (LogsEnabled)
            Log.Debug($"{objectiveType} {amountToIncrease} {save}");
        if (ObjectiveTracker.AddProgress(AllTimeObjectives, objectiveType, amountToIncrease))
            MustShowAllTimeExclamationMark = true;
        IncreaseWeeklyObjective(objectiveType, amountToIncrease);
        if (save)
            RequestSave();
    }

    private void IncreaseWeeklyObjective(E_ObjectiveType type, int amount)
    {
        var objective = WeeklyObjectives.Find(entry => entry.objectiveType == type && entry.progress < entry.goal && entry.week == CurrentWeekIndex);
        if (objective is null)
            return;
        objective.progress += amount;
        // Only show the exclamation mark here. The reward can't be claimed until the server confirms that the objective is completed.
        if (objective.progress >= objective.goal)
            MustShowWeeklyExclamationMark = true;
    }

    /// <summary>Counts a newly won level towards the objective of its chapter. The caller has to request the save.</summary>
    public void IncreaseChapterObjectiveCounter(int chapterIndex, int level)
    {
        if (ObjectiveTracker.AddLevelWin(AllTimeObjectives, chapterIndex, level))
            MustShowAllTimeExclamationMark = true;
    }

    /// <summary>
    /// Restores the progress of a chapter's objective from the number of won levels. The objective of chapter 2 also stores which levels are won, so its
    /// levels are counted one by one, like new wins. For all other chapters, no exclamation mark appears.
    /// </summary>
    public void AddChapterObjectiveProgress(int chapterIndex, int progress)
    {
        if (chapterIndex is < 2 or > DataManager.MAX_GAME_CHAPTERS)
            return;
        if (LogsEnabled)
            Log.Debug($"CountingExistingProgress Chapter {chapterIndex} {progress}");
        if (chapterIndex != 2)
        {
            ObjectiveTracker.GetOrAddChapterObjective(AllTimeObjectives, chapterIndex).SetProgress(progress);
            return;
        }
        var firstLevel = LevelNumbering.GetInitialChapterLevel(2);
        for (var i = 0; i < progress; i++)
            IncreaseChapterObjectiveCounter(2, firstLevel + i);
    }

    /// <summary>Replaces all objectives with those in the response to "objectives", which include progress from all of the player's devices.</summary>
    public void UpdateObjectivesData(JsonData response)
    {
        ForcePlayerToGetObjectivesAfterAnAccountRecover = false;
        SavedState.isGuess = false;
        SavedState.allTimeObjectives = ObjectivesResponse.PopulateObjectivesList(response["alltime"]);
        SavedState.weeklyObjectivesData = ObjectivesResponse.PopulateObjectivesList(response["weekly"]);
        MarkUnconfirmedClaims();
        SavedState.currentWeekEndTime = LocalTime.Format(LocalTime.GetTimeFromNow(response["weekly_ends"].Double));
        // Objectives of earlier weeks come before those of the current one.
        var latest = AllTimeObjectives.Concat(WeeklyObjectives).LastOrDefault(static entry => entry.week != 0);
        if (latest is not null)
            SavedState.currentWeekIndex = latest.week;
        UpdateExclamationMarks();
        RequestSave();
    }

    /// <summary>
    /// Marks all objectives as claimed whose claims the server hasn't confirmed yet. The server may have sent these objectives as unclaimed, so the player
    /// could otherwise claim their rewards twice.
    /// </summary>
    private void MarkUnconfirmedClaims()
    {
        foreach (var claim in ObjectivesAPI.UnconfirmedClaims)
        {
            var objective = AllTimeObjectives.Concat(WeeklyObjectives).FirstOrDefault(entry => (entry.objectiveType, entry.part, entry.week) == claim);
            objective?.claimed = true;
        }
    }

    /// <summary>Shows or hides the exclamation marks, but only raises <see cref="ObjectivesHaveChanged"/> for changes.</summary>
    private void UpdateExclamationMarks()
    {
        var hasAllTimeReward = HasClaimableObjective(AllTimeObjectives);
        if (hasAllTimeReward != MustShowAllTimeExclamationMark)
            MustShowAllTimeExclamationMark = hasAllTimeReward;
        var hasWeeklyReward = HasClaimableObjective(WeeklyObjectives);
        if (hasWeeklyReward != MustShowWeeklyExclamationMark)
            MustShowWeeklyExclamationMark = hasWeeklyReward;
    }

    private static bool HasClaimableObjective(List<ObjectiveData> list) => list.Exists(static entry => entry.completed && !entry.claimed);

    /// <summary>Marks an objective as claimed, and reports this to the server.</summary>
    /// <returns>True if there is nothing to credit, e.g. because the reward was already claimed.</returns>
    public bool ObjectiveCollect(E_ObjectiveType objective, int part, int week, E_ObjectiveTemporality temporality)
    {
        var isWeekly = temporality == E_ObjectiveTemporality.weekly;
        if (isWeekly)
            part = 0;
        var list = isWeekly ? WeeklyObjectives : AllTimeObjectives;
        var entry = list.Find(entry => entry.objectiveType == objective && entry.part == part && entry.week == week);
        if (entry is null or { claimed: true })
            return true;
        entry.claimed = true;
        if (isWeekly)
            MustShowWeeklyExclamationMark = HasClaimableObjective(list);
        else
            MustShowAllTimeExclamationMark = HasClaimableObjective(list);
        RequestSave();
        APIManager.ObjectivesAPI.ObjectiveCollect(objective, part, temporality, week);
        return false;
    }

    /// <summary>Starts the next week. The end of that week is an estimate until the server sends the real date.</summary>
    public void WeekHasFinished()
    {
        SavedState.currentWeekIndex++;
        var estimatedEnd = LocalTime.GetTimeFromNow(WeeklyObjectivesManager.WeekLengthSeconds);
        SavedState.currentWeekEndTime = LocalTime.Format(estimatedEnd);
        RequestSave();
    }
}
