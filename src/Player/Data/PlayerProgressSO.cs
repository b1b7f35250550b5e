using Morvane.Rules;

namespace Morvane.Player;

/// <summary>How far the player has come: every level won, the one to be played, and the last one that may be played.</summary>
public sealed partial class PlayerProgressSO
{
    public const int MAX_LEVEL = LevelNumbering.MAX_LEVEL;

    private int _currentlyPlayingLevel = 1, _lastAvailableLevel, _currentChapter, _currentSubchapter;

    public List<ChapterStatus> chaptersStatus = [];

    /// <summary>Where the last available level was before it moved on: the subchapter just ended.</summary>
    public int previousChapter, previousSubchapter;

    /// <summary>Set by the button of the piggy bank, for the dashboard.</summary>
    public bool PlayerOpenedExplicitlyPiggyBank;

    public int MaxAvailableLevel => MAX_LEVEL;

    /// <summary>The level that is played, or will be next.</summary>
    public int CurrentlyPlayingLevel
    {
        get => _currentlyPlayingLevel;
        set => Set(ref _currentlyPlayingLevel, Math.Clamp(value, 1, MAX_LEVEL), nameof(CurrentlyPlayingLevel));
    }

    public int CurrentlyPlayingLevelChapter => LevelNumbering.GetChapterOfLevel(CurrentlyPlayingLevel);
    public int CurrentlyPlayingLevelSubchapter => LevelNumbering.GetSubchapterOfLevel(CurrentlyPlayingLevel);
    public bool IsLastChapterLevel => LevelNumbering.IsLastChapterLevel(CurrentlyPlayingLevel);

    /// <summary>The highest level that may be played.</summary>
    public int LastAvailableLevel
    {
        get => _lastAvailableLevel;
        set => Set(ref _lastAvailableLevel, Math.Clamp(value, 1, MAX_LEVEL), nameof(LastAvailableLevel));
    }

    /// <summary>The chapter of the last available level.</summary>
    public int CurrentChapter
    {
        get => _currentChapter;
        set => Set(ref _currentChapter, value, nameof(CurrentChapter));
    }

    public int CurrentSubchapter
    {
        get => _currentSubchapter;
        set => Set(ref _currentSubchapter, value, nameof(CurrentSubchapter));
    }

    public bool IsPiggyBankReady => LastAvailableLevel > 23;

    private static void Set(ref int field, int value, string crashKey)
    {
        field = value;
        FirebaseManager.CrashlyticsCustomKey(crashKey, $"{value}");
    }

    public void Reset()
    {
        CurrentlyPlayingLevel = 1;
        LastAvailableLevel = CurrentChapter = CurrentSubchapter = 1;
        previousChapter = previousSubchapter = 0;
        DidReplayLevel = _lastAvailableLevelIsChallenge = PlayerOpenedExplicitlyPiggyBank = false;
        chaptersStatus = [];
    }

    /// <summary>The number of levels in a subchapter; 0 is the current chapter or subchapter.</summary>
    public int GetNumberOfLevels(int chapter, int subchapter) =>
        LevelNumbering.GetNumberOfLevels(chapter == 0 ? CurrentChapter : chapter, subchapter == 0 ? CurrentSubchapter : subchapter);

    /// <summary>The chapter whose content a level uses.</summary>
    public static int RealChapterFromLevel(int level) => LevelNumbering.GetChapterOfLevel(
        Masters.BoardOf(level));

    /// <summary>None for a level that the player has not come to.</summary>
    public LevelStatus? Find(int level) =>
        FindSubchapter(FindChapter(chaptersStatus, level), level)?.levels.Find(status => status.levelIndex == level);

    // The player is mostly where the records end.
    private static ChapterStatus? FindChapter(List<ChapterStatus> records, int level)
    {
        var chapter = LevelNumbering.GetChapterOfLevel(level);
        return records.FindLast(status => status.chapterIndex == chapter);
    }

    private static SubchapterStatus? FindSubchapter(ChapterStatus? chapter, int level)
    {
        var subchapter = LevelNumbering.GetSubchapterOfLevel(level);
        return chapter?.subchapters.FindLast(status => status.subchapterIndex == subchapter);
    }

    /// <summary>The list that a level belongs to; it is made if there is none.</summary>
    private static List<LevelStatus> LevelsBeside(List<ChapterStatus> records, int level)
    {
        if (FindChapter(records, level) is not { } chapter)
            records.Add(chapter = new ChapterStatus { chapterIndex = LevelNumbering.GetChapterOfLevel(level) });
        if (FindSubchapter(chapter, level) is not { } subchapter)
            chapter.subchapters.Add(subchapter = new SubchapterStatus { subchapterIndex = LevelNumbering.GetSubchapterOfLevel(level) });
        return subchapter.levels;
    }

    /// <summary>Ascending, with their stars.</summary>
    internal IEnumerable<(int Level, int Stars)> WonLevels =>
        from chapter in chaptersStatus from subchapter in chapter.subchapters from level in subchapter.levels
        where level.completed select (level.levelIndex, level.numberOfStars);

    public bool IsCurrentLevelCompleted() => Find(CurrentlyPlayingLevel) is { completed: true };

    public static bool IsChapterCompletelyFinished(ChapterStatus chapter) =>
        chapter.subchapters.Sum(subchapter => subchapter.levels.TakeWhile(level => level.completed).Count())
            == LevelNumbering.GetNumberOfLevels(chapter.chapterIndex);

    /// <summary>There is nothing left to play.</summary>
    public bool CheckIfLastLevelAvailablePlayed() => Find(MAX_LEVEL) is { completed: true };

    /// <summary>Enters a won level: the best stars, score and time of all times hold.</summary>
    public void UpdateLevelStatus(LevelStatus won)
    {
        var levels = LevelsBeside(chaptersStatus, won.levelIndex);
        if (levels.Find(status => status.levelIndex == won.levelIndex) is not { } known)
        {
            Log.Breadcrumb($"Adding new level {won.levelIndex}");
            levels.Add(won);
            return;
        }
        known.score = Math.Max(known.score, won.score);
        known.numberOfStars = Math.Max(known.numberOfStars, won.numberOfStars);
        if (known.totalTime <= 0 || known.totalTime > won.totalTime)
            known.totalTime = won.totalTime;
        known.completed |= won.completed;
    }

    /// <summary>Finds the place of the last available level, and puts it on the map.</summary>
    /// <param name="assignSubchapterReward">Whether a subchapter that it has left pays.</param>
    /// <returns>Whether it is in another chapter now.</returns>
    public bool CheckIfAdvancedChapterOrSubchapter(bool assignSubchapterReward)
    {
        (previousChapter, previousSubchapter) = (CurrentChapter, CurrentSubchapter);
        CurrentChapter = LevelNumbering.GetChapterOfLevel(LastAvailableLevel);
        CurrentSubchapter = LevelNumbering.GetSubchapterOfLevel(LastAvailableLevel);
        if (assignSubchapterReward && (previousChapter, previousSubchapter) != (CurrentChapter, CurrentSubchapter))
            Inventory.UpdateInventoryFromSubchapterReward();
        var levels = LevelsBeside(chaptersStatus, LastAvailableLevel);
        if (!levels.Exists(status => status.levelIndex == LastAvailableLevel))
            levels.Add(new LevelStatus { levelIndex = LastAvailableLevel });
        return previousChapter != CurrentChapter;
    }
}
