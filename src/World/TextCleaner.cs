using System.Globalization;
using System.Text;
using Morvane.Base;

namespace Morvane.World;

/// <summary>Cleans texts that players write, before others see them.</summary>
public static class TextCleaner
{
    /// <summary>
    /// Converts the text to a single line, and removes control characters and surplus accents. A text that is too long is cut between whole
    /// characters. Returns an empty text if nothing is visible.
    /// </summary>
    /// <param name="maxLength">Maximum length in UTF-16 code units. Each accent can be a code unit of its own.</param>
    public static string Clean(string text, int maxLength)
    {
        var singleLine = text.ReplaceLineEndings(" ");
        var allowedCharacters = singleLine.EnumerateRunes().Where(static character =>
            !Rune.IsControl(character) && !IsBidiControl(character.Value) && !IsBlank(character.Value));
        var cleaned = Accents.LimitPerLetter(string.Concat(allowedCharacters)).Trim();
        return cleaned.EnumerateRunes().Any(IsVisible) ? Accents.TruncateText(cleaned, maxLength) : "";
    }

    /// <summary>Normalises a name for searching, so that case, accents and special letters don't matter.</summary>
    public static string NormalizeForSearch(string text)
    {
        // Remove U+FFFE, which isn't a character. Otherwise, Normalize would throw an exception.
        var validText = text.Replace("\uFFFE", "", StringComparison.Ordinal);
        // In this form, accents are separate characters.
        var decomposed = validText.Normalize(NormalizationForm.FormKD);
        var normalized = new StringBuilder();
        foreach (var character in decomposed)
        {
            var isAccent = character is >= '\u0300' and <= '\u036F';
            if (!isAccent)
                AppendWithoutSpecialLetters(normalized, char.ToUpperInvariant(character));
        }
        return normalized.ToString();
    }

    private static void AppendWithoutSpecialLetters(StringBuilder text, char character)
    {
        switch (character)
        {
            case 'ı': text.Append('I'); break;
            case 'ß' or 'ẞ': text.Append("SS"); break;
            case 'Æ': text.Append("AE"); break;
            case 'Œ': text.Append("OE"); break;
            case 'Ø': text.Append('O'); break;
            case 'Đ' or 'Ð': text.Append('D'); break;
            case 'Ł': text.Append('L'); break;
            default: text.Append(character); break;
        }
    }

    /// <summary>
    /// Whether the character changes the writing direction. Such a character would also affect texts that are shown after the player's own.
    /// </summary>
    private static bool IsBidiControl(int character) => character is >= 0x202A and <= 0x202E or >= 0x2066 and <= 0x2069;

    /// <summary>Whether the character is invisible. False for zero-width joiners, as some emojis and scripts need them.</summary>
    private static bool IsBlank(int character) => character is 0xAD or 0x34F or 0x115F or 0x1160 or 0x17B4 or 0x17B5 or 0x180E or 0x200B or 0x200E or 0x200F
        or 0x2028 or 0x2029 or (>= 0x2060 and <= 0x2065) or 0x2800 or 0x3164 or 0xFEFF or 0xFFA0 or 0xFFFD;

    private static bool IsVisible(Rune character) => Rune.GetUnicodeCategory(character) is not (UnicodeCategory.Format or UnicodeCategory.NonSpacingMark
        or UnicodeCategory.EnclosingMark or UnicodeCategory.SpaceSeparator or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator
        or UnicodeCategory.PrivateUse or UnicodeCategory.OtherNotAssigned);
}
