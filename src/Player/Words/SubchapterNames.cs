using System.Globalization;

namespace Morvane.Player;

/// <summary>
/// The names of the 628 subchapters. No table lists them: each is made of its chapter's name and a kind of place, so that a new
/// language needs 142 words for them.
/// </summary>
internal static class SubchapterNames
{
    private const string Prefix = "subchapter_name_";

    /// <summary>A chapter leads from its entrance to its heights: the kinds of places that each subchapter may be, by number.</summary>
    private static readonly int[][] Places = [[1, 2, 3], [4, 5, 6], [7, 8, 9, 10], [11, 12, 13], [14, 15, 16]];

    /// <param name="texts">The language.</param>
    /// <param name="key">"subchapter_name_", the chapter, "_" and the subchapter.</param>
    public static string? Find(TextTable texts, string key)
    {
        if (!key.StartsWith(Prefix, StringComparison.Ordinal))
            return null;
        var numbers = key[Prefix.Length..].Split('_');
        if (numbers.Length != 2 || !TryNumber(numbers[0], out var chapter) || !TryNumber(numbers[1], out var subchapter)
            || subchapter < 1 || subchapter > Places.Length)
            return null;
        var places = Places[subchapter - 1];
        var place = places[(chapter + subchapter) % places.Length];
        return texts.Find("subchapter_name_format") is { } format && texts.Find($"chapter_name_{chapter}") is { } name
            && texts.Find($"place_{place}") is { } kind
                ? format.Replace("{chapter_name}", name).Replace("{place_name}", kind)
                : null;
    }

    private static bool TryNumber(string text, out int number) =>
        int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out number);
}
