using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Levels;

/// <summary>Writes levels and tables to the paths at which the game looks for them.</summary>
internal static class LevelWriter
{
    /// <summary>Writes the files that are part of the game: the first two chapters, the daily challenges, and all tables.</summary>
    public static void WriteGameFiles(string folder)
    {
        foreach (var chapter in (int[])[1, 2])
            WriteChapter(folder, chapter);
        Parallel.For(1, LevelGenerator.DailyLevelCount + 1, number =>
            Write(folder, LevelGenerator.GetDailyAddress(number), LevelGenerator.ToJson(LevelGenerator.GenerateDaily(number))));
        Write(folder, "MinMaxTileTypes.json", Json.Write(LevelTables.MinMaxTileTypes()));
        Write(folder, "LevelsWith100PlusTiles.json", Json.Write(LevelTables.LevelsWith100PlusTiles()));
        Write(folder, "SubChapterRewards.json", Json.Write(LevelTables.CreateSubchapterRewards().ToList()));
        Write(folder, "master-levels.json", Json.Write(LevelTables.MasterLevels()).Replace(",\"reward\":null", ""));
    }

    /// <summary>Writes each chapter to a folder of its own, as the game installs chapters one by one.</summary>
    public static void WriteContentPacks(string folder)
    {
        for (var chapter = 1; chapter <= LevelNumbering.LastUniqueChapter; chapter++)
            WriteChapter(Path.Combine(folder, $"Chapter_{chapter}"), chapter);
    }

    private static void WriteChapter(string folder, int chapter)
    {
        foreach (var (address, text) in LevelGenerator.GenerateChapter(chapter))
            Write(folder, address, text);
    }

    /// <summary>Writes a file only if its content has changed. Otherwise, the build would copy it again.</summary>
    private static void Write(string folder, string address, string text)
    {
        var file = Path.Combine(folder, address);
        if (File.Exists(file) && File.ReadAllText(file) == text)
            return;
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }
}
