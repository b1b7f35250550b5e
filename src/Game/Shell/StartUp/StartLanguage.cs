using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The language in which the game starts: English if this computer has no font for the player's language.</summary>
internal sealed class StartLanguage
{
    /// <summary>The player's language if this computer has no font for it, otherwise null.</summary>
    public E_GameLanguage? LanguageWithoutFont { get; private set; }

    /// <summary>The player's language, even if the game is in English because of a missing font.</summary>
    public E_GameLanguage PlayerLanguage => LanguageWithoutFont ?? LocalizationManager.currentLanguageType;

    /// <summary>If this computer has no font for the player's language, switches to English until the next start.</summary>
    public void SwitchToEnglishIfFontMissing()
    {
        var language = LocalizationManager.currentLanguageType;
        LanguageWithoutFont = SpecialFonts.SetFallbackFont(language) ? null : language;
        if (LanguageWithoutFont is not null)
            LocalizationManager.ForceEnglishLoad();
    }
}
