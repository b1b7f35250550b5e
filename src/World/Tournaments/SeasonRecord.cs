using Morvane.Rules;

namespace Morvane.World.Tournaments;

/// <summary>Flowers and crowns won in tournaments.</summary>
internal sealed class SeasonRecord
{
    /// <summary>Number of flowers won in each season, by season number.</summary>
    public Dictionary<string, int> won = [];

    /// <summary>
    /// Crowns of past seasons whose flowers the server doesn't know. They come from the game's files or from an older version. "ember_3" is the
    /// crown of level 3 in the season "ember".
    /// </summary>
    public List<string> crowns = [];

    /// <summary>
    /// The tournament and the club tournament whose results the game is waiting for, see <see cref="Period.StartDayNumber"/>; 0 for none. The results are
    /// sent again even if the reward is already paid, as the game may have been closed before it received them. Only set on the built-in server.
    /// </summary>
    public int awaited, awaitedWithClub;

    /// <summary>
    /// The tournament in which the player bought the special pack of thunder boosters, see <see cref="Period.StartDayNumber"/>; 0 for none.
    /// </summary>
    public int thunderPack;

    /// <summary>Number of flowers that the player has won in a season.</summary>
    public int GetFlowerCount(Season season) => won.GetValueOrDefault($"{season.SequenceNumber}");

    /// <summary>Level of the crown that the player has reached in a season; 0 for none.</summary>
    public int GetCrownLevel(Season season) => Crowns.GetCrownLevel(GetFlowerCount(season));

    public void AddFlowers(Season season, int flowers) => won[$"{season.SequenceNumber}"] = GetFlowerCount(season) + flowers;

    /// <summary>The player's crowns of all seasons that are over, such as "ember_3".</summary>
    public List<string> GetPastCrowns(Season current) =>
    [
        .. crowns, .. won.Keys.Select(int.Parse).Order().Where(number => number < current.SequenceNumber).Select(EventCalendar.GetSeason)
            .Where(season => GetCrownLevel(season) > 0).Select(GetCrownName),
    ];

    /// <summary>
    /// The player's crown of a season. "ember_3" is the crown of level 3 in the season "ember", and "ember_0" means that the player has no crown.
    /// </summary>
    public string GetCrownName(Season season) => won.ContainsKey($"{season.SequenceNumber}")
        ? $"{season.Name}_{GetCrownLevel(season)}"
        : crowns.FindLast(crown => crown.StartsWith($"{season.Name}_", StringComparison.Ordinal)) ?? $"{season.Name}_0";
}
