using System.Globalization;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>
/// The player's best results in all levels that they have reached, by chapter and subchapter. The last of these levels usually isn't won yet.
/// </summary>
/// <remarks>Each chapter has its own file, so that little data is written after a win, and little is lost if a file is damaged.</remarks>
internal sealed class LevelRecords
{
    private const string Folder = PlayerProgressSO.LEVELS_DATA_DIRECTORY;

    public List<ChapterStatus> Chapters { get; } = [];

    /// <summary>Number and stars of each won level, in ascending order.</summary>
    public IEnumerable<(int Level, int Stars)> WonLevels => Chapters
        .SelectMany(static chapter => chapter.subchapters)
        .SelectMany(static subchapter => subchapter.levels)
        .Where(static level => level.completed)
        .Select(static level => (level.levelIndex, level.numberOfStars));

    /// <summary>Loads all valid chapter files.</summary>
    public static LevelRecords Load()
    {
        var records = new LevelRecords();
        foreach (var file in GetChapterFileNames())
        {
            var chapter = ReadChapter(file);
            if (chapter is null)
                Log.Breadcrumb($"[PlayerProgressSO][LoadPlayerProgress] Error loading file {file}");
            else
                records.Chapters.Add(chapter);
        }
        return records;
    }

    /// <summary>Names of the chapter files in numerical order. Ignores files whose name isn't a number.</summary>
    private static IEnumerable<string> GetChapterFileNames() => MorvaneGame.App.Files.List(Folder)
        .Where(static file => Path.GetExtension(file) == ".json" && GetChapterNumber(file) > 0)
        .OrderBy(GetChapterNumber);

    /// <returns>0 if the file's name isn't a number.</returns>
    private static uint GetChapterNumber(string file)
    {
        uint.TryParse(Path.GetFileNameWithoutExtension(file), NumberStyles.None, CultureInfo.InvariantCulture, out var number);
        return number;
    }

    /// <returns>Null if the file is damaged or contains no valid level.</returns>
    private static ChapterStatus? ReadChapter(string fileName)
    {
        if (!Json.TryRead<ChapterStatus>(SaveLoadManager.LoadFile(fileName, Folder), out var chapter))
            return null;
        // Remove invalid level numbers, otherwise the player could be sent to a level that doesn't exist.
        foreach (var subchapter in chapter.subchapters)
            subchapter.levels.RemoveAll(static level => level.levelIndex is < 1 or > LevelNumbering.MAX_LEVEL);
        chapter.subchapters.RemoveAll(static subchapter => subchapter.levels.Count == 0);
        return chapter.subchapters.Count > 0 ? chapter : null;
    }

    public void Save() => Chapters.ForEach(SaveChapter);

    /// <summary>Saves only the chapter to which a level belongs. The records must contain this level.</summary>
    public void SaveChapterOf(int level) => SaveChapter(FindChapter(level)!);

    private static void SaveChapter(ChapterStatus chapter) =>
        SaveLoadManager.SaveFile(Json.Write(chapter), $"{chapter.chapterIndex}.json", Folder);

    public static void DeleteFiles() => SaveLoadManager.DeleteDirectory(Folder);

    /// <returns>Null if the player hasn't reached the level yet.</returns>
    public LevelStatus? Find(int level)
    {
        var chapter = FindChapter(level);
        var subchapter = chapter is null ? null : FindSubchapter(chapter, level);
        return subchapter?.levels.Find(status => status.levelIndex == level);
    }

    // Search backwards, as most searches are for the player's newest levels.
    private ChapterStatus? FindChapter(int level)
    {
        var chapterNumber = LevelNumbering.GetChapterOfLevel(level);
        return Chapters.FindLast(status => status.chapterIndex == chapterNumber);
    }

    private static SubchapterStatus? FindSubchapter(ChapterStatus chapter, int level)
    {
        var subchapterNumber = LevelNumbering.GetSubchapterOfLevel(level);
        return chapter.subchapters.FindLast(status => status.subchapterIndex == subchapterNumber);
    }

    /// <summary>Adds a level that isn't in the records yet. Also adds its chapter and subchapter if they are missing.</summary>
    public void Add(LevelStatus status)
    {
        var level = status.levelIndex;
        var chapter = FindChapter(level);
        if (chapter is null)
        {
            chapter = new ChapterStatus { chapterIndex = LevelNumbering.GetChapterOfLevel(level) };
            Chapters.Add(chapter);
        }
        var subchapter = FindSubchapter(chapter, level);
        if (subchapter is null)
        {
            subchapter = new SubchapterStatus { subchapterIndex = LevelNumbering.GetSubchapterOfLevel(level) };
            chapter.subchapters.Add(subchapter);
        }
        subchapter.levels.Add(status);
    }

    /// <summary>Records a won level, keeping the best stars, score and time.</summary>
    public void RecordWin(LevelStatus wonLevel)
    {
        var known = Find(wonLevel.levelIndex);
        if (known is null)
        {
            Log.Breadcrumb($"[PlayerProgressSO][UpdateLevelStatus] Adding new level {wonLevel.levelIndex}");
            Add(wonLevel);
            return;
        }
        known.score = Math.Max(known.score, wonLevel.score);
        known.numberOfStars = Math.Max(known.numberOfStars, wonLevel.numberOfStars);
        var isTimeUnknown = known.totalTime <= 0;
        if (isTimeUnknown || known.totalTime > wonLevel.totalTime)
            known.totalTime = wonLevel.totalTime;
        known.completed |= wonLevel.completed;
    }

    /// <summary>
    /// Adds stars won on another computer, and levels that are missing because a file was damaged. Otherwise, the map would show the missing levels as
    /// locked. Saves the records if they have changed.
    /// </summary>
    /// <param name="wonLevels">The won levels that the server has stored.</param>
    public void AddMissingWins(List<LevelInfo> wonLevels)
    {
        var hasChanged = false;
        foreach (var won in wonLevels.Where(static won => won.level is > 0 and <= LevelNumbering.MAX_LEVEL))
        {
            var known = Find(won.level);
            if (known is null || !known.completed)
                RecordWin(won.ToStatus(totalTime: -1));
            else if (won.stars > known.numberOfStars)
                known.numberOfStars = won.stars;
            else
                continue;
            hasChanged = true;
        }
        if (hasChanged)
        {
            Sort();
            Save();
        }
    }

    /// <summary>Sorts levels, subchapters and chapters, as the map expects them in ascending order.</summary>
    private void Sort()
    {
        foreach (var chapter in Chapters)
        {
            foreach (var subchapter in chapter.subchapters)
                subchapter.levels.Sort(static (a, b) => a.levelIndex - b.levelIndex);
            chapter.subchapters.Sort(static (a, b) => a.subchapterIndex - b.subchapterIndex);
        }
        Chapters.Sort(static (a, b) => a.chapterIndex - b.chapterIndex);
    }
}
