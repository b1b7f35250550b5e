using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>
/// State of tournaments and zen events in the game's own files. The server has its own state. It only reads this copy to restore lost data, and to
/// find out which results the game still awaits.
/// </summary>
public sealed record EventSaveData
{
    /// <summary>Name of the season in which the flowers were won.</summary>
    public string SeasonName { get; init; } = "";

    /// <summary>Number of flowers won in <see cref="SeasonName"/>.</summary>
    public int FlowerCount { get; init; }

    /// <summary>Crowns of past seasons. "ember_3" is the crown of level 3 in the season "ember".</summary>
    public IReadOnlyList<string> CrownNames { get; init; } = [];

    /// <summary>Number of golden tiles won in the tournament that ends at <see cref="TournamentEnd"/>.</summary>
    public int GoldenTileCount { get; init; }

    /// <summary>End of the current tournament in UTC, or of the last one if the game still awaits its results.</summary>
    public DateTime TournamentEnd { get; init; }

    /// <summary>Whether the game still awaits the player's own results of the last tournament.</summary>
    public bool AwaitsResults { get; init; }

    /// <summary>Whether the game still awaits the club's results of the last tournament.</summary>
    public bool AwaitsClubResults { get; init; }

    /// <summary>
    /// End of the club tournament, in UTC. Differs from <see cref="TournamentEnd"/> only while the game awaits the results of one of the two
    /// tournaments.
    /// </summary>
    public DateTime ClubTournamentEnd { get; init; }

    /// <summary>Year and week of the zen event whose rewards the player can claim, as in "2026.51"; empty for none.</summary>
    public string ZenEventWeek { get; init; } = "";

    /// <summary>Number of new levels won in the zen event.</summary>
    public int WonZenEventLevels { get; init; }
    public bool HasZenPass { get; init; }

    /// <summary>Claimed rewards of the zen event, as in "tier3_free".</summary>
    public IReadOnlyList<string> ClaimedZenRewards { get; init; } = [];

    internal void UpdateServerData(RequestContext context)
    {
        var seasonRecord = context.Player.season;
        var zenWeeks = context.Player.zen;
        var currentSeason = EventCalendar.GetSeason(context.Now);
        if (seasonRecord.won.Count + seasonRecord.crowns.Count == 0)
        {
            seasonRecord.crowns = [.. CrownNames];
            seasonRecord.AddFlowers(currentSeason, SeasonName == currentSeason.Name ? FlowerCount : 0);
        }
        seasonRecord.awaited = GetAwaitedDay(AwaitsResults, TournamentEnd, seasonRecord.awaited);
        seasonRecord.awaitedWithClub = GetAwaitedDay(AwaitsClubResults, ClubTournamentEnd, seasonRecord.awaitedWithClub);
        if (GoldenTileCount > 0)
            GoldenTournament.RestoreScore(context,
                seasonRecord.awaited > 0 ? EventCalendar.GetTournament(seasonRecord.awaited) : GetTournamentBefore(TournamentEnd), GoldenTileCount);
        if (ZenEventWeek.Length > 0 && !zenWeeks.Exists(week => week.week == ZenEventWeek))
            zenWeeks.Add(new ZenEventProgress { week = ZenEventWeek, progress = Math.Clamp(WonZenEventLevels, 0, ZenEventTiers.TotalLevels),
                pass = HasZenPass, claimed = [.. ClaimedZenRewards] });

        // Returns the start day of the tournament whose results the game awaits; 0 for none. "recordedDay" is the day that the server has recorded.
        int GetAwaitedDay(bool awaitsResults, DateTime end, int recordedDay) =>
            !awaitsResults || end.Year == 1 ? 0
            // After the game has received the results of another tournament, "end" belongs to the next one.
            : end > context.Now ? recordedDay
            // If the game was started while its clock was behind, "end" belongs to an earlier tournament. The recorded day is right then.
            : Math.Max(recordedDay, GetTournamentBefore(end).StartDayNumber);

        static Period GetTournamentBefore(DateTime end) => EventCalendar.GetTournament(end.AddHours(-1));
    }
}
