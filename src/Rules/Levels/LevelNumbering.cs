namespace Morvane.Rules;

/// <summary>
/// Where a level stands on the map: levels are grouped into chapters, and these into subchapters. The first two chapters are
/// shorter, so that a new player soon reaches an end; all others have five times 16 levels. No level has the number 0.
/// </summary>
public static class LevelNumbering
{
    public const int MAX_LEVEL = 100000;

    /// <summary>Levels above this one are master levels: they replay the boards of those up to it.</summary>
    public const int LastBuiltLevel = 10000;

    /// <summary>Ends with that level.</summary>
    public const int LastBuiltChapter = LastBuiltLevel / 80 + 1;

    private const int EndOfChapter1 = 12, EndOfChapter2 = 80;

    /// <summary>In chapter 2 the subchapters grow from 8 levels to 16.</summary>
    private static ReadOnlySpan<int> EndsInChapter2 => [EndOfChapter1, 20, 32, 48, 64, EndOfChapter2];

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
        while (level > EndsInChapter2[subchapter])
            subchapter++;
        return subchapter;
    }

    /// <summary>The place of a level in its subchapter, from 1; -1 for no level.</summary>
    public static int GetRelativeLevel(int level) => level switch
    {
        <= 0 => -1,
        <= EndOfChapter1 => (level - 1) % 4 + 1,
        <= EndOfChapter2 => level - EndsInChapter2[GetSubchapterOfLevel(level) - 1],
        _ => (level - 1) % 16 + 1,
    };

    public static int GetNumberOfLevels(int chapter) => chapter switch { 1 => EndOfChapter1, 2 => EndOfChapter2 - EndOfChapter1, _ => 80 };

    public static int GetNumberOfLevels(int chapter, int subchapter) => (chapter, subchapter) switch
    {
        (1, _) => 4,
        (2, >= 1 and <= 5) => EndsInChapter2[subchapter] - EndsInChapter2[subchapter - 1],
        _ => 16,
    };

    public static int GetInitialChapterLevel(int chapter) => chapter switch { 1 => 1, 2 => EndOfChapter1 + 1, _ => 80 * chapter - 159 };
    public static int GetFinalChapterLevel(int chapter) => chapter == 1 ? EndOfChapter1 : 80 * chapter - 80;

    /// <summary>0 where chapter 1 or 2 has no such subchapter; later chapters are not checked.</summary>
    public static int GetInitialSubchapterLevel(int chapter, int subchapter) =>
        chapter is 1 or 2 && GetFinalSubchapterLevel(chapter, subchapter) == 0
            ? 0
            : GetFinalSubchapterLevel(chapter, subchapter) - GetNumberOfLevels(chapter, subchapter) + 1;

    /// <inheritdoc cref="GetInitialSubchapterLevel"/>
    public static int GetFinalSubchapterLevel(int chapter, int subchapter) => (chapter, subchapter) switch
    {
        (1, >= 1 and <= 3) => 4 * subchapter,
        (2, >= 1 and <= 5) => EndsInChapter2[subchapter],
        (1 or 2, _) => 0,
        _ => 80 * chapter + 16 * subchapter - 160,
    };

    public static bool IsLastChapterLevel(int level) => level == EndOfChapter1 || level > 0 && level % 80 == 0;

    /// <summary>How a win moved the player on in the subchapter of the level: from one place to the next, of so many.</summary>
    public static (int From, int To, int Of) GetLevelProgress(int wonLevel)
    {
        var to = GetRelativeLevel(wonLevel);
        return (to - 1, to, GetNumberOfLevels(GetChapterOfLevel(wonLevel), GetSubchapterOfLevel(wonLevel)));
    }
}
