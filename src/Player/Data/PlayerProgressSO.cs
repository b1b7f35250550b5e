using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The player's progress: results of all won levels, the current level and the highest available one.</summary>
public sealed partial class PlayerProgressSO
{
    public const int MAX_LEVEL = LevelNumbering.MAX_LEVEL;

    private int _currentlyPlayingLevel = 1, _lastAvailableLevel, _currentChapter, _currentSubchapter;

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

    /// <summary>Whether the player has reached the level at which the piggy bank is introduced.</summary>
    public bool IsPiggyBankReady => LastAvailableLevel >= TutorialSO.PiggyBank;

    private static void SetAndReport(ref int field, int value, string crashReportKey)
    {
        field = value;
        FirebaseManager.CrashlyticsCustomKey(crashReportKey, $"{value}");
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
        chaptersStatus = [];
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
    /// <returns>Whether the chapter has changed.</returns>
    public bool CheckIfAdvancedChapterOrSubchapter(bool assignSubchapterReward)
    {
        previousChapter = CurrentChapter;
        previousSubchapter = CurrentSubchapter;
        CurrentChapter = LevelNumbering.GetChapterOfLevel(LastAvailableLevel);
        CurrentSubchapter = LevelNumbering.GetSubchapterOfLevel(LastAvailableLevel);
        var isSubchapterCompleted = CurrentChapter != previousChapter || CurrentSubchapter != previousSubchapter;
        if (assignSubchapterReward && isSubchapterCompleted)
            Inventory.UpdateInventoryFromSubchapterReward();
        var levels = GetOrAddSubchapterLevels(chaptersStatus, LastAvailableLevel);
        if (!levels.Exists(status => status.levelIndex == LastAvailableLevel))
            levels.Add(new LevelStatus { levelIndex = LastAvailableLevel });
        return previousChapter != CurrentChapter;
    }
}
