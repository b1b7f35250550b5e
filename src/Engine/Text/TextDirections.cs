namespace Morvane.Engine;

/// <summary>
/// Finds right-to-left parts of a text, e.g. Hebrew or Arabic in players' names and messages. The text as a whole runs from left to right,
/// as all languages of the user interface do.
/// </summary>
internal static class TextDirections
{
    /// <summary>Returns each character's level: 0 is left to right, 1 right to left, 2 a number in right-to-left text. Null if all levels are 0.</summary>
    public static byte[]? GetBidiLevels(string text)
    {
        byte[]? levels = null;
        // Index of the last letter or digit in the current run of right-to-left text; -1 outside of such a run. Spaces and punctuation between these letters
        // and digits belong to the run, too.
        var last = -1;
        for (var i = 0; i < text.Length; i++)
            if (IsRightToLeft(text[i]) || last >= 0 && char.IsDigit(text[i]))
            {
                levels ??= new byte[text.Length];
                levels[i] = (byte)(char.IsDigit(text[i]) ? 2 : 1);
                // Treat a time or price, such as 12:30, as one number.
                var joined = last >= 0 && last == i - 2 && levels[i] == 2 && levels[last] == 2 && ".,:/".Contains(text[i - 1]);
                for (var between = last + 1; last >= 0 && between < i; between++)
                    levels[between] = (byte)(joined ? 2 : 1);
                last = i;
            }
            else if (char.IsLetter(text[i]) || text[i] == '\n')
                last = -1;
        return levels;
    }

    /// <summary>Whether the first letter of a text belongs to a right-to-left script.</summary>
    public static bool StartsRightToLeft(string text) => IsRightToLeft(text.FirstOrDefault(char.IsLetter));

    private static bool IsRightToLeft(char c) =>
        c is (>= '\u0590' and <= '\u08FF') or (>= '\uFB1D' and <= '\uFDCF') or (>= '\uFDF0' and <= '\uFDFF') or (>= '\uFE70' and <= '\uFEFC')
        && !char.IsDigit(c);
}
