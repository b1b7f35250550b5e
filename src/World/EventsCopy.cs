using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>
/// State of tournaments and zen events in the game's own files. The server keeps its own state, and only takes over from here what it has lost.
/// </summary>
public sealed record EventsCopy
{
    /// <summary>Name of the season in which the flowers were won.</summary>
    public string Season { get; init; } = "";
    public int Flowers { get; init; }

    /// <summary>Crowns of past seasons, as in "ember_3".</summary>
    public IReadOnlyList<string> Crowns { get; init; } = [];

    /// <summary>
    /// Golden tiles won in a tournament, and the end of that tournament in UTC. It is the current one, or the last one if the game still awaits its
    /// results.
    /// </summary>
    public int GoldenTiles { get; init; }
    public DateTime TournamentEnd { get; init; }

    /// <summary>True if the game still awaits results of the last tournament: the player's own, and those of the club.</summary>
    public bool AwaitsResults { get; init; }
    public bool AwaitsClubResults { get; init; }

    /// <summary>End of the club's tournament, in UTC.</summary>
    public DateTime ClubTournamentEnd { get; init; }

    /// <summary>Week of the last zen event, as in 2026.51; empty for none.</summary>
    public string ZenWeek { get; init; } = "";
    public int ZenProgress { get; init; }
    public bool ZenPass { get; init; }

    /// <summary>Claimed rewards, as in "tier3_free".</summary>
    public IReadOnlyList<string> ZenClaimed { get; init; } = [];

    internal void TakenBy(Call call)
    {
        var (record, weeks, current) = (call.Player.season, call.Player.zen, Calendar.Season(call.Now));
        if (record.won.Count + record.crowns.Count == 0)
        {
            record.crowns = [.. Crowns];
            record.Win(current, Season == current.Name ? Flowers : 0);
        }
        record.awaited = Awaited(AwaitsResults, TournamentEnd, record.awaited);
        record.awaitedWithClub = Awaited(AwaitsClubResults, ClubTournamentEnd, record.awaitedWithClub);
        if (GoldenTiles > 0)
            GoldenTournament.Return(call, record.awaited > 0 ? Calendar.Tournament(record.awaited) : TournamentBefore(TournamentEnd), GoldenTiles);
        if (ZenWeek.Length > 0 && !weeks.Exists(week => week.week == ZenWeek))
            weeks.Add(new ZenWeek { week = ZenWeek, progress = Math.Clamp(ZenProgress, 0, ZenLadder.Levels), pass = ZenPass, claimed = [.. ZenClaimed] });

        // The end time may belong to another tournament than the awaited one: to the next, if the game has just received other results, or to an
        // earlier one, if the game was started with a clock that was behind. In both cases, use "told", the tournament that the server has named
        // last.
        int Awaited(bool awaits, DateTime end, int told) =>
            !awaits || end.Year == 1 ? 0 : end > call.Now ? told : Math.Max(told, TournamentBefore(end).Day);

        static Period TournamentBefore(DateTime end) => Calendar.Tournament(end.AddHours(-1));
    }
}
