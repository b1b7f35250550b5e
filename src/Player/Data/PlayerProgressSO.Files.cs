using System.Globalization;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Each chapter has its own file, so that little data is written after a win, and little is lost if a file is damaged.
public sealed partial class PlayerProgressSO
{
    public const string LEVELS_DATA_DIRECTORY = "LevelsData";

    public IEnumerator<Wait> LoadPlayerProgress()
    {
        Reset();
        foreach (var file in GetChapterFileNames())
        {
            var chapter = ReadChapter(file);
            if (chapter is null)
                Log.Breadcrumb($"[PlayerProgressSO][LoadPlayerProgress] Error loading file {file}");
            else
                chaptersStatus.Add(chapter);
        }
        if (chaptersStatus.Count > 0)
            SelectLastLevel(chaptersStatus[^1]);
        CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: false);
        ReportUnreportedWin();
        yield break;
    }

    /// <summary>Names of the chapter files in numerical order. Ignores files whose name isn't a number.</summary>
    private static IEnumerable<string> GetChapterFileNames() => MorvaneGame.App.Files.List(LEVELS_DATA_DIRECTORY)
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
        if (!Json.TryRead<ChapterStatus>(SaveLoadManager.LoadFile(fileName, LEVELS_DATA_DIRECTORY), out var chapter))
            return null;
        // Remove invalid level numbers, otherwise the player could be sent to a level that doesn't exist.
        foreach (var subchapter in chapter.subchapters)
            subchapter.levels.RemoveAll(static level => level.levelIndex is < 1 or > LevelNumbering.MAX_LEVEL);
        chapter.subchapters.RemoveAll(static subchapter => subchapter.levels.Count == 0);
        return chapter.subchapters.Count > 0 ? chapter : null;
    }

    private void SelectLastLevel(ChapterStatus chapter)
    {
        var subchapter = chapter.subchapters.MaxBy(static status => status.subchapterIndex)!;
        var level = subchapter.levels.MaxBy(static status => status.levelIndex)!;
        CurrentChapter = chapter.chapterIndex;
        CurrentSubchapter = subchapter.subchapterIndex;
        LastAvailableLevel = level.completed ? level.levelIndex + 1 : level.levelIndex;
    }

    private void SaveChapter(ChapterStatus chapter) =>
        SaveLoadManager.SaveFile(Json.Write(chapter), $"{chapter.chapterIndex}.json", LEVELS_DATA_DIRECTORY);

    internal void SaveChapters() => chaptersStatus.ForEach(SaveChapter);

    public void ClearLevelsDataDirectory()
    {
        SaveLoadManager.DeleteDirectory(LEVELS_DATA_DIRECTORY);
        MorvaneGame.App.Preferences.Delete(UnreportedWinKey);
    }
}
