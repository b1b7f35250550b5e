using System.Globalization;
using System.Text;
using Morvane.Base;

namespace Morvane.World;

/// <summary>Cleans texts that players write, before others see them.</summary>
public static class Texts
{
    /// <summary>
    /// Returns the text on a single line, without control characters and with few accents per letter. A text that is too long is cut between whole
    /// characters. Empty if nothing is visible.
    /// </summary>
    /// <param name="longest">Maximum length in UTF-16 code units. A letter with many accents counts as many.</param>
    public static string Cleaned(string text, int longest)
    {
        text = Accents.Thin(string.Concat(text.ReplaceLineEndings(" ").EnumerateRunes()
            .Where(static sign => !Rune.IsControl(sign) && !TurnsText(sign.Value) && !IsBlank(sign.Value)))).Trim();
        return text.EnumerateRunes().Any(Shows) ? Accents.Cut(text, longest) : "";
    }

    /// <summary>Normalises a name for searching, so that case, accents and special letters don't matter.</summary>
    public static string Folded(string text)
    {
        var folded = new StringBuilder();
        // U+FFFE is no character, and Normalize throws if a text contains it.
        foreach (var sign in text.Replace("\uFFFE", "", StringComparison.Ordinal).Normalize(NormalizationForm.FormKD))
            if (sign is < '\u0300' or > '\u036F')
                _ = char.ToUpperInvariant(sign) switch
                {
                    'ı' => folded.Append('I'),
                    'ß' or 'ẞ' => folded.Append("SS"),
                    'Æ' => folded.Append("AE"),
                    'Œ' => folded.Append("OE"),
                    'Ø' => folded.Append('O'),
                    'Đ' or 'Ð' => folded.Append('D'),
                    'Ł' => folded.Append('L'),
                    var other => folded.Append(other),
                };
        return folded.ToString();
    }

    /// <summary>Whether the character changes the direction of writing. That would also affect the text that follows the player's.</summary>
    private static bool TurnsText(int sign) => sign is >= 0x202A and <= 0x202E or >= 0x2066 and <= 0x2069;

    /// <summary>Whether the character is invisible. Zero-width joiners don't count, as some emojis and scripts need them.</summary>
    private static bool IsBlank(int sign) => sign is 0xAD or 0x34F or 0x115F or 0x1160 or 0x17B4 or 0x17B5 or 0x180E or 0x200B or 0x200E or 0x200F
        or 0x2028 or 0x2029 or (>= 0x2060 and <= 0x2065) or 0x2800 or 0x3164 or 0xFEFF or 0xFFA0 or 0xFFFD;

    private static bool Shows(Rune sign) => Rune.GetUnicodeCategory(sign) is not (UnicodeCategory.Format or UnicodeCategory.NonSpacingMark
        or UnicodeCategory.EnclosingMark or UnicodeCategory.SpaceSeparator or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator
        or UnicodeCategory.PrivateUse or UnicodeCategory.OtherNotAssigned);
}
