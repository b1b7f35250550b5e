using System.Reflection;
using System.Runtime.CompilerServices;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.Tests;

/// <summary>
/// Saved files contain the names of record members and of some properties, and the values of enums. Renaming such a member, or inserting an enum value
/// between others, loses that data for all existing players. SavedNames.txt lists the names and values, one type or file per line. Add new ones there, and
/// remove a name only if its data is no longer needed.
/// </summary>
public class SavedNamesTests : StoreTest
{
    /// <summary>Types that are saved without a <see cref="StoredRecord{T}"/>. The names of A/B tests are keys of preferences.</summary>
    private static readonly Type[] _otherSavedTypes =
    [
        typeof(ChapterStatus), typeof(LevelStructure), typeof(PlayerCredentials), typeof(PlayerLocalInfo), typeof(QueueRequestsContainer), typeof(PaidOrder),
        typeof(StoreOrder), typeof(World.Player), typeof(World.Clubs.Club), typeof(E_ABTest),
    ];

    /// <summary>Saved names by type or file.</summary>
    private readonly Dictionary<string, string[]> _savedNames = [];

    [Fact]
    public void Saved_members_keep_their_names_and_enums_their_values()
    {
        foreach (var field in typeof(DataManager).Assembly.GetTypes().SelectMany(static type => type.GetFields(BindingFlags.Instance | BindingFlags.NonPublic)))
            if (field.FieldType.Name == typeof(StoredRecord<>).Name)
                Collect(field.FieldType);
        Array.ForEach(_otherSavedTypes, Collect);
        SavePropertiesByName();
        _savedNames["preferences.json"] = [.. Pilot.App.Preferences.Keys];
        foreach (var file in (string[])["apple_data.qdrz", "google_data.qdrz"])
            _savedNames[file] = GetMemberNames(SaveLoadManager.LoadFile(file, "Data"));
        Assert.Empty(File.ReadLines(Path.Combine(Path.GetDirectoryName(GetSourcePath())!, "SavedNames.txt")).Select(static line => line.Split(' '))
            .SelectMany(line => line[1..].Except(_savedNames.GetValueOrDefault(line[0], [])).Select(lost => $"{line[0]} {lost}")));
    }

    /// <summary>Saves all properties whose own name is the key of their value.</summary>
    private static void SavePropertiesByName()
    {
        var game = GameManager.Instance;
        game.FirstSessionDateTime = game.LastHolidayGiftClaimDate = game.HolidaySeasonEnds = game.NextHolidaySeasonStarts = Noon;
        game.HolidaySeason = game.NextHolidaySeason = E_HolidaySeason.easter;
        // Saves the random seed for the selection of hard levels.
        HardLevels.IsThisLevelHard(1);
        BoltsForAdButtonController.LastDateWhenBoltsWhereClaimed = Noon;
        BoltsForAdButtonController.LastLevelWhenBoltsWereClaimed = 1;
        CoinsForAdButtonController.LastLevelWhereCoinsWereClaimed = 1;
        CoinsForAdButtonController.LevelsWithoutClaimingCoins = CoinsForAdButtonController.LevelsWithClaimCoinsHidden = 1;
        Accounts.Apple.ConnectAccount("1", "", "", "");
        Accounts.Google.ConnectAccount("1", "", "", "");
    }

    private void Collect(Type type)
    {
        Array.ForEach(type.GetGenericArguments(), Collect);
        // The game and its server have types of the same name, so the key also has the namespace.
        var key = $"{type}".Replace("Morvane.", "");
        if (type.IsGenericType || !type.FullName!.StartsWith("Morvane.", StringComparison.Ordinal) || _savedNames.ContainsKey(key))
            return;
        if (type.IsEnum)
        {
            _savedNames[key] = [.. Enum.GetValues(type).Cast<Enum>().Select(static value => $"{value}={value:D}")];
            return;
        }
        var text = typeof(Json).GetMethod(nameof(Json.Write))!.MakeGenericMethod(type).Invoke(null, [RuntimeHelpers.GetUninitializedObject(type), false]);
        var names = _savedNames[key] = GetMemberNames($"{text}");
        foreach (var name in names)
            Collect(type.GetField(name)?.FieldType ?? type.GetProperty(name)!.PropertyType);
    }

    private static string[] GetMemberNames(string json) => [.. Parse(json).Members.Select(static member => member.Name)];

    private static string GetSourcePath([CallerFilePath] string file = "") => file;
}
