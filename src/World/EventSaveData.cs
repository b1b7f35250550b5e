using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>
/// State of tournaments and zen events in the game's own files. The server keeps its own state, and only restores from here what it has lost.
/// </summary>
public sealed record EventSaveData
{
    /// <summary>Name of the season in which the flowers were won.</summary>
    public string Season { get; init; } = "";
    public int Flowers { get; init; }

    /// <summary>Crowns of past seasons, as in "ember_3".</summary>
    public IReadOnlyList<string> Crowns { get; init; } = [];

    /// <summary>
    /// Golden tiles won in a tournament, and the end of that tournament in UTC. It is the current tournament, or the last one if the game still
    /// awaits its results.
    /// </summary>
    public int GoldenTiles { get; init; }
    public DateTime TournamentEnd { get; init; }

    /// <summary>Whether the game still awaits the player's results of the last tournament, and those of the club.</summary>
    public bool AwaitsResults { get; init; }
    public bool AwaitsClubResults { get; init; }

    /// <summary>End of the club's tournament, in UTC.</summary>
    public DateTime ClubTournamentEnd { get; init; }

    /// <summary>Week of the last zen event, as in 2026.51; empty for none.</summary>
    public string ZenWeek { get; init; } = "";
    public int ZenProgress { get; init; }
    public bool HasZenPass { get; init; }

    /// <summary>Claimed rewards, as in "tier3_free".</summary>
    public IReadOnlyList<string> ClaimedZenRewards { get; init; } = [];

    internal void ApplyTo(RequestContext context)
    {
        var (record, weeks, current) = (context.Player.season, context.Player.zen, EventCalendar.GetSeason(context.Now));
        if (record.won.Count + record.crowns.Count == 0)
        {
            record.crowns = [.. Crowns];
            record.AddFlowers(current, Season == current.Name ? Flowers : 0);
        }
        record.awaited = GetAwaitedDay(AwaitsResults, TournamentEnd, record.awaited);
        record.awaitedWithClub = GetAwaitedDay(AwaitsClubResults, ClubTournamentEnd, record.awaitedWithClub);
        if (GoldenTiles > 0)
            GoldenTournament.RestoreScore(context,
                record.awaited > 0 ? EventCalendar.GetTournament(record.awaited) : GetTournamentBefore(TournamentEnd), GoldenTiles);
        if (ZenWeek.Length > 0 && !weeks.Exists(week => week.week == ZenWeek))
            weeks.Add(new ZenEventProgress { week = ZenWeek, progress = Math.Clamp(ZenProgress, 0, ZenEventTiers.TotalLevels),
                pass = HasZenPass, claimed = [.. ClaimedZenRewards] });

        // The end time may not be that of the awaited tournament. If the game has just received other results, it is that of the next one. If the
        // game's clock was behind, it is that of an earlier one. In both cases, use "knownDay", the awaited tournament as the server knows it.
        int GetAwaitedDay(bool awaits, DateTime end, int knownDay) =>
            !awaits || end.Year == 1 ? 0 : end > context.Now ? knownDay : Math.Max(knownDay, GetTournamentBefore(end).StartDay);

        static Period GetTournamentBefore(DateTime end) => EventCalendar.GetTournament(end.AddHours(-1));
    }
}
