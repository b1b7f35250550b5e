using System.Globalization;
using System.Text;

namespace Morvane.Base;

/// <summary>A letter can carry any number of accents: they pile up, over the lines above and below it.</summary>
public static class Accents
{
    /// <summary>No language needs more. The first is for accents that any letter can carry, the other for scripts that write vowels and tones so.</summary>
    private const int Most = 2, MostOfScripts = 4;

    /// <returns>The text, without what would lie over others.</returns>
    public static string Thin(string text)
    {
        StringBuilder? thin = null;
        var (marks, at) = (0, 0);
        foreach (var sign in text.EnumerateRunes())
        {
            marks = Rune.GetUnicodeCategory(sign) switch
            {
                UnicodeCategory.NonSpacingMark or UnicodeCategory.EnclosingMark => marks + 1,
                // Signs that join others don't end a letter.
                UnicodeCategory.Format => marks,
                _ => 0,
            };
            if (marks > (FitsAll(sign.Value) ? Most : MostOfScripts))
                thin ??= new StringBuilder(text, 0, at, text.Length);
            else
                thin?.Append(sign);
            at += sign.Utf16SequenceLength;
        }
        return thin?.ToString() ?? text;
    }

    /// <returns>The first letters, each with all that belongs to it.</returns>
    /// <param name="longest">In units of UTF-16, so that no pile of accents passes as one letter.</param>
    public static string Cut(string text, int longest)
    {
        var end = 0;
        while (end < text.Length && StringInfo.GetNextTextElementLength(text, end) is var next && end + next <= longest)
            end += next;
        return text[..end];
    }

    private static bool FitsAll(int sign) => sign is >= 0x300 and <= 0x36F or >= 0x1AB0 and <= 0x1AFF or >= 0x1DC0 and <= 0x1DFF
        or >= 0x20D0 and <= 0x20FF or >= 0xFE20 and <= 0xFE2F;
}
