using System.Globalization;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The texts of the game in the player's language, by key.</summary>
public sealed class LocalizationManager : Behaviour
{
    /// <summary>Of the tables: those that came with the game, and, among the player's files, those that are newer.</summary>
    public const string Folder = "Languages";

    private static readonly string[] Months = ["january", "february", "march", "april", "may", "june", "july", "august",
        "september", "october", "november", "december"];

    private static TextTable? _currentLanguageData;

    public static LocalizationManager Instance { get; private set; } = null!;

    /// <summary>Takes effect with the next load of the texts.</summary>
    public static E_GameLanguage currentLanguageType;

    /// <summary>The texts on the screen are to be drawn anew.</summary>
    public static event Action? OnLocalizedStringUpdate;

    public static bool IsCurrentLanguageCJK =>
        currentLanguageType is E_GameLanguage.Chinese or E_GameLanguage.Japanese or E_GameLanguage.Korean;

    /// <summary>Whether its typeface is a content pack.</summary>
    public static bool IsCurrentLanguageServerDLC => IsCurrentLanguageCJK || currentLanguageType == E_GameLanguage.Hindi;

    protected override void OnCreated()
    {
        Instance = this;
        (_currentLanguageData, currentLanguageType, OnLocalizedStringUpdate) = (null, E_GameLanguage.English, null);
    }

    // Texts

    /// <summary>The key in braces if the language has no text for it.</summary>
    public static string GetKeyValue(string key) => _currentLanguageData?.Find(key) ?? $"{{{key}}}";

    /// <param name="month">From 1 to 12.</param>
    /// <param name="uppercase">All of it, not only the first letter.</param>
    public static string GetMonthTranslation(int month, bool uppercase) =>
        GetKeyValue(Month(month) + (uppercase ? "_upper" : "_capital"));

    public static string GetShortMonthTranslation(int month) => GetKeyValue($"{Month(month)}_short_capital");

    private static string Month(int number) => Months[Math.Clamp(number, 1, 12) - 1];

    public static void ForceUpdateCurrentTexts() => OnLocalizedStringUpdate?.Invoke();

    // Loading

    /// <summary>Chooses the language and loads its texts: they are there when the first step has run.</summary>
    public static IEnumerator<Wait> LoadLanguageData()
    {
        currentLanguageType = FindLanguage(Instance.App.Device.Language) ?? E_GameLanguage.English;
        return C_LoadLanguageJsonData();
    }

    /// <summary>For a language that can't be shown on this machine. The player's choice stays.</summary>
    public static void ForceEnglishLoad()
    {
        currentLanguageType = E_GameLanguage.English;
        Instance.Run(C_LoadLanguageJsonData());
    }

    public static IEnumerator<Wait> C_LoadLanguageJsonData()
    {
        var app = Instance.App;
        var name = $"{Folder}/{currentLanguageType}.json";
        _currentLanguageData = TextTable.Parse(app.Files.ReadText(name))
            ?? TextTable.Parse(app.Content.Find(name) is { } file ? File.ReadAllText(file) : null);
        app.Fonts.Language = currentLanguageType == E_GameLanguage.Chinese ? "zh-Hans" : currentLanguageType.GetDescription();
        yield return Wait.Frame;
        ForceUpdateCurrentTexts();
    }

    /// <summary>By its ISO code: languages that a reader of one of ours can read count as that one.</summary>
    internal static E_GameLanguage? FindLanguage(CultureInfo culture)
    {
        var code = culture.TwoLetterISOLanguageName switch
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
