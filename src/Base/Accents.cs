using System.Globalization;
using System.Text;

namespace Morvane.Base;

/// <summary>
/// Limits the number of accents on a letter. Unicode allows any number, and a stack of accents would cover the lines above and below.
/// </summary>
public static class Accents
{
    /// <summary>Maximum number of accents on a letter. No language needs more.</summary>
    private const int MaxAccents = 2;

    /// <summary>Maximum number of marks on a letter in scripts such as Thai, which write vowels and tones as marks. No language needs more.</summary>
    private const int MaxVowelAndToneMarks = 4;

    /// <returns>The text with at most two accents on each letter, or four marks in scripts that need more.</returns>
    public static string LimitPerLetter(string text)
    {
        StringBuilder? result = null;
        var accentCount = 0;
        var position = 0;
        foreach (var rune in text.EnumerateRunes())
        {
            accentCount = Rune.GetUnicodeCategory(rune) switch
            {
                UnicodeCategory.NonSpacingMark or UnicodeCategory.EnclosingMark => accentCount + 1,
                // An invisible character, e.g. a joiner, doesn't start a new letter.
                UnicodeCategory.Format => accentCount,
                _ => 0,
            };
            var maxCount = IsScriptIndependentAccent(rune.Value) ? MaxAccents : MaxVowelAndToneMarks;
            if (accentCount > maxCount)
                result ??= new StringBuilder(text, 0, position, text.Length);
            else
                result?.Append(rune);
            position += rune.Utf16SequenceLength;
        }
        return result?.ToString() ?? text;
    }

    /// <returns>The beginning of the text, with as many letters as fit. No letter is separated from its accents.</returns>
    /// <param name="maxLength">Maximum length in UTF-16 code units.</param>
    public static string TruncateText(string text, int maxLength)
    {
        var end = 0;
        while (end < text.Length)
        {
            var next = end + StringInfo.GetNextTextElementLength(text, end);
            if (next > maxLength)
                break;
            end = next;
        }
        return text[..end];
    }

    private static bool IsScriptIndependentAccent(int codePoint) => codePoint is >= 0x300 and <= 0x36F or >= 0x1AB0 and <= 0x1AFF or >= 0x1DC0 and <= 0x1DFF
        or >= 0x20D0 and <= 0x20FF or >= 0xFE20 and <= 0xFE2F;
}
