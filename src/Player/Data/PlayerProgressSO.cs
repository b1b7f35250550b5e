using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The player's progress: results of all won levels, the current level and the highest available one.</summary>
public sealed partial class PlayerProgressSO
{
    public const int MAX_LEVEL = LevelNumbering.MAX_LEVEL;
    public const string LEVELS_DATA_DIRECTORY = "LevelsData";

    /// <summary>First level that can have a time limit.</summary>
    private const int MinTimerChallengeLevel = 40;
    private const float TimerChallengeChance = 0.1f;

    private LevelRecords _levelRecords = new();
    private int _currentlyPlayingLevel = 1, _lastAvailableLevel, _currentChapter, _currentSubchapter;
    private bool _lastAvailableLevelIsChallenge;

    /// <summary>
    /// Values of <see cref="CurrentChapter"/> and <see cref="CurrentSubchapter"/> before the last win. They identify the completed subchapter if that win
    /// completed one.
    /// </summary>
    public int previousChapter, previousSubchapter;

    /// <summary>
    /// Whether the player has opened the piggy bank with its button. Otherwise, it has opened by itself, and closes without a message if the store is
    /// unavailable.
    /// </summary>
    public bool PlayerOpenedExplicitlyPiggyBank;

    public int MaxAvailableLevel => MAX_LEVEL;

    /// <summary>Number of the level that is being played or comes next.</summary>
    public int CurrentlyPlayingLevel
    {
        get => _currentlyPlayingLevel;
        set => SetAndReport(ref _currentlyPlayingLevel, Math.Clamp(value, 1, MAX_LEVEL), nameof(CurrentlyPlayingLevel));
    }

    public int CurrentlyPlayingLevelChapter => LevelNumbering.GetChapterOfLevel(CurrentlyPlayingLevel);
    public int CurrentlyPlayingLevelSubchapter => LevelNumbering.GetSubchapterOfLevel(CurrentlyPlayingLevel);
    public bool IsLastChapterLevel => LevelNumbering.IsLastChapterLevel(CurrentlyPlayingLevel);

    /// <summary>Number of the highest level that the player may play.</summary>
    public int LastAvailableLevel
    {
        get => _lastAvailableLevel;
        set => SetAndReport(ref _lastAvailableLevel, Math.Clamp(value, 1, MAX_LEVEL), nameof(LastAvailableLevel));
    }

    /// <summary>The chapter of the highest available level.</summary>
    public int CurrentChapter
    {
        get => _currentChapter;
        set => SetAndReport(ref _currentChapter, value, nameof(CurrentChapter));
    }

    public int CurrentSubchapter
    {
        get => _currentSubchapter;
        set => SetAndReport(ref _currentSubchapter, value, nameof(CurrentSubchapter));
    }

    /// <summary>Whether the level that is being played has a time limit. Daily challenges never have one.</summary>
    public bool IsCurrentLevelTimerChallenge => IsNextLevelTimerChallenge && Gameplay.selectedLevelType == E_LevelType.Regular;

    /// <summary>
    /// Whether the regular level that the level button starts has a time limit. Unlike <see cref="IsCurrentLevelTimerChallenge"/>, this doesn't depend on
    /// whether the player has opened a daily challenge in the meantime.
    /// </summary>
    public bool IsNextLevelTimerChallenge => _lastAvailableLevelIsChallenge && LastAvailableLevel == CurrentlyPlayingLevel;

    private static bool IsTimerChallengeForced =>
        GameManager.Instance.InDevelopment && ABTests.developersPanelSO.AllTimerChallengeEnabled;

    /// <summary>Results of all levels that the player has reached. The last of them usually isn't won yet.</summary>
    public List<ChapterStatus> chaptersStatus => _levelRecords.Chapters;

    /// <inheritdoc cref="LevelRecords.WonLevels"/>
    internal IEnumerable<(int Level, int Stars)> WonLevels => _levelRecords.WonLevels;

    /// <summary>Whether the player has reached the level at which the piggy bank is introduced.</summary>
    public bool IsPiggyBankReady => LastAvailableLevel >= TutorialSO.PiggyBank;

    private static void SetAndReport(ref int field, int value, string crashReportKey)
    {
        field = value;
        FirebaseManager.CrashlyticsCustomKey(crashReportKey, $"{value}");
    }

    public IEnumerator<Wait> LoadPlayerProgress()
    {
        Reset();
        _levelRecords = LevelRecords.Load();
        if (chaptersStatus.Count > 0)
            SelectLastLevel(chaptersStatus[^1]);
        CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: false);
        RegularWin.ReportUnreported();
        yield break;
    }

    private void SelectLastLevel(ChapterStatus chapter)
    {
        var subchapter = chapter.subchapters.MaxBy(static status => status.subchapterIndex)!;
        var level = subchapter.levels.MaxBy(static status => status.levelIndex)!;
        CurrentChapter = chapter.chapterIndex;
        CurrentSubchapter = subchapter.subchapterIndex;
        LastAvailableLevel = level.completed ? level.levelIndex + 1 : level.levelIndex;
    }

    public void Reset()
    {
        CurrentlyPlayingLevel = 1;
        CurrentSubchapter = 1;
        CurrentChapter = 1;
        LastAvailableLevel = 1;
        previousChapter = 0;
        previousSubchapter = 0;
        DidReplayLevel = false;
        _lastAvailableLevelIsChallenge = false;
        PlayerOpenedExplicitlyPiggyBank = false;
        // The game may have restarted with another account before it has applied these levels.
        LevelsInfoToBeUpdatedOnLoadingScreen = null;
        _levelRecords = new LevelRecords();
    }

    public void ClearLevelsDataDirectory()
    {
        LevelRecords.DeleteFiles();
        RegularWin.DiscardUnreported();
    }

    /// <summary>The player's results in a level. Null if they haven't reached it yet.</summary>
    public LevelStatus? FindLevelStatus(int level) => _levelRecords.Find(level);

    /// <summary>Records a won level, keeping the best stars, score and time. The caller has to save the records.</summary>
    public void UpdateLevelStatus(LevelStatus wonLevel) => _levelRecords.RecordWin(wonLevel);

    internal void SaveChapters() => _levelRecords.Save();

    public bool IsCurrentLevelCompleted() => FindLevelStatus(CurrentlyPlayingLevel) is { completed: true };

    /// <summary>Whether the last level of the game is won.</summary>
    public bool CheckIfLastLevelAvailablePlayed() => FindLevelStatus(MAX_LEVEL) is { completed: true };

    public static bool IsChapterCompletelyFinished(ChapterStatus chapter)
    {
        var wonLevelCount = chapter.subchapters.Sum(static subchapter => subchapter.levels.TakeWhile(static level => level.completed).Count());
        return wonLevelCount == LevelNumbering.GetNumberOfLevels(chapter.chapterIndex);
    }

    /// <summary>Returns the number of levels in a subchapter. Pass 0 for the current chapter or subchapter.</summary>
    public int GetNumberOfLevels(int chapter, int subchapter)
    {
        if (chapter == 0)
            chapter = CurrentChapter;
        if (subchapter == 0)
            subchapter = CurrentSubchapter;
        return LevelNumbering.GetNumberOfLevels(chapter, subchapter);
    }

    /// <summary>The chapter whose downloaded content a level uses. Levels above 10000 use the content of earlier chapters.</summary>
    public static int RealChapterFromLevel(int level) => LevelNumbering.GetChapterOfLevel(MasterLevelTable.GetLevelWithSameBoard(level));

    /// <summary>
    /// Updates the current chapter and subchapter, and adds the last available level to the player's results if it is missing there.
    /// </summary>
    /// <param name="assignSubchapterReward">Whether to credit the reward if a subchapter was completed.</param>
    public void CheckIfAdvancedChapterOrSubchapter(bool assignSubchapterReward)
    {
        previousChapter = CurrentChapter;
        previousSubchapter = CurrentSubchapter;
        CurrentChapter = LevelNumbering.GetChapterOfLevel(LastAvailableLevel);
        CurrentSubchapter = LevelNumbering.GetSubchapterOfLevel(LastAvailableLevel);
        var isSubchapterCompleted = CurrentChapter != previousChapter || CurrentSubchapter != previousSubchapter;
        if (assignSubchapterReward && isSubchapterCompleted)
            Inventory.UpdateInventoryFromSubchapterReward(previousChapter, previousSubchapter);
        if (FindLevelStatus(LastAvailableLevel) is null)
            _levelRecords.Add(new LevelStatus { levelIndex = LastAvailableLevel });
    }

    /// <summary>
    /// Unlocks <see cref="CurrentlyPlayingLevel"/>. From <see cref="MinTimerChallengeLevel"/> on, one in ten levels that aren't hard gets a time
    /// limit.
    /// </summary>
    public void ChangeLastAvailableLevel()
    {
        LastAvailableLevel = CurrentlyPlayingLevel;
        var canHaveTimeLimit = LastAvailableLevel >= MinTimerChallengeLevel && !HardLevels.IsThisLevelHard(LastAvailableLevel);
        _lastAvailableLevelIsChallenge = canHaveTimeLimit
            && (MorvaneGame.App.Random.Fraction <= TimerChallengeChance || IsTimerChallengeForced);
    }

    /// <summary>Restores the time limit of an unfinished level.</summary>
    public void ResumeTimerChallenge() => _lastAvailableLevelIsChallenge = true;

    /// <summary>
    /// Removes the time limit of the level that is being played. Has no effect in a daily challenge or an earlier level, so that the newest level keeps its
    /// limit.
    /// </summary>
    public void RemoveTimerChallengeFromLevel()
    {
        if (IsCurrentLevelTimerChallenge)
            _lastAvailableLevelIsChallenge = false;
    }
}
