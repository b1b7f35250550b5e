using System.ComponentModel;
using System.Globalization;

namespace Morvane.Rules;

/// <summary>Languages of the game, in alphabetical order. The description attribute contains the language code.</summary>
public enum E_GameLanguage
{
    [Description("bg")] Bulgarian,
    [Description("zh")] Chinese,
    [Description("cs")] Czech,
    [Description("da")] Danish,
    [Description("nl")] Dutch,
    [Description("en")] English,
    [Description("fi")] Finnish,
    [Description("fr")] French,
    [Description("de")] German,
    [Description("el")] Greek,
    [Description("hi")] Hindi,
    [Description("hu")] Hungarian,
    [Description("id")] Indonesian,
    [Description("it")] Italian,
    [Description("ja")] Japanese,
    [Description("ko")] Korean,
    [Description("lv")] Latvian,
    [Description("lt")] Lithuanian,
    [Description("ms")] Malay,
    [Description("no")] Norwegian,
    [Description("pl")] Polish,
    [Description("pt")] Portuguese,
    [Description("ro")] Romanian,
    [Description("ru")] Russian,
    [Description("sr")] SerboCroatian,
    [Description("sk")] Slovak,
    [Description("es")] Spanish,
    [Description("sv")] Swedish,
    [Description("tr")] Turkish,
    [Description("uk")] Ukrainian,
}

public static class GameLanguages
{
    /// <summary>
    /// Returns the name of the culture that formats dates and country names. For two languages, the name must include the script: the game writes
    /// Serbo-Croatian in Latin letters, and Chinese in simplified characters. With "zh" alone, operating systems return many country names in
    /// traditional characters.
    /// </summary>
    public static string GetCultureName(string code) => code switch { "sr" => "sr-Latn", "zh" => "zh-Hans", _ => code };

    /// <summary>
    /// Returns the game's language for a culture; null if there is none. Some languages that the game lacks are replaced by a similar one that their
    /// speakers can read, e.g. Croatian by Serbo-Croatian.
    /// </summary>
    public static E_GameLanguage? Find(CultureInfo culture)
    {
        var code = culture.Name.Split('-')[0] switch
        {
            "nb" or "nn" => "no",
            "bs" or "hr" or "sh" => "sr",
            var own => own,
        };
        foreach (var language in Enum.GetValues<E_GameLanguage>())
            if (language.GetDescription() == code)
                return language;
        return null;
    }
}
