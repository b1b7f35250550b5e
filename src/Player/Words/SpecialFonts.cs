using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Typefaces for the languages whose signs the game's own lacks. They are those of the player's machine.</summary>
public static class SpecialFonts
{
    /// <summary>None if the game's own typeface can write the language.</summary>
    private static string? ScriptOf(E_GameLanguage language) => language switch
    {
        E_GameLanguage.Chinese => "Hans",
        E_GameLanguage.Japanese => "Jpan",
        E_GameLanguage.Korean => "Kore",
        E_GameLanguage.Hindi => "Deva",
        _ => null,
    };

    /// <summary>Whether this machine can show texts of that language.</summary>
    public static bool CanShow(E_GameLanguage language) =>
        ScriptOf(language) is not { } script || MorvaneGame.App.Fonts.FindForScript(script) is not null;

    /// <summary>Lets all texts use the typeface of the language, and that of no other; false if there is none.</summary>
    public static bool Use(E_GameLanguage language)
    {
        var fonts = MorvaneGame.App.Fonts;
        var font = ScriptOf(language) is { } script ? fonts.FindForScript(script) : null;
        fonts.Fallbacks.Clear();
        if (font is not null)
            fonts.Fallbacks.Add(font);
        return font is not null || ScriptOf(language) is null;
    }
}
