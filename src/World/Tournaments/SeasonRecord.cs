using Morvane.Rules;

namespace Morvane.World.Tournaments;

/// <summary>Flowers and crowns won in tournaments.</summary>
internal sealed class SeasonRecord
{
    /// <summary>Flowers, by the number of the season in which they were won.</summary>
    public Dictionary<string, int> won = [];

    /// <summary>Crowns of seasons for which the server hasn't recorded any flowers, as in "ember_3".</summary>
    public List<string> crowns = [];

    /// <summary>
    /// Start days of the tournament and the club tournament whose results the game is waiting for. The results are sent again even if the reward is
    /// already paid, as the game may have been closed before it received them.
    /// </summary>
    public int awaited, awaitedWithClub;

    /// <summary>Start day of the tournament in which the player bought the special pack of thunders.</summary>
    public int thunderPack;

    public int GetFlowers(Season season) => won.GetValueOrDefault($"{season.Number}");

    /// <summary>Level of the crown that the player has reached in a season; 0 for none.</summary>
    public int GetCrownLevel(Season season) => Crowns.GetCrownLevel(GetFlowers(season));

    public void AddFlowers(Season season, int flowers) => won[$"{season.Number}"] = GetFlowers(season) + flowers;

    /// <summary>The player's crowns of all seasons that are over.</summary>
    public List<string> GetPastCrowns(Season current) =>
    [
        .. crowns, .. won.Keys.Select(int.Parse).Order().Where(number => number < current.Number).Select(EventCalendar.GetSeason)
            .Where(season => GetCrownLevel(season) > 0).Select(GetCrown),
    ];

    /// <summary>The crown of a season, as in "ember_3". Level 0 means none.</summary>
    public string GetCrown(Season season) => won.ContainsKey($"{season.Number}")
        ? $"{season.Name}_{GetCrownLevel(season)}"
        : crowns.FindLast(crown => crown.StartsWith($"{season.Name}_", StringComparison.Ordinal)) ?? $"{season.Name}_0";
}
