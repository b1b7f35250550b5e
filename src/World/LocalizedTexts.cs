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

    /// <param name="languageCode">Language code such as "de". For unknown codes, English is returned.</param>
    public static E_GameLanguage ParseLanguage(string languageCode) => _languagesByCode.GetValueOrDefault(languageCode, E_GameLanguage.English);

    public string? FindTextFile(string languageCode) =>
        _languagesByCode.TryGetValue(languageCode, out var language) ? Path.Combine(folder, $"{language}.json") : null;

    /// <summary>Formats a date in the given language, as in "Thursday, May 27, 2027".</summary>
    public static string FormatDate(string languageCode, DateTime day)
    {
        var cultureName = _languagesByCode.ContainsKey(languageCode) ? GameLanguages.GetCultureName(languageCode) : "en";
        return day.ToString("D", CultureInfo.GetCultureInfo(cultureName));
    }

    public bool ContainsKey(string key) => GetText("en", key) != key;

    /// <summary>Finds a text by its key. Returns the key if there is no such text.</summary>
    public string GetText(string languageCode, string key)
    {
        var language = ParseLanguage(languageCode);
        if (!_textsByLanguage.TryGetValue(language, out var texts))
        {
            texts = ReadTexts(Path.Combine(folder, $"{language}.json"));
            _textsByLanguage.Add(language, texts);
        }
        return texts.GetValueOrDefault(key, key);
    }

    private static Dictionary<string, string> ReadTexts(string path) =>
        File.Exists(path) ? Json.Read<Dictionary<string, string>>(File.ReadAllText(path)) : [];
}
