using System.Globalization;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.World;

/// <summary>Texts of the server in the reader's language. They are stored in the same files as those of the game.</summary>
/// <param name="folder">Folder with English.json and the files of the other languages.</param>
internal sealed class LocalizedTexts(string folder)
{
    private static readonly Dictionary<string, E_GameLanguage> _languagesByCode = Enum.GetValues<E_GameLanguage>()
        .ToDictionary(static language => language.GetDescription());

    private readonly Dictionary<E_GameLanguage, Dictionary<string, string>> _textsByLanguage = [];

    /// <param name="code">Language code such as "de". For unknown codes, English is returned.</param>
    public static E_GameLanguage ParseLanguage(string code) => _languagesByCode.GetValueOrDefault(code, E_GameLanguage.English);

    public string? FindFile(string code) => _languagesByCode.TryGetValue(code, out var language) ? Path.Combine(folder, $"{language}.json") : null;

    /// <summary>Formats a date in the given language, as in "Thursday, May 27, 2027".</summary>
    public static string Date(string code, DateTime day) =>
        day.ToString("D", CultureInfo.GetCultureInfo(_languagesByCode.ContainsKey(code) ? GameLanguages.GetCultureName(code) : "en"));

    public bool ContainsKey(string key) => GetText("en", key) != key;

    /// <summary>Finds a text by its key. Returns the key if there is no such text.</summary>
    public string GetText(string language, string key)
    {
        var name = ParseLanguage(language);
        if (!_textsByLanguage.TryGetValue(name, out var table))
            _textsByLanguage[name] = table = ReadTexts(Path.Combine(folder, $"{name}.json"));
        return table.GetValueOrDefault(key, key);
    }

    private static Dictionary<string, string> ReadTexts(string path) =>
        File.Exists(path) ? Json.Read<Dictionary<string, string>>(File.ReadAllText(path)) : [];
}
