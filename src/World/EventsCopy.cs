using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>What the player's own game knows of the live events. The world counts them itself, and takes only what it has lost.</summary>
public sealed record EventsCopy
{
    /// <summary>The word of the season to which the flowers belong.</summary>
    public string Season { get; init; } = "";
    public int Flowers { get; init; }

    /// <summary>Those of ended seasons, as in "ember_3".</summary>
    public IReadOnlyList<string> Crowns { get; init; } = [];

    /// <summary>Of the tournament that runs, or whose results are still awaited; with it its end, in universal time.</summary>
    public int GoldenTiles { get; init; }
    public DateTime TournamentEnd { get; init; }

    /// <summary>The results of the last tournament have not reached the player yet, and the same for his club's.</summary>
    public bool AwaitsResults { get; init; }
    public bool AwaitsClubResults { get; init; }

    /// <summary>The end of the tournament of his club, in universal time.</summary>
    public DateTime ClubTournamentEnd { get; init; }

    /// <summary>As in 2026.51; empty for who never took part.</summary>
    public string ZenWeek { get; init; } = "";
    public int ZenProgress { get; init; }
    public bool ZenPass { get; init; }

    /// <summary>As in "tier3_free".</summary>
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

        // Who has seen the results of one weekend goes by the dates of the next, though those of another may still wait: that of which he was told last.
        // So it is with the dates of an earlier one, which a start with a clock that was behind has left.
        int Awaited(bool awaits, DateTime end, int told) =>
            !awaits || end.Year == 1 ? 0 : end > call.Now ? told : Math.Max(told, TournamentBefore(end).Day);

        static Period TournamentBefore(DateTime end) => Calendar.Tournament(end.AddHours(-1));
    }
}
