namespace Morvane.World.Storage;

/// <summary>A player's participation in a tournament.</summary>
/// <param name="GroupNumber">Number of the group in which the player competes.</param>
/// <param name="LevelsPerDay">Number of levels that players in this group usually win per day.</param>
/// <param name="TileCount">Number of golden tiles that the player has won in the tournament.</param>
/// <param name="ClubId">Id of the club for which these tiles also count; 0 for none.</param>
/// <param name="IsRewardPaid">Whether the player has received the reward.</param>
/// <param name="IsClubRewardPaid">Whether the player has received a share of the club's reward.</param>
internal sealed record TournamentEntry(int GroupNumber, double LevelsPerDay, int TileCount, int ClubId, bool IsRewardPaid, bool IsClubRewardPaid);

/// <summary>Scores in the tournaments of players and clubs. Tournaments are identified by the day on which they start.</summary>
internal sealed class TournamentTables(DataFile file)
{
    // Table "rivals": groups of players who compete with each other.
    //   number      number of the group, from 1 in each tournament
    //   pace        number of levels that the group's players usually win per day
    //   size        number of real players in the group
    // Table "score": players who take part.
    //   rivals      number of the player's group
    //   tiles       number of golden tiles that the player has won in the tournament
    //   club        id of the club for which these tiles also count; 0 for none
    //   paid        whether the player has received the reward
    //   club_paid   whether the player has received a share of the club's reward
    // Table "league": clubs that take part.
    //   league      number of the club's league, from 1

    /// <summary>Maximum ratio between the levels per day of a player and of a group with a similar pace.</summary>
    private const double MaxPaceRatio = 1.6;

    /// <summary>Adds the player to a group of rivals with a similar pace. If all such groups are full, creates a new one.</summary>
    /// <param name="minGroupSizeForPaceMatching">Groups with fewer members than this accept all players, whatever their pace.</param>
    public void Join(int tournamentDay, int playerId, double levelsPerDay, int maxGroupSize, int minGroupSizeForPaceMatching)
    {
        var groupNumber = file.QueryFirst("""
            select number from rivals where tournament = $1 and size < $2 and (pace between $3 / $5 and $3 * $5 or size < $4)
            order by pace between $3 / $5 and $3 * $5 desc, number limit 1
            """, row => row.GetInt32(0), tournamentDay, maxGroupSize, levelsPerDay, minGroupSizeForPaceMatching, MaxPaceRatio);
        if (groupNumber == 0)
        {
            groupNumber = 1 + file.QueryFirst("select coalesce(max(number), 0) from rivals where tournament = $1", row => row.GetInt32(0), tournamentDay);
            file.Execute("insert into rivals(tournament, number, pace, size) values($1, $2, $3, 0)", tournamentDay, groupNumber, levelsPerDay);
        }
        file.Execute("update rivals set size = size + 1 where tournament = $1 and number = $2", tournamentDay, groupNumber);
        file.Execute("insert into score(player, tournament, rivals, tiles, club) values($1, $2, $3, 0, 0)", playerId, tournamentDay, groupNumber);
    }

    /// <summary>Adds golden tiles to the player's score in a tournament.</summary>
    public void AddTiles(int tournamentDay, int playerId, int tileCount) =>
        file.Execute("update score set tiles = tiles + $3 where player = $2 and tournament = $1", tournamentDay, playerId, tileCount);

    /// <summary>Sets the club for which the player's tiles count.</summary>
    public void SetClub(int tournamentDay, int playerId, int clubId) =>
        file.Execute("update score set club = $3 where player = $2 and tournament = $1", tournamentDay, playerId, clubId);

    /// <returns>Null if the player doesn't take part.</returns>
    public TournamentEntry? FindEntry(int tournamentDay, int playerId) => file.QueryFirst("""
        select rivals, pace, tiles, club, paid, club_paid from score
        join rivals on rivals.tournament = score.tournament and number = rivals
        where player = $2 and score.tournament = $1
        """, row => new TournamentEntry(
            GroupNumber: row.GetInt32(0),
            LevelsPerDay: row.GetDouble(1),
            TileCount: row.GetInt32(2),
            ClubId: row.GetInt32(3),
            IsRewardPaid: row.GetBoolean(4),
            IsClubRewardPaid: row.GetBoolean(5)),
        tournamentDay, playerId);

    public void MarkRewardPaid(int tournamentDay, int playerId) =>
        file.Execute("update score set paid = 1 where player = $2 and tournament = $1", tournamentDay, playerId);
    public void MarkClubRewardPaid(int tournamentDay, int playerId) =>
        file.Execute("update score set club_paid = 1 where player = $2 and tournament = $1", tournamentDay, playerId);

    /// <summary>Numbers of golden tiles that the real players in a group have won.</summary>
    public List<(int PlayerId, int TileCount)> GetTileCountsInGroup(int tournamentDay, int groupNumber) => file.QueryAll(
        "select player, tiles from score where tournament = $1 and rivals = $2 order by player",
        row => (row.GetInt32(0), row.GetInt32(1)), tournamentDay, groupNumber);

    /// <summary>
    /// Start day of the tournament whose results the player gets next; 0 if there is none. The tournament whose results the game already awaits comes
    /// first, then the oldest one with an unpaid reward. If all rewards are paid, it is the latest tournament.
    /// </summary>
    /// <param name="currentTournamentDay">Start day of the current or next tournament. Only earlier tournaments are considered.</param>
    /// <param name="awaitedTournamentDay">Start day of the tournament whose results the game awaits; 0 for none.</param>
    public int GetDayForNextResults(int playerId, int currentTournamentDay, int awaitedTournamentDay) => file.QueryFirst("""
        select tournament from score where player = $1 and tournament < $2
        order by tournament = $3 desc, paid, iif(paid, -tournament, tournament) limit 1
        """, row => row.GetInt32(0), playerId, currentTournamentDay, awaitedTournamentDay);

    /// <summary>
    /// Start day of the tournament whose club results the player gets next; 0 if there is none. Only considers tournaments in which the player's golden
    /// tiles counted for this club. Their order is the same as in <see cref="GetDayForNextResults"/>.
    /// </summary>
    public int GetDayForNextClubResults(int playerId, int clubId, int currentTournamentDay, int awaitedTournamentDay) => file.QueryFirst("""
        select tournament from score where player = $1 and club = $2 and tournament < $3
        order by tournament = $4 desc, club_paid, iif(club_paid, -tournament, tournament) limit 1
        """, row => row.GetInt32(0), playerId, clubId, currentTournamentDay, awaitedTournamentDay);

    /// <summary>Ids of the clubs with real members that compete in this league.</summary>
    public List<int> GetClubIdsInLeague(int tournamentDay, int leagueNumber) => file.QueryAll(
        "select club from league where tournament = $1 and league = $2 order by club", row => row.GetInt32(0), tournamentDay, leagueNumber);

    /// <summary>Number of the league in which a club competes, from 1; 0 if the club doesn't take part.</summary>
    public int GetLeagueNumber(int tournamentDay, int clubId) =>
        file.QueryFirst("select league from league where tournament = $1 and club = $2", row => row.GetInt32(0), tournamentDay, clubId);

    public void JoinLeague(int tournamentDay, int clubId, int leagueNumber) =>
        file.Execute("insert into league(tournament, club, league) values($1, $2, $3)", tournamentDay, clubId, leagueNumber);
}
