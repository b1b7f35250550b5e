using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The player's objectives: all-time ones with several steps, and weekly ones, which the server selects.</summary>
public sealed partial class WeeklyObjectivesSO
{
    public const string OBJECTIVES_FILE_NAME = "objectives.qdrz",
        FORCE_GET_OBJECTIVES = "force_player_to_get_objectives_after_an_account_recover";

    private readonly StoredRecord<ObjectivesListsData> _file = new(OBJECTIVES_FILE_NAME);

    /// <summary>Raised when there are new rewards to claim, or when none are left.</summary>
    public static Signal ObjectivesHaveChanged { get; } = new();

    public List<ObjectiveData> AllTimeUnclaimedObjectives => _file.Record.allTimeObjectives.FindAll(entry => !entry.claimed);
    public List<ObjectiveData> AllTimeCompletedAndUnclaimedObjectives =>
        _file.Record.allTimeObjectives.FindAll(entry => entry.completed && !entry.claimed);
    public List<ObjectiveData> AllTimeUncompletedCompletedAndUnclaimedObjectives =>
        _file.Record.allTimeObjectives.FindAll(entry => !entry.completed && !entry.claimed);
    internal List<ObjectiveData> AllTimeObjectives => _file.Record.allTimeObjectives;
    public List<ObjectiveData> WeeklyObjectives => _file.Record.weeklyObjectivesData;

    public bool MustShowAllTimeExclamationMark
    {
        get => _file.Record.mustShowAllTimeExclamationMark;
        set
        {
            _file.Record.mustShowAllTimeExclamationMark = value;
            OnExclamationMarkChanged(value);
        }
    }

    public bool MustShowWeeklyExclamationMark
    {
        get => _file.Record.mustShowWeeklyExclamationMark;
        set
        {
            _file.Record.mustShowWeeklyExclamationMark = value;
            OnExclamationMarkChanged(value);
        }
    }

    public bool MustShowDashboardButtonExclamationMark => MustShowAllTimeExclamationMark || MustShowWeeklyExclamationMark;
    public bool WeeklyObjectivesButtonShouldBeShown => Progress.LastAvailableLevel > 9;

    /// <summary>The server's number for the current week.</summary>
    public int CurrentWeekIndex => _file.Record.currentWeekIndex;

    /// <summary>Whole seconds left in the current week; -1 if it is over or unknown.</summary>
    public int CurrentWeekTimeLeft => Math.Max(LocalTime.SecondsUntil(LocalTime.Parse(_file.Record.currentWeekEndTime)), -1);

    /// <summary>True after an account was recovered, until the server has sent its objectives.</summary>
    public bool ForcePlayerToGetObjectivesAfterAnAccountRecover
    {
        get => MorvaneGame.App.Preferences.HasKey(FORCE_GET_OBJECTIVES);
        set => MorvaneGame.App.Preferences.SetFlag(FORCE_GET_OBJECTIVES, value);
    }

    /// <inheritdoc cref="PlayerInventory.isGuess"/>
    public bool NeedsServerData => _file.Record.isGuess;

    private static bool LogsEnabled => GameManager.Instance is { enableObjectivesDebugs: true };

    public IEnumerator<Wait> LoadObjectivesData()
    {
        yield return Wait.NextFrame;
        if (_file.Read())
        {
            if (AddNewObjectiveTypes())
                RequestSave();
            yield break;
        }
        Log.Debug("objectives file is Null or Empty");
        _file.Record.allTimeObjectives = ObjectivesLocalDatabase.GetInitialAllTimeObjectives();
        if (!ForcePlayerToGetObjectivesAfterAnAccountRecover)
            RestoreProgress();
        _file.Record.isGuess = DataManager.Instance.IsPlayerRegistered;
        AddNewObjectiveTypes();
        RequestSave();
    }

    private bool AddNewObjectiveTypes() => ObjectiveTracker.AddNewObjectives(AllTimeObjectives, ref _file.Record.newestKind);

    /// <summary>Determines progress from other saved data, for players whose objectives file is lost.</summary>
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
    /// Only called by <see cref="WeeklyObjectivesManager"/>, at most once per frame. All other code calls
    /// <see cref="WeeklyObjectivesManager.SetSaveObjectives"/> to request a save.
    /// </summary>
    public void SaveObjectivesData() => _file.Save();

    private static void RequestSave() => WeeklyObjectivesManager.Instance.SetSaveObjectives();

    public void DeleteAllData()
    {
        ForcePlayerToGetObjectivesAfterAnAccountRecover = false;
        _file.Delete();
        WeeklyObjectivesManager.Instance.Reset();
    }

    public void AccountRecovered()
    {
        DeleteAllData();
        ForcePlayerToGetObjectivesAfterAnAccountRecover = _file.Record.isGuess = true;
    }

    /// <summary>Starts the next week. Its end is an estimate until the server sends the real one.</summary>
    public void WeekHasFinished()
    {
        _file.Record.currentWeekIndex++;
        _file.Record.currentWeekEndTime = LocalTime.Format(LocalTime.FromNow(WeeklyObjectivesManager.WeekLength));
        RequestSave();
    }

    private static void OnExclamationMarkChanged(bool isShown)
    {
        if (!isShown)
            RequestSave();
        ObjectivesHaveChanged.Raise();
    }
}
