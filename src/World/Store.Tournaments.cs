namespace Morvane.World;

// Tournaments are identified by the day on which they start.
internal sealed partial class Store
{
    /// <summary>Adds the player to a group of rivals with a similar pace, or to a new one if all such groups are full.</summary>
    /// <param name="company">Groups with fewer members than this accept players of any pace.</param>
    public void JoinTournament(int tournament, int player, double levelsADay, int largest, int company)
    {
        var group = One("""
            select number from rivals where tournament = $1 and size < $2 and (pace between $3 / 1.6 and $3 * 1.6 or size < $4)
            order by pace between $3 / 1.6 and $3 * 1.6 desc, number limit 1
            """, row => row.GetInt32(0), tournament, largest, levelsADay, company);
        if (group == 0)
        {
            group = 1 + One("select coalesce(max(number), 0) from rivals where tournament = $1", row => row.GetInt32(0), tournament);
            Do("insert into rivals(tournament, number, pace, size) values($1, $2, $3, 0)", tournament, group, levelsADay);
        }
        Do("update rivals set size = size + 1 where tournament = $1 and number = $2", tournament, group);
        Do("insert into score(player, tournament, rivals, tiles, club) values($1, $2, $3, 0, 0)", player, tournament, group);
    }

    public void AddTiles(int tournament, int player, int tiles) =>
        Do("update score set tiles = tiles + $3 where player = $2 and tournament = $1", tournament, player, tiles);

    /// <summary>Sets the club for which the player's tiles count.</summary>
    public void PlayFor(int tournament, int player, int club) =>
        Do("update score set club = $3 where player = $2 and tournament = $1", tournament, player, club);

    /// <returns>Null if the player doesn't take part.</returns>
    public Score? ScoreOf(int tournament, int player) => One("""
        select rivals, pace, tiles, club, paid, club_paid from score
        join rivals on rivals.tournament = score.tournament and number = rivals
        where player = $2 and score.tournament = $1
        """, row => new Score(row.GetInt32(0), row.GetDouble(1), row.GetInt32(2), row.GetInt32(3), row.GetBoolean(4), row.GetBoolean(5)),
        tournament, player);

    /// <param name="IsPaid">Whether the player has received the reward.</param>
    /// <param name="IsClubPaid">Whether the player has received a share of the club's reward.</param>
    internal sealed record Score(int Group, double LevelsADay, int Tiles, int Club, bool IsPaid, bool IsClubPaid);

    public void Pay(int tournament, int player) => Do("update score set paid = 1 where player = $2 and tournament = $1", tournament, player);
    public void PayForClub(int tournament, int player) => Do("update score set club_paid = 1 where player = $2 and tournament = $1", tournament, player);

    /// <summary>Collected tiles of the real players in a group.</summary>
    public List<(int Player, int Tiles)> TilesOf(int tournament, int group) => All(
        "select player, tiles from score where tournament = $1 and rivals = $2 order by player",
        row => (row.GetInt32(0), row.GetInt32(1)), tournament, group);

    /// <summary>
    /// The player's tournament whose results to show next, among those before the given day: the one that the game is waiting for, otherwise the
    /// oldest with an unpaid reward, otherwise the latest. 0 if there is none.
    /// </summary>
    public int NextResults(int player, int before, int awaited) => One("""
        select tournament from score where player = $1 and tournament < $2
        order by tournament = $3 desc, paid, iif(paid, -tournament, tournament) limit 1
        """, row => row.GetInt32(0), player, before, awaited);

    /// <summary>Like <see cref="NextResults"/>, but only for tournaments played for this club.</summary>
    public int NextResultsOfClub(int player, int club, int before, int awaited) => One("""
        select tournament from score where player = $1 and club = $2 and tournament < $3
        order by tournament = $4 desc, club_paid, iif(club_paid, -tournament, tournament) limit 1
        """, row => row.GetInt32(0), player, club, before, awaited);

    /// <summary>Clubs with real members in a league.</summary>
    public List<int> ClubsIn(int tournament, int league) => All(
        "select club from league where tournament = $1 and league = $2 order by club", row => row.GetInt32(0), tournament, league);

    /// <summary>Number of the league, from 1; 0 if the club doesn't take part.</summary>
    public int LeagueOf(int tournament, int club) =>
        One("select league from league where tournament = $1 and club = $2", row => row.GetInt32(0), tournament, club);

    public void JoinLeague(int tournament, int club, int league) =>
        Do("insert into league(tournament, club, league) values($1, $2, $3)", tournament, club, league);
}
