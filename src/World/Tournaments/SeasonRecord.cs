using Morvane.Rules;

namespace Morvane.World.Tournaments;

/// <summary>What a player has won in the tournaments.</summary>
internal sealed class SeasonRecord
{
    /// <summary>Flowers, by the number of the season in which they were won.</summary>
    public Dictionary<string, int> won = [];

    /// <summary>Crowns of seasons that ended before these were counted, as in "ember_3".</summary>
    public List<string> crowns = [];

    /// <summary>
    /// The tournament whose results his game awaits, and the same for his club's. They are told again, though paid: it ended before it heard of them.
    /// </summary>
    public int awaited, awaitedWithClub;

    /// <summary>The tournament in which he bought the special pack of thunders.</summary>
    public int thunderPack;

    public int FlowersOf(Season season) => won.GetValueOrDefault($"{season.Number}");

    /// <summary>The level of its crown; 0 for none.</summary>
    public int CrownIn(Season season) => Crowns.LevelAt(FlowersOf(season));

    public void Win(Season season, int flowers) => won[$"{season.Number}"] = FlowersOf(season) + flowers;

    /// <summary>All crowns of seasons that are over.</summary>
    public List<string> CrownsBefore(Season current) =>
    [
        .. crowns, .. won.Keys.Select(int.Parse).Order().Where(number => number < current.Number).Select(Calendar.Season)
            .Where(season => CrownIn(season) > 0).Select(CrownOf),
    ];

    /// <summary>As in "ember_3"; the level is 0 for none.</summary>
    public string CrownOf(Season season) => won.ContainsKey($"{season.Number}")
        ? $"{season.Name}_{CrownIn(season)}"
        : crowns.FindLast(crown => crown.StartsWith($"{season.Name}_", StringComparison.Ordinal)) ?? $"{season.Name}_0";
}
