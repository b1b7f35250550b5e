using System.Globalization;
using Morvane.Rules;

namespace Morvane.World.People;

/// <summary>A country in which simulated players live.</summary>
/// <param name="Code">Two-letter country code in capitals.</param>
/// <param name="UtcOffsetMinutes">Offset from UTC, without daylight saving time.</param>
/// <param name="PlayerCount">Number of simulated players in this country.</param>
/// <param name="Language">Language in which these players play.</param>
/// <param name="NameLanguage">Language of the players' names. The game may not have this language, e.g. Estonian.</param>
internal sealed record Country(string Code, short UtcOffsetMinutes, int PlayerCount, E_GameLanguage Language, string NameLanguage)
{
    /// <summary>All countries, those with the most simulated players first.</summary>
    public static readonly IReadOnlyList<Country> All =
    [
        .. EmbeddedAssets.ReadAllText("countries.txt").Split('\n', StringSplitOptions.RemoveEmptyEntries).Select(Parse)
            .OrderByDescending(country => country.PlayerCount),
    ];

    private static readonly Dictionary<string, Country> _countriesByCode = All.ToDictionary(country => country.Code);

    /// <summary>Whether the country has many simulated players.</summary>
    public bool IsLarge => PlayerCount >= 200;

    private static Country Parse(string line)
    {
        var words = line.Split(' ');
        return new(words[0], short.Parse(words[1], CultureInfo.InvariantCulture), int.Parse(words[2], CultureInfo.InvariantCulture),
            Enum.Parse<E_GameLanguage>(words[3]), NameLanguage: words[^1]);
    }

    /// <summary>The country with the most simulated players of this language.</summary>
    public static Country GetLargestByLanguage(E_GameLanguage language) => All.First(country => country.Language == language);

    /// <summary>Finds a country by its code. Null if the code is unknown.</summary>
    public static Country? Find(string? code) => code is null ? null : _countriesByCode.GetValueOrDefault(code);
}
