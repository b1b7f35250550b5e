using System.Globalization;
using System.Text;
using Morvane.Base;

namespace Morvane.World;

/// <summary>What players write reaches other players' screens.</summary>
public static class Texts
{
    /// <summary>
    /// On one line, without signs that control instead of showing something, without piles of accents, and cut between two whole characters. Empty if
    /// nothing of it can be seen.
    /// </summary>
    /// <param name="longest">In units of UTF-16, so that no pile of accents passes as one letter.</param>
    public static string Cleaned(string text, int longest)
    {
        text = Accents.Thin(string.Concat(text.ReplaceLineEndings(" ").EnumerateRunes()
            .Where(static sign => !Rune.IsControl(sign) && !TurnsText(sign.Value) && !IsBlank(sign.Value)))).Trim();
        return text.EnumerateRunes().Any(Shows) ? Accents.Cut(text, longest) : "";
    }

    /// <summary>What two names have in common when somebody types one as he finds it easiest: without capitals, accents and special letters.</summary>
    public static string Folded(string text)
    {
        var folded = new StringBuilder();
        // That sign is no letter, and nothing that holds it can be taken apart.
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

    /// <summary>These make all that follows them run the other way, also beyond the text that they stand in.</summary>
    private static bool TurnsText(int sign) => sign is >= 0x202A and <= 0x202E or >= 0x2066 and <= 0x2069;

    /// <summary>Signs that take a place, or none, and show nothing. Those that join others to one picture or letter are needed.</summary>
    private static bool IsBlank(int sign) => sign is 0xAD or 0x34F or 0x115F or 0x1160 or 0x17B4 or 0x17B5 or 0x180E or 0x200B or 0x200E or 0x200F
        or 0x2028 or 0x2029 or (>= 0x2060 and <= 0x2065) or 0x2800 or 0x3164 or 0xFEFF or 0xFFA0 or 0xFFFD;

    private static bool Shows(Rune sign) => Rune.GetUnicodeCategory(sign) is not (UnicodeCategory.Format or UnicodeCategory.NonSpacingMark
        or UnicodeCategory.EnclosingMark or UnicodeCategory.SpaceSeparator or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator
        or UnicodeCategory.PrivateUse or UnicodeCategory.OtherNotAssigned);
}
