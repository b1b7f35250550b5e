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
        var record = context.Player.season;
        RestoreFlowersAndCrowns(record, EventCalendar.GetSeason(context.Now));
        record.awaited = GetAwaitedDay(AwaitsResults, TournamentEnd, record.awaited, context.Now);
        record.awaitedWithClub = GetAwaitedDay(AwaitsClubResults, ClubTournamentEnd, record.awaitedWithClub, context.Now);
        if (GoldenTileCount > 0)
        {
            var tournament = record.awaited > 0 ? EventCalendar.GetTournament(record.awaited) : GetTournamentByEnd(TournamentEnd);
            GoldenTournament.RestoreScore(context, tournament, GoldenTileCount);
        }
        RestoreZenEvent(context.Player.zen);
    }

    /// <summary>Restores the player's flowers and crowns, if the server has no record of any.</summary>
    private void RestoreFlowersAndCrowns(SeasonRecord record, Season currentSeason)
    {
        if (record.won.Count > 0 || record.crowns.Count > 0)
            return;
        record.crowns = [.. CrownNames];
        // The names of seasons recur after nine months, so also check the time of the game's last tournament.
        var isTournamentOutdated = IsKnown(TournamentEnd) && TournamentEnd < currentSeason.Period.Start;
        var areFlowersCurrent = SeasonName == currentSeason.Name && !isTournamentOutdated;
        record.AddFlowers(currentSeason, areFlowersCurrent ? FlowerCount : 0);
    }

    /// <summary>Start day of the tournament whose results the game awaits; 0 for none.</summary>
    /// <param name="end">End of the tournament, according to the game.</param>
    /// <param name="recordedDay">Start day that the server has recorded; 0 for none.</param>
    private static int GetAwaitedDay(bool awaitsResults, DateTime end, int recordedDay, DateTime now)
    {
        if (!awaitsResults || !IsKnown(end))
            return 0;
        // After the game has received the results of another tournament, "end" belongs to the next one.
        if (end > now)
            return recordedDay;
        // If the game was started while its clock was behind, "end" belongs to an earlier tournament. The recorded day is right then.
        return Math.Max(recordedDay, GetTournamentByEnd(end).StartDayNumber);
    }

    /// <summary>
    /// False if the game has never received the dates of a tournament. The time is then in the year 1, but not always <see cref="DateTime.MinValue"/>,
    /// as the conversion to UTC may have moved it by some hours.
    /// </summary>
    private static bool IsKnown(DateTime tournamentEnd) => tournamentEnd.Year > 1;

    private static Period GetTournamentByEnd(DateTime end) => EventCalendar.GetTournament(end.AddHours(-1));

    /// <summary>Restores the progress in a zen event, if the server has no record of that week.</summary>
    private void RestoreZenEvent(List<ZenEventProgress> knownWeeks)
    {
        if (ZenEventWeek.Length == 0 || knownWeeks.Exists(week => week.week == ZenEventWeek))
            return;
        knownWeeks.Add(new()
        {
            week = ZenEventWeek,
            progress = Math.Clamp(WonZenEventLevels, 0, ZenEventTiers.TotalLevels),
            pass = HasZenPass,
            claimed = [.. ClaimedZenRewards],
        });
    }
}
