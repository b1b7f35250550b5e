namespace Morvane.Rules;

/// <summary>
/// Groups levels into chapters, and chapters into subchapters. Levels are numbered from 1. The first two chapters are short, so that new players
/// soon complete a chapter. All other chapters have five subchapters of 16 levels.
/// </summary>
public static class LevelNumbering
{
    public const int MAX_LEVEL = 100000;

    /// <summary>Last level with a board of its own. Later levels, called master levels, reuse the boards of earlier levels.</summary>
    public const int LastLevelWithOwnBoard = 10000;

    /// <summary>The last chapter before the master levels, which reuse the boards of earlier levels.</summary>
    public const int LastChapterWithOwnBoards = LastLevelWithOwnBoard / LevelsPerChapter + 1;

    private const int LastLevelOfChapter1 = 12, LastLevelOfChapter2 = 80;

    /// <summary>Number of levels in each chapter from chapter 3 on.</summary>
    private const int LevelsPerChapter = 80;

    /// <summary>Number of levels in each subchapter from chapter 3 on.</summary>
    private const int LevelsPerSubchapter = 16;

    private const int LevelsPerSubchapterInChapter1 = 4;

    /// <summary>The last level of chapter 1, followed by the last levels of the subchapters in chapter 2.</summary>
    private static ReadOnlySpan<int> LastLevelsOfChapter2Subchapters => [LastLevelOfChapter1, 20, 32, 48, 64, LastLevelOfChapter2];

    public static int GetChapterOfLevel(int level) => level switch
    {
        <= 0 => 0,
        <= LastLevelOfChapter1 => 1,
        <= LastLevelOfChapter2 => 2,
        _ => (level - 1) / LevelsPerChapter + 2,
    };

    public static int GetSubchapterOfLevel(int level)
    {
        if (level <= 0)
            return 0;
        if (level <= LastLevelOfChapter1)
            return (level - 1) / LevelsPerSubchapterInChapter1 + 1;
        if (level > LastLevelOfChapter2)
            return (level - 1) % LevelsPerChapter / LevelsPerSubchapter + 1;
        var subchapter = 1;
        while (level > LastLevelsOfChapter2Subchapters[subchapter])
            subchapter++;
        return subchapter;
    }

    /// <summary>Returns the position of a level in its subchapter, from 1. Returns -1 for 0 and negative levels.</summary>
    public static int GetRelativeLevel(int level) => level switch
    {
        <= 0 => -1,
        <= LastLevelOfChapter1 => (level - 1) % LevelsPerSubchapterInChapter1 + 1,
        <= LastLevelOfChapter2 => level - LastLevelsOfChapter2Subchapters[GetSubchapterOfLevel(level) - 1],
        _ => (level - 1) % LevelsPerSubchapter + 1,
    };

    public static int GetNumberOfLevels(int chapter) => chapter switch
    {
        1 => LastLevelOfChapter1,
        2 => LastLevelOfChapter2 - LastLevelOfChapter1,
        _ => LevelsPerChapter,
    };

    public static int GetNumberOfLevels(int chapter, int subchapter) => (chapter, subchapter) switch
    {
        (1, _) => LevelsPerSubchapterInChapter1,
        (2, >= 1 and <= 5) => LastLevelsOfChapter2Subchapters[subchapter] - LastLevelsOfChapter2Subchapters[subchapter - 1],
        _ => LevelsPerSubchapter,
    };

    /// <summary>Returns the first level of a chapter.</summary>
    public static int GetInitialChapterLevel(int chapter) => GetFinalChapterLevel(chapter) - GetNumberOfLevels(chapter) + 1;

    /// <summary>Returns the last level of a chapter.</summary>
    public static int GetFinalChapterLevel(int chapter) => chapter == 1 ? LastLevelOfChapter1 : (chapter - 1) * LevelsPerChapter;

    /// <summary>
    /// Returns the first level of a subchapter; 0 if chapter 1 or 2 doesn't have this subchapter. In later chapters, the subchapter isn't checked.
    /// </summary>
    public static int GetInitialSubchapterLevel(int chapter, int subchapter)
    {
        var finalLevel = GetFinalSubchapterLevel(chapter, subchapter);
        var exists = chapter is not (1 or 2) || finalLevel > 0;
        return exists ? finalLevel - GetNumberOfLevels(chapter, subchapter) + 1 : 0;
    }

    /// <summary>
    /// Returns the last level of a subchapter; 0 if chapter 1 or 2 doesn't have this subchapter. In later chapters, the subchapter isn't checked.
    /// </summary>
    public static int GetFinalSubchapterLevel(int chapter, int subchapter) => (chapter, subchapter) switch
    {
        (1, >= 1 and <= 3) => subchapter * LevelsPerSubchapterInChapter1,
        (2, >= 1 and <= 5) => LastLevelsOfChapter2Subchapters[subchapter],
        (1 or 2, _) => 0,
        _ => GetFinalChapterLevel(chapter - 1) + subchapter * LevelsPerSubchapter,
    };

    /// <summary>Whether a level is the last one of its chapter.</summary>
    public static bool IsLastChapterLevel(int level) => level == LastLevelOfChapter1 || level > 0 && level % LevelsPerChapter == 0;

    /// <summary>
    /// Returns the player's progress in the subchapter: the number of won levels before and after this win, and the total number of levels.
    /// </summary>
    public static (int PreviousWinCount, int WinCount, int LevelCount) GetLevelProgress(int wonLevel)
    {
        var winCount = GetRelativeLevel(wonLevel);
        var levelCount = GetNumberOfLevels(GetChapterOfLevel(wonLevel), GetSubchapterOfLevel(wonLevel));
        return (winCount - 1, winCount, levelCount);
    }
}
