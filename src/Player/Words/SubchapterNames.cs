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

    /// <summary>Generates the name of a subchapter. Returns null if the key isn't valid, or if the table lacks one of the parts of the name.</summary>
    /// <param name="texts">Table with the names of chapters and places.</param>
    /// <param name="key">E.g. "subchapter_name_3_1" for chapter 3, subchapter 1.</param>
    public static string? Find(TextTable texts, string key)
    {
        if (!key.StartsWith(TextKeyPrefix, StringComparison.Ordinal))
            return null;
        var numbers = key[TextKeyPrefix.Length..].Split('_');
        if (numbers.Length != 2 || !TryParseNumber(numbers[0], out var chapter) || !TryParseNumber(numbers[1], out var subchapter))
            return null;
        if (subchapter < 1 || subchapter > _placeTypesBySubchapter.Length)
            return null;

        var placeTypes = _placeTypesBySubchapter[subchapter - 1];
        var placeType = placeTypes[(chapter + subchapter) % placeTypes.Length];
        var format = texts.Find("subchapter_name_format");
        var chapterName = texts.Find($"chapter_name_{chapter}");
        var placeName = texts.Find($"place_{placeType}");
        if (format is null || chapterName is null || placeName is null)
            return null;
        return format.Replace("{chapter_name}", chapterName).Replace("{place_name}", placeName);
    }

    private static bool TryParseNumber(string text, out int number) =>
        int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out number);
}
