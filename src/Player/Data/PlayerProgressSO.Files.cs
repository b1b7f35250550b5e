using System.Globalization;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Each chapter has a file of its own, so that a win writes little, and damage takes little.
public sealed partial class PlayerProgressSO
{
    public const string LEVELS_DATA_DIRECTORY = "LevelsData";

    public IEnumerator<Wait> LoadPlayerProgress()
    {
        Reset();
        foreach (var file in ChapterFiles())
            if (ReadChapter(file) is { } chapter)
                chaptersStatus.Add(chapter);
        if (chaptersStatus is [.., var last])
        {
            var subchapter = last.subchapters.MaxBy(status => status.subchapterIndex)!;
            var level = subchapter.levels.MaxBy(status => status.levelIndex)!;
            (CurrentChapter, CurrentSubchapter) = (last.chapterIndex, subchapter.subchapterIndex);
            LastAvailableLevel = level.levelIndex + (level.completed ? 1 : 0);
        }
        CheckIfAdvancedChapterOrSubchapter(false);
        ReportWinLeftOver();
        yield break;
    }

    /// <summary>Chapter 10 comes after 9; whatever has no number is none of ours.</summary>
    private static IEnumerable<string> ChapterFiles() =>
        from file in MorvaneGame.App.Files.List(LEVELS_DATA_DIRECTORY)
        where Path.GetExtension(file) == ".json"
        let chapter = uint.TryParse(Path.GetFileNameWithoutExtension(file), NumberStyles.None, CultureInfo.InvariantCulture, out var number)
            ? number : 0
        where chapter > 0
        orderby chapter
        select file;

    private static ChapterStatus? ReadChapter(string file)
    {
        if (Json.TryRead<ChapterStatus>(SaveLoadManager.LoadFile(file, LEVELS_DATA_DIRECTORY), out var chapter))
        {
            // A damaged number must not send the player to where no level is.
            foreach (var subchapter in chapter.subchapters)
                subchapter.levels.RemoveAll(static level => level.levelIndex is < 1 or > LevelNumbering.MAX_LEVEL);
            chapter.subchapters.RemoveAll(static subchapter => subchapter.levels.Count == 0);
            if (chapter.subchapters.Count > 0)
                return chapter;
        }
        Log.Breadcrumb($"[PlayerProgressSO][LoadPlayerProgress] Error loading file {file}");
        return null;
    }

    private void SaveChapter(ChapterStatus chapter) =>
        SaveLoadManager.SaveFile(Json.Write(chapter), $"{chapter.chapterIndex}.json", LEVELS_DATA_DIRECTORY);

    /// <summary>All of it: a win saves its own chapter only.</summary>
    internal void SaveChapters() => chaptersStatus.ForEach(SaveChapter);

    public void ClearLevelsDataDirectory()
    {
        SaveLoadManager.DeleteDirectory(LEVELS_DATA_DIRECTORY);
        MorvaneGame.App.Preferences.Delete(UnreportedWin);
    }
}
