using System.Reflection;
using System.Runtime.CompilerServices;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.Tests;

/// <summary>
/// Saved files contain the names of record members and the values of enums. Renaming such a member, or inserting an enum value between others, loses that
/// data for all existing players. SavedNames.txt lists the names and values, one type per line. Add new ones there, and remove a name only if its data is no
/// longer needed.
/// </summary>
public class SavedNamesTests
{
    /// <summary>Types that are saved without a <see cref="StoredRecord{T}"/>.</summary>
    private static readonly Type[] _otherSavedTypes =
    [
        typeof(ChapterStatus), typeof(LevelStructure), typeof(PlayerCredentials), typeof(PlayerLocalInfo), typeof(QueueRequestsContainer), typeof(PaidOrder),
        typeof(StoreOrder), typeof(World.Player), typeof(World.Clubs.Club),
    ];

    private readonly Dictionary<string, string[]> _namesByType = [];

    [Fact]
    public void Saved_members_keep_their_names_and_enums_their_values()
    {
        foreach (var field in typeof(DataManager).Assembly.GetTypes().SelectMany(static type => type.GetFields(BindingFlags.Instance | BindingFlags.NonPublic)))
            if (field.FieldType.Name == typeof(StoredRecord<>).Name)
                Collect(field.FieldType);
        Array.ForEach(_otherSavedTypes, Collect);
        Assert.Empty(File.ReadLines(Path.Combine(Path.GetDirectoryName(GetSourcePath())!, "SavedNames.txt")).Select(static line => line.Split(' '))
            .SelectMany(line => line[1..].Except(_namesByType.GetValueOrDefault(line[0], [])).Select(lost => $"{line[0]} {lost}")));
    }

    private void Collect(Type type)
    {
        Array.ForEach(type.GetGenericArguments(), Collect);
        if (type.IsGenericType || !type.FullName!.StartsWith("Morvane.", StringComparison.Ordinal) || _namesByType.ContainsKey(type.Name))
            return;
        if (type.IsEnum)
        {
            _namesByType[type.Name] = [.. Enum.GetValues(type).Cast<Enum>().Select(static value => $"{value}={value:D}")];
            return;
        }
        var text = typeof(Json).GetMethod(nameof(Json.Write))!.MakeGenericMethod(type).Invoke(null, [RuntimeHelpers.GetUninitializedObject(type), false]);
        _ = JsonData.TryParse($"{text}", out var record);
        var names = _namesByType[type.Name] = [.. record.Members.Select(static member => member.Name)];
        foreach (var name in names)
            Collect(type.GetField(name)?.FieldType ?? type.GetProperty(name)!.PropertyType);
    }

    private static string GetSourcePath([CallerFilePath] string file = "") => file;
}
