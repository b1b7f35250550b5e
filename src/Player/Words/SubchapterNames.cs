using System.Globalization;

namespace Morvane.Player;

/// <summary>
/// Generates the names of the 628 subchapters from the name of the chapter and a type of place. This way, a new language needs only 143 texts.
/// </summary>
internal static class SubchapterNames
{
    private const string TextKeyPrefix = "subchapter_name_";

    /// <summary>
    /// For each subchapter, the types of places that can give it its name. The text "place_1" contains the name of type 1. The types lead from the
    /// chapter's entrance to its highest point, e.g. from a gate to a beacon.
    /// </summary>
    private static readonly int[][] _placeTypesBySubchapter = [[1, 2, 3], [4, 5, 6], [7, 8, 9, 10], [11, 12, 13], [14, 15, 16]];

    /// <param name="texts">Table with the names of chapters and places.</param>
    /// <param name="key">E.g. "subchapter_name_3_1" for chapter 3, subchapter 1.</param>
    public static string? Find(TextTable texts, string key)
    {
        if (!key.StartsWith(TextKeyPrefix, StringComparison.Ordinal))
            return null;
        var numbers = key[TextKeyPrefix.Length..].Split('_');
        if (numbers.Length != 2 || !TryParseNumber(numbers[0], out var chapter) || !TryParseNumber(numbers[1], out var subchapter)
            || subchapter < 1 || subchapter > _placeTypesBySubchapter.Length)
            return null;
        var places = _placeTypesBySubchapter[subchapter - 1];
        var place = places[(chapter + subchapter) % places.Length];
        return texts.Find("subchapter_name_format") is { } format && texts.Find($"chapter_name_{chapter}") is { } name
            && texts.Find($"place_{place}") is { } kind
                ? format.Replace("{chapter_name}", name).Replace("{place_name}", kind)
                : null;
    }

    private static bool TryParseNumber(string text, out int number) =>
        int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out number);
}
