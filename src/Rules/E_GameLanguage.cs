using System.ComponentModel;
using System.Globalization;

namespace Morvane.Rules;

/// <summary>The languages of the game, by alphabet; the description is the language's code.</summary>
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
    /// The code by which systems know how a language writes dates and names: the game's Serbo-Croatian has Latin letters, its Chinese simplified
    /// ones. By "zh" alone, systems name many countries in traditional ones.
    /// </summary>
    public static string CultureOf(string code) => code switch { "sr" => "sr-Latn", "zh" => "zh-Hans", _ => code };

    /// <summary>By its ISO code: languages that a reader of one of ours can read count as that one.</summary>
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
