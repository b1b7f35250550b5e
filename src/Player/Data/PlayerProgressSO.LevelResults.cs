using Morvane.Rules;

namespace Morvane.Player;

// The player's best results in each level, ordered by chapter and subchapter.
public sealed partial class PlayerProgressSO
{
    /// <summary>Results of all levels that the player has reached. The last of them usually isn't won yet.</summary>
    public List<ChapterStatus> chaptersStatus = [];

    /// <summary>Number and stars of each won level, in ascending order.</summary>
    internal IEnumerable<(int Level, int Stars)> WonLevels => chaptersStatus
        .SelectMany(static chapter => chapter.subchapters)
        .SelectMany(static subchapter => subchapter.levels)
        .Where(static level => level.completed)
        .Select(static level => (level.levelIndex, level.numberOfStars));

    /// <summary>The player's results in a level. Null if they haven't reached it yet.</summary>
    public LevelStatus? FindLevelStatus(int level)
    {
        var chapter = FindChapter(chaptersStatus, level);
        var subchapter = chapter is null ? null : FindSubchapter(chapter, level);
        return subchapter?.levels.Find(status => status.levelIndex == level);
    }

    // Search backwards, as most searches are for the player's newest levels.
    private static ChapterStatus? FindChapter(List<ChapterStatus> records, int level)
    {
        var chapterNumber = LevelNumbering.GetChapterOfLevel(level);
        return records.FindLast(status => status.chapterIndex == chapterNumber);
    }

    private static SubchapterStatus? FindSubchapter(ChapterStatus chapter, int level)
    {
        var subchapterNumber = LevelNumbering.GetSubchapterOfLevel(level);
        return chapter.subchapters.FindLast(status => status.subchapterIndex == subchapterNumber);
    }

    /// <summary>Returns the levels of the subchapter to which a level belongs. Creates missing records of the chapter and subchapter.</summary>
    private static List<LevelStatus> GetOrAddSubchapterLevels(List<ChapterStatus> records, int level)
    {
        var chapter = FindChapter(records, level);
        if (chapter is null)
        {
            chapter = new ChapterStatus { chapterIndex = LevelNumbering.GetChapterOfLevel(level) };
            records.Add(chapter);
        }
        var subchapter = FindSubchapter(chapter, level);
        if (subchapter is null)
        {
            subchapter = new SubchapterStatus { subchapterIndex = LevelNumbering.GetSubchapterOfLevel(level) };
            chapter.subchapters.Add(subchapter);
        }
        return subchapter.levels;
    }

    public bool IsCurrentLevelCompleted() => FindLevelStatus(CurrentlyPlayingLevel) is { completed: true };

    public static bool IsChapterCompletelyFinished(ChapterStatus chapter)
    {
        var wonLevelCount = chapter.subchapters.Sum(static subchapter => subchapter.levels.TakeWhile(static level => level.completed).Count());
        return wonLevelCount == LevelNumbering.GetNumberOfLevels(chapter.chapterIndex);
    }

    /// <summary>Whether the last level of the game is won.</summary>
    public bool CheckIfLastLevelAvailablePlayed() => FindLevelStatus(MAX_LEVEL) is { completed: true };

    /// <summary>Records a won level, keeping the best stars, score and time. The caller has to save the chapter.</summary>
    public void UpdateLevelStatus(LevelStatus wonLevel)
    {
        var levels = GetOrAddSubchapterLevels(chaptersStatus, wonLevel.levelIndex);
        var known = levels.Find(status => status.levelIndex == wonLevel.levelIndex);
        if (known is null)
        {
            Log.Breadcrumb($"Adding new level {wonLevel.levelIndex}");
            levels.Add(wonLevel);
            return;
        }
        known.score = Math.Max(known.score, wonLevel.score);
        known.numberOfStars = Math.Max(known.numberOfStars, wonLevel.numberOfStars);
        var isTimeUnknown = known.totalTime <= 0;
        if (isTimeUnknown || known.totalTime > wonLevel.totalTime)
            known.totalTime = wonLevel.totalTime;
        known.completed |= wonLevel.completed;
    }
}
