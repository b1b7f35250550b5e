using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Uses typefaces installed on the player's machine for languages whose characters the game's own typeface lacks.</summary>
public static class SpecialFonts
{
    /// <summary>Whether this machine can display texts in the language.</summary>
    public static bool CanDisplay(E_GameLanguage language) =>
        GetRequiredScript(language) is not { } script || MorvaneGame.App.Fonts.FindForScript(script) is not null;

    /// <summary>Sets the fallback typeface for a language, and removes any other. Returns false if this machine lacks the needed typeface.</summary>
    public static bool SetFallbackFont(E_GameLanguage language)
    {
        var fonts = MorvaneGame.App.Fonts;
        fonts.Fallbacks.Clear();
        var script = GetRequiredScript(language);
        if (script is null)
            return true;
        var font = fonts.FindForScript(script);
        if (font is null)
            return false;
        fonts.Fallbacks.Add(font);
        return true;
    }

    /// <summary>
    /// ISO code of the writing system for which a language needs another typeface. Null if the game's own typeface supports the language.
    /// </summary>
    private static string? GetRequiredScript(E_GameLanguage language) => language switch
    {
        E_GameLanguage.Chinese => "Hans",
        E_GameLanguage.Japanese => "Jpan",
        E_GameLanguage.Korean => "Kore",
        E_GameLanguage.Hindi => "Deva",
        _ => null,
    };
}
