using System.Globalization;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.World;

/// <summary>What the world itself says, in the language of whoever reads it: out of the same tables as the game.</summary>
/// <param name="folder">Holds English.json and the others.</param>
internal sealed class Words(string folder)
{
    private static readonly Dictionary<string, E_GameLanguage> _byCode = Enum.GetValues<E_GameLanguage>().ToDictionary(static language => language.GetDescription());

    private readonly Dictionary<E_GameLanguage, Dictionary<string, string>> _tables = [];

    /// <param name="code">Such as "de". Whatever is none reads as English.</param>
    public static E_GameLanguage Language(string code) => _byCode.GetValueOrDefault(code, E_GameLanguage.English);

    public string? FileOf(string code) => _byCode.TryGetValue(code, out var language) ? Path.Combine(folder, $"{language}.json") : null;

    /// <summary>A day as that language writes it: "Thursday, May 27, 2027".</summary>
    public static string Date(string code, DateTime day) =>
        day.ToString("D", CultureInfo.GetCultureInfo(_byCode.ContainsKey(code) ? GameLanguages.CultureOf(code) : "en"));

    public bool Has(string key) => Say("en", key) != key;

    /// <summary>The key itself, where there is no text.</summary>
    public string Say(string language, string key)
    {
        var name = Language(language);
        if (!_tables.TryGetValue(name, out var table))
            _tables[name] = table = Read(Path.Combine(folder, $"{name}.json"));
        return table.GetValueOrDefault(key, key);
    }

    private static Dictionary<string, string> Read(string path) =>
        File.Exists(path) ? Json.Read<Dictionary<string, string>>(File.ReadAllText(path)) : [];
}
