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
            if (ReadChapter(file) is { } chapter)
                chaptersStatus.Add(chapter);
        if (chaptersStatus is [.., var last])
        {
            var subchapter = last.subchapters.MaxBy(status => status.subchapterIndex)!;
            var level = subchapter.levels.MaxBy(status => status.levelIndex)!;
            CurrentChapter = last.chapterIndex;
            CurrentSubchapter = subchapter.subchapterIndex;
            LastAvailableLevel = level.levelIndex + (level.completed ? 1 : 0);
        }
        CheckIfAdvancedChapterOrSubchapter(false);
        ReportUnreportedWin();
        yield break;
    }

    /// <summary>Names of the chapter files in numerical order. Ignores files whose name isn't a number.</summary>
    private static IEnumerable<string> GetChapterFileNames() =>
        from file in MorvaneGame.App.Files.List(LEVELS_DATA_DIRECTORY)
        where Path.GetExtension(file) == ".json"
        let chapter = uint.TryParse(Path.GetFileNameWithoutExtension(file), NumberStyles.None, CultureInfo.InvariantCulture, out var number)
            ? number : 0
        where chapter > 0
        orderby chapter
        select file;

    private static ChapterStatus? ReadChapter(string fileName)
    {
        if (Json.TryRead<ChapterStatus>(SaveLoadManager.LoadFile(fileName, LEVELS_DATA_DIRECTORY), out var chapter))
        {
            // Remove invalid level numbers, otherwise the player could be sent to a level that doesn't exist.
            foreach (var subchapter in chapter.subchapters)
                subchapter.levels.RemoveAll(static level => level.levelIndex is < 1 or > LevelNumbering.MAX_LEVEL);
            chapter.subchapters.RemoveAll(static subchapter => subchapter.levels.Count == 0);
            if (chapter.subchapters.Count > 0)
                return chapter;
        }
        Log.Breadcrumb($"[PlayerProgressSO][LoadPlayerProgress] Error loading file {fileName}");
        return null;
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
