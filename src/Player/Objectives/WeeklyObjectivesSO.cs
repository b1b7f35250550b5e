using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The player's objectives: all-time ones with several steps, and weekly ones, which the server selects.</summary>
public sealed partial class WeeklyObjectivesSO
{
    public const string OBJECTIVES_FILE_NAME = "objectives.qdrz",
        FORCE_GET_OBJECTIVES = "force_player_to_get_objectives_after_an_account_recover";

    private readonly StoredRecord<ObjectivesListsData> _storedObjectives = new(OBJECTIVES_FILE_NAME);

    /// <summary>Raised when the exclamation mark for all-time or for weekly objectives has to appear or disappear.</summary>
    public static Signal ObjectivesHaveChanged { get; } = new();

    public List<ObjectiveData> AllTimeUnclaimedObjectives => _storedObjectives.Record.allTimeObjectives.FindAll(entry => !entry.claimed);
    public List<ObjectiveData> AllTimeCompletedAndUnclaimedObjectives =>
        _storedObjectives.Record.allTimeObjectives.FindAll(entry => entry.completed && !entry.claimed);

    /// <summary>All-time objectives that the player hasn't completed yet.</summary>
    public List<ObjectiveData> AllTimeUncompletedCompletedAndUnclaimedObjectives =>
        _storedObjectives.Record.allTimeObjectives.FindAll(entry => !entry.completed && !entry.claimed);
    internal List<ObjectiveData> AllTimeObjectives => _storedObjectives.Record.allTimeObjectives;
    public List<ObjectiveData> WeeklyObjectives => _storedObjectives.Record.weeklyObjectivesData;

    public bool MustShowAllTimeExclamationMark
    {
        get => _storedObjectives.Record.mustShowAllTimeExclamationMark;
        set
        {
            _storedObjectives.Record.mustShowAllTimeExclamationMark = value;
            OnExclamationMarkChanged(value);
        }
    }

    public bool MustShowWeeklyExclamationMark
    {
        get => _storedObjectives.Record.mustShowWeeklyExclamationMark;
        set
        {
            _storedObjectives.Record.mustShowWeeklyExclamationMark = value;
            OnExclamationMarkChanged(value);
        }
    }

    public bool MustShowDashboardButtonExclamationMark => MustShowAllTimeExclamationMark || MustShowWeeklyExclamationMark;
    public bool WeeklyObjectivesButtonShouldBeShown => Progress.LastAvailableLevel > 9;

    /// <summary>The server's number for the current week.</summary>
    public int CurrentWeekIndex => _storedObjectives.Record.currentWeekIndex;

    /// <summary>Whole seconds left in the current week; -1 if it is over or unknown.</summary>
    public int CurrentWeekTimeLeft => Math.Max(LocalTime.GetSecondsUntil(LocalTime.Parse(_storedObjectives.Record.currentWeekEndTime)), -1);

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
    public bool NeedsServerData => _storedObjectives.Record.isGuess;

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
        _storedObjectives.Record.allTimeObjectives = ObjectivesLocalDatabase.GetInitialAllTimeObjectives();
        if (!ForcePlayerToGetObjectivesAfterAnAccountRecover)
            RestoreProgress();
        _storedObjectives.Record.isGuess = DataManager.Instance.IsPlayerRegistered;
        AddNewObjectiveTypes();
        RequestSave();
    }

    private bool AddNewObjectiveTypes() => ObjectiveTracker.AddNewObjectives(AllTimeObjectives, ref _storedObjectives.Record.newestKind);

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
            var end = Math.Min(LevelNumbering.GetFinalChapterLevel(chapter) + 1, Progress.LastAvailableLevel);
            AddChapterObjectiveProgress(chapter, end - LevelNumbering.GetInitialChapterLevel(chapter));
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
        ForcePlayerToGetObjectivesAfterAnAccountRecover = _storedObjectives.Record.isGuess = true;
    }

    /// <summary>Starts the next week. The end of that week is an estimate until the server sends the real date.</summary>
    public void WeekHasFinished()
    {
        _storedObjectives.Record.currentWeekIndex++;
        _storedObjectives.Record.currentWeekEndTime = LocalTime.Format(LocalTime.GetTimeFromNow(WeeklyObjectivesManager.WeekLengthSeconds));
        RequestSave();
    }

    private static void OnExclamationMarkChanged(bool isShown)
    {
        if (!isShown)
            RequestSave();
        ObjectivesHaveChanged.Raise();
    }
}
