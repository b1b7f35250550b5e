namespace Morvane.Rules;

/// <summary>
/// Groups levels into chapters, and chapters into subchapters. Levels are numbered from 1. The first two chapters are short, so that new players
/// soon complete a chapter. All other chapters have five subchapters of 16 levels.
/// </summary>
public static class LevelNumbering
{
    public const int MAX_LEVEL = 100000;

    /// <summary>Last level with a board of its own. Later levels, called master levels, reuse the boards of earlier levels.</summary>
    public const int LastUniqueLevel = 10000;

    /// <summary>The last chapter whose levels have boards of their own.</summary>
    public const int LastUniqueChapter = LastUniqueLevel / 80 + 1;

    private const int EndOfChapter1 = 12, EndOfChapter2 = 80;

    /// <summary>The last level of chapter 1, followed by the last levels of the subchapters in chapter 2.</summary>
    private static ReadOnlySpan<int> SubchapterEndsInChapter2 => [EndOfChapter1, 20, 32, 48, 64, EndOfChapter2];

    public static int GetChapterOfLevel(int level) => level switch
    {
        <= 0 => 0,
        <= EndOfChapter1 => 1,
        <= EndOfChapter2 => 2,
        _ => (level - 1) / 80 + 2,
    };

    public static int GetSubchapterOfLevel(int level)
    {
        if (level <= 0)
            return 0;
        if (level <= EndOfChapter1)
            return (level - 1) / 4 + 1;
        if (level > EndOfChapter2)
            return (level - 1) % 80 / 16 + 1;
        var subchapter = 1;
        while (level > SubchapterEndsInChapter2[subchapter])
            subchapter++;
        return subchapter;
    }

    /// <summary>Returns the position of a level in its subchapter, from 1. Returns -1 for 0 and negative levels.</summary>
    public static int GetRelativeLevel(int level) => level switch
    {
        <= 0 => -1,
        <= EndOfChapter1 => (level - 1) % 4 + 1,
        <= EndOfChapter2 => level - SubchapterEndsInChapter2[GetSubchapterOfLevel(level) - 1],
        _ => (level - 1) % 16 + 1,
    };

    public static int GetNumberOfLevels(int chapter) => chapter switch { 1 => EndOfChapter1, 2 => EndOfChapter2 - EndOfChapter1, _ => 80 };

    public static int GetNumberOfLevels(int chapter, int subchapter) => (chapter, subchapter) switch
    {
        (1, _) => 4,
        (2, >= 1 and <= 5) => SubchapterEndsInChapter2[subchapter] - SubchapterEndsInChapter2[subchapter - 1],
        _ => 16,
    };

    public static int GetInitialChapterLevel(int chapter) => chapter switch { 1 => 1, 2 => EndOfChapter1 + 1, _ => 80 * chapter - 159 };
    public static int GetFinalChapterLevel(int chapter) => chapter == 1 ? EndOfChapter1 : 80 * chapter - 80;

    /// <summary>
    /// Returns the first level of a subchapter; 0 if chapter 1 or 2 doesn't have this subchapter. In later chapters, the subchapter isn't checked.
    /// </summary>
    public static int GetInitialSubchapterLevel(int chapter, int subchapter) =>
        chapter is 1 or 2 && GetFinalSubchapterLevel(chapter, subchapter) == 0
            ? 0
            : GetFinalSubchapterLevel(chapter, subchapter) - GetNumberOfLevels(chapter, subchapter) + 1;

    /// <summary>
    /// Returns the last level of a subchapter; 0 if chapter 1 or 2 doesn't have this subchapter. In later chapters, the subchapter isn't checked.
    /// </summary>
    public static int GetFinalSubchapterLevel(int chapter, int subchapter) => (chapter, subchapter) switch
    {
        (1, >= 1 and <= 3) => 4 * subchapter,
        (2, >= 1 and <= 5) => SubchapterEndsInChapter2[subchapter],
        (1 or 2, _) => 0,
        _ => 80 * chapter + 16 * subchapter - 160,
    };

    public static bool IsLastChapterLevel(int level) => level == EndOfChapter1 || level > 0 && level % 80 == 0;

    /// <summary>
    /// Returns the player's progress in the subchapter: the number of won levels before and after this win, and the total number of levels.
    /// </summary>
    public static (int From, int To, int Of) GetLevelProgress(int wonLevel)
    {
        var to = GetRelativeLevel(wonLevel);
        return (to - 1, to, GetNumberOfLevels(GetChapterOfLevel(wonLevel), GetSubchapterOfLevel(wonLevel)));
    }
}
