namespace Morvane.Engine;

/// <summary>
/// Which parts of a text run from right to left. Every text as a whole runs from left to right, since all languages of the
/// interface do; names and messages of players may hold Hebrew or Arabic.
/// </summary>
internal static class Directions
{
    /// <summary>For each character 0 (to the right), 1 (to the left) or 2 (a number among the latter); none if all are 0.</summary>
    public static byte[]? Of(string text)
    {
        byte[]? levels = null;
        // Blanks and marks between two right-to-left letters, or between one and a number, belong to them.
        var last = -1;
        for (var i = 0; i < text.Length; i++)
            if (IsLeftward(text[i]) || last >= 0 && char.IsDigit(text[i]))
            {
                levels ??= new byte[text.Length];
                levels[i] = (byte)(char.IsDigit(text[i]) ? 2 : 1);
                // A time or a price stays one number.
                var joined = last >= 0 && last == i - 2 && levels[i] == 2 && levels[last] == 2 && ".,:/".Contains(text[i - 1]);
                for (var between = last + 1; last >= 0 && between < i; between++)
                    levels[between] = (byte)(joined ? 2 : 1);
                last = i;
            }
            else if (char.IsLetter(text[i]) || text[i] == '\n')
                last = -1;
        return levels;
    }

    private static bool IsLeftward(char c) =>
        c is (>= '\u0590' and <= '\u08FF') or (>= '\uFB1D' and <= '\uFDCF') or (>= '\uFDF0' and <= '\uFDFF') or (>= '\uFE70' and <= '\uFEFC')
        && !char.IsDigit(c);
}
