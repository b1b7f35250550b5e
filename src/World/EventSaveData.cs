using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>
/// State of tournaments and zen events in the game's own files. The server has its own state. It only restores lost data from here, and reads which
/// results the game still awaits.
/// </summary>
public sealed record EventSaveData
{
    /// <summary>Name of the season in which the flowers were won.</summary>
    public string Season { get; init; } = "";

    /// <summary>Number of flowers won in <see cref="Season"/>.</summary>
    public int Flowers { get; init; }

    /// <summary>Crowns of past seasons. Each text consists of the season's name and the crown's level, as in "ember_3".</summary>
    public IReadOnlyList<string> Crowns { get; init; } = [];

    /// <summary>Number of golden tiles won in the tournament that ends at <see cref="TournamentEnd"/>.</summary>
    public int GoldenTiles { get; init; }

    /// <summary>End of the current tournament in UTC, or of the last one if the game still awaits its results.</summary>
    public DateTime TournamentEnd { get; init; }

    /// <summary>Whether the game still awaits the player's own results of the last tournament.</summary>
    public bool AwaitsResults { get; init; }

    /// <summary>Whether the game still awaits the club's results of the last tournament.</summary>
    public bool AwaitsClubResults { get; init; }

    /// <summary>End of the club tournament in UTC. Only differs from <see cref="TournamentEnd"/> if the game awaits the results of one of them.</summary>
    public DateTime ClubTournamentEnd { get; init; }

    /// <summary>Year and week of the zen event whose rewards the player can claim, as in "2026.51"; empty for none.</summary>
    public string ZenEventWeek { get; init; } = "";

    /// <summary>Number of new levels won in the zen event.</summary>
    public int WonZenEventLevels { get; init; }
    public bool HasZenPass { get; init; }

    /// <summary>Claimed rewards of the zen event, as in "tier3_free".</summary>
    public IReadOnlyList<string> ClaimedZenRewards { get; init; } = [];

    internal void ApplyTo(RequestContext context)
    {
        var (seasonRecord, zenWeeks, currentSeason) = (context.Player.season, context.Player.zen, EventCalendar.GetSeason(context.Now));
        if (seasonRecord.won.Count + seasonRecord.crowns.Count == 0)
        {
            seasonRecord.crowns = [.. Crowns];
            seasonRecord.AddFlowers(currentSeason, Season == currentSeason.Name ? Flowers : 0);
        }
        seasonRecord.awaited = GetAwaitedDay(AwaitsResults, TournamentEnd, seasonRecord.awaited);
        seasonRecord.awaitedWithClub = GetAwaitedDay(AwaitsClubResults, ClubTournamentEnd, seasonRecord.awaitedWithClub);
        if (GoldenTiles > 0)
            GoldenTournament.RestoreScore(context,
                seasonRecord.awaited > 0 ? EventCalendar.GetTournament(seasonRecord.awaited) : GetTournamentBefore(TournamentEnd), GoldenTiles);
        if (ZenEventWeek.Length > 0 && !zenWeeks.Exists(week => week.week == ZenEventWeek))
            zenWeeks.Add(new ZenEventProgress { week = ZenEventWeek, progress = Math.Clamp(WonZenEventLevels, 0, ZenEventTiers.TotalLevels),
                pass = HasZenPass, claimed = [.. ClaimedZenRewards] });

        // Returns the start day of the awaited tournament; 0 for none. Usually, that tournament ended at "end". But if the game has just received
        // other results, "end" belongs to the next tournament, and if the game's clock was behind, to an earlier tournament. In both cases, returns
        // "knownDay", the start day that the server has stored.
        int GetAwaitedDay(bool awaits, DateTime end, int knownDay) =>
            !awaits || end.Year == 1 ? 0 : end > context.Now ? knownDay : Math.Max(knownDay, GetTournamentBefore(end).StartDayNumber);

        static Period GetTournamentBefore(DateTime end) => EventCalendar.GetTournament(end.AddHours(-1));
    }
}
