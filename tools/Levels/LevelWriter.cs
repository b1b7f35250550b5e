using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Levels;

/// <summary>Writes levels and tables to the paths at which the game looks for them.</summary>
internal static class LevelWriter
{
    /// <summary>Writes the files that are part of the game: the first two chapters, the daily challenges, and all tables.</summary>
    public static void WriteBuiltInLevelFiles(string folder)
    {
        foreach (var chapter in (int[])[1, 2])
            WriteChapter(folder, chapter);
        Parallel.For(1, LevelGenerator.DailyLevelCount + 1, number =>
            WriteIfChanged(folder, LevelGenerator.GetDailyLevelAssetAddress(number), LevelGenerator.ToJson(LevelGenerator.GenerateDailyLevel(number))));
        WriteIfChanged(folder, "MinMaxTileTypes.json", Json.Write(LevelTables.MinMaxTileTypes()));
        WriteIfChanged(folder, "LevelsWith100PlusTiles.json", Json.Write(LevelTables.LevelsWith100PlusTiles()));
        WriteIfChanged(folder, "SubChapterRewards.json", Json.Write(LevelTables.CreateSubchapterRewards().ToList()));
        WriteIfChanged(folder, "master-levels.json", Json.Write(LevelTables.MasterLevels()).Replace(",\"reward\":null", ""));
    }

    /// <summary>Writes each chapter to a folder of its own, as the game installs chapters one by one.</summary>
    public static void WriteContentPacks(string folder)
    {
        for (var chapter = 1; chapter <= LevelNumbering.LastChapterWithOwnBoards; chapter++)
            WriteChapter(Path.Combine(folder, $"Chapter_{chapter}"), chapter);
    }

    private static void WriteChapter(string folder, int chapter)
    {
        foreach (var (relativePath, text) in LevelGenerator.GenerateChapter(chapter))
            WriteIfChanged(folder, relativePath, text);
    }

    /// <summary>Writes a file if its content has changed. Unchanged files keep their date, so that the build doesn't copy them again.</summary>
    private static void WriteIfChanged(string folder, string relativePath, string text)
    {
        var file = Path.Combine(folder, relativePath);
        if (File.Exists(file) && File.ReadAllText(file) == text)
            return;
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }
}
