using Morvane.Rules;

namespace Morvane.World.Tournaments;

/// <summary>Flowers and crowns won in tournaments.</summary>
internal sealed class SeasonRecord
{
    /// <summary>Number of flowers won in each season, by season number.</summary>
    public Dictionary<string, int> won = [];

    /// <summary>
    /// Crowns of past seasons for which the server has no entry in <see cref="won"/>. They come from the game's files, or from an older version of
    /// the server. "ember_3" is the crown of level 3 in the season "ember".
    /// </summary>
    public List<string> crowns = [];

    /// <summary>
    /// Start day of the tournament whose results the game is waiting for, see <see cref="Period.StartDayNumber"/>; 0 for none. The game may have been
    /// closed before it received the results, so they are sent again even if the reward is already paid. Only set on the built-in server.
    /// </summary>
    public int awaited;

    /// <summary>Start day of the club tournament whose results the game is waiting for; 0 for none. Only set on the built-in server.</summary>
    public int awaitedWithClub;

    /// <summary>
    /// Start day of the tournament in which the player bought the special pack of thunder boosters, see <see cref="Period.StartDayNumber"/>; 0 for
    /// none.
    /// </summary>
    public int thunderPack;

    /// <summary>Number of flowers that the player has won in a season.</summary>
    public int GetFlowerCount(Season season) => won.GetValueOrDefault($"{season.SequenceNumber}");

    /// <summary>Level of the crown that the player has reached in a season; 0 for none.</summary>
    public int GetCrownLevel(Season season) => Crowns.GetCrownLevel(GetFlowerCount(season));

    public void AddFlowers(Season season, int flowers) => won[$"{season.SequenceNumber}"] = GetFlowerCount(season) + flowers;

    /// <summary>The player's crowns from past seasons. "ember_3" is the crown of level 3 in the season "ember".</summary>
    public List<string> GetPastCrownNames(Season current)
    {
        var pastSeasons = won.Keys.Select(int.Parse).Order().Where(number => number < current.SequenceNumber).Select(EventCalendar.GetSeason);
        return [.. crowns, .. pastSeasons.Where(season => GetCrownLevel(season) > 0).Select(GetCrownName)];
    }

    /// <summary>
    /// The player's crown of a season. "ember_3" is the crown of level 3 in the season "ember", and "ember_0" means that the player has no crown.
    /// </summary>
    public string GetCrownName(Season season)
    {
        var isSeasonKnown = won.ContainsKey($"{season.SequenceNumber}");
        if (isSeasonKnown)
            return $"{season.Name}_{GetCrownLevel(season)}";
        var savedCrown = crowns.FindLast(crown => crown.StartsWith($"{season.Name}_", StringComparison.Ordinal));
        return savedCrown ?? $"{season.Name}_0";
    }
}
