using System.Globalization;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Files with the boards of daily challenges that the player has started, but not won yet.</summary>
internal static class SavedDailyChallenges
{
    private const string Folder = DailyChallengeSO.DAILY_CHALLENGE_DIRECTORY;

    /// <summary>Reads all boards, except for damaged or empty ones.</summary>
    public static IEnumerable<(DateTime Date, LevelStructure Level)> LoadAll()
    {
        foreach (var file in MorvaneGame.App.Files.List(Folder))
        {
            if (ParseDate(file) is not { } date)
                continue;
            var savedLevel = SaveLoadManager.LoadFile(file, Folder);
            if (Json.TryRead<LevelStructure>(savedLevel, out var level) && level.tilesAmount > 0)
                yield return (date, level);
        }
    }

    /// <summary>Returns the day from the name of a file, see <see cref="GetFileName"/>. Null if the name is invalid.</summary>
    private static DateTime? ParseDate(string fileName)
    {
        if (fileName.Split('_') is not [_, var year, var month, var day, _, _])
            return null;
        return DateTime.TryParseExact($"{year}-{month}-{day}", "yyyy-M-d", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date) ? date : null;
    }

    private static string GetFileName(DailyChallengeDayInfo day) =>
        $"DailyChallenge_{day.Year}_{(int)day.Month}_{day.Day}_{day.Level}_Status.json";

    public static bool Exists(DailyChallengeDayInfo day) => SaveLoadManager.FileExists(GetFileName(day), Folder);

    /// <summary>Returns an empty level if none is saved, or if its file is damaged.</summary>
    public static LevelStructure Load(DailyChallengeDayInfo day) =>
        Json.TryRead<LevelStructure>(SaveLoadManager.LoadFile(GetFileName(day), Folder), out var level) ? level : new();

    public static void Save(DailyChallengeDayInfo day, LevelStructure level) => SaveLoadManager.SaveFile(Json.Write(level), GetFileName(day), Folder);
    public static void Delete(DailyChallengeDayInfo day) => SaveLoadManager.DeleteFile(GetFileName(day), Folder);
    public static void DeleteAll() => SaveLoadManager.DeleteDirectory(Folder);
}
