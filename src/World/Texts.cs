using System.Globalization;

namespace Morvane.World;

/// <summary>What players write reaches other players' screens.</summary>
internal static class Texts
{
    /// <summary>Without signs that control instead of showing something, and cut between two whole characters.</summary>
    /// <param name="longest">In units of UTF-16, so that no pile of accents passes as one letter.</param>
    public static string Cleaned(string text, int longest)
    {
        text = string.Concat(text.Where(static sign => !char.IsControl(sign) && !TurnsText(sign))).Trim();
        var end = 0;
        while (end < text.Length && StringInfo.GetNextTextElementLength(text, end) is var next && end + next <= longest)
            end += next;
        return text[..end];
    }

    /// <summary>These make all that follows them run the other way, also beyond the text that they stand in.</summary>
    private static bool TurnsText(char sign) => sign is >= '\u202A' and <= '\u202E' or >= '\u2066' and <= '\u2069';
}
