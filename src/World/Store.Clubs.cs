namespace Morvane.World;

/// <summary>What lists show of a club.</summary>
internal sealed record ClubCard(int Id, string Name, int Color, int Icon, int Wisdom, bool ByRequest, int Members);

/// <summary>How lists tell clubs apart by the players in them.</summary>
internal enum Company
{
    /// <summary>One player has founded it, and no other one is there.</summary>
    Lonely,

    /// <summary>All others in which somebody plays.</summary>
    Shared,

    /// <summary>Those of them that count as <see cref="Clubs.Club.IsEstablished"/>.</summary>
    Established,

    /// <summary>All in which somebody plays, whatever is spoken there.</summary>
    Any,
}

internal sealed partial class Store
{
    public string? StateOfClub(int club) => One("select state from club where id = $1", row => row.GetString(0), club);

    /// <param name="real">Members who are no simulated people.</param>
    /// <param name="fresh">When the number of members changes by itself.</param>
    public void SaveClub(ClubCard club, int language, int real, bool established, DateTime fresh, DateTime now, string state) => Do("""
        insert into club(id, name, shown, color, icon, wisdom, by_request, members, language, real, fresh, seen, state, established)
        values($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13, $14) on conflict do update set name = $2, shown = $3, color = $4, icon = $5,
            wisdom = $6, by_request = $7, members = $8, language = $9, real = $10, fresh = $11, seen = $12, state = $13, established = $14
        """, club.Id, Texts.Folded(club.Name), club.Name, club.Color, club.Icon, club.Wisdom, club.ByRequest ? 1 : 0, club.Members, language,
        real, Text(fresh), Text(now), state, established ? 1 : 0);

    /// <summary>Something has changed by itself: nobody has been there.</summary>
    public void CountClub(int club, int members, bool established, DateTime fresh, string state)
    {
        Do("update club set members = $2, established = $3, fresh = $4, state = $5 where id = $1", club, members, established ? 1 : 0, Text(fresh), state);
        Do("""
            delete from spoken where club = $1
                and player not in (select value ->> 'player' from json_each($2, '$.notes') where value ->> 'text' != '')
            """, club, state);
    }

    /// <summary>Clubs that count differently since they were counted, and those that were counted by a clock that was ahead.</summary>
    public List<int> ClubsToCount(DateTime now, int count) => All("select id from club where fresh <= $1 or fresh > $2 order by fresh limit $3",
        row => row.GetInt32(0), Text(now), Text(now.AddDays(8)), count);

    /// <summary>Those that count more members than real ones.</summary>
    public void CountMixedClubsSoon() => Do("update club set fresh = '' where members > real");

    /// <summary>His words stand in the book of that club, until a count finds none of them any more.</summary>
    public void NoteSpoken(int player, int club) => Do("insert or ignore into spoken(player, club) values($1, $2)", player, club);

    /// <summary>Clubs in whose books a player's words stand.</summary>
    public List<int> ClubsThatQuote(int player) => All("select club from spoken where player = $1", row => row.GetInt32(0), player);

    /// <summary>A number that no club has, above those of the simulated ones.</summary>
    public int NextClub(int first) => Math.Max(first, 1 + One("select coalesce(max(id), 0) from club", row => row.GetInt32(0)));

    private const string Card = "select id, shown, color, icon, wisdom, by_request, members from club";

    private static ClubCard ReadCard(Microsoft.Data.Sqlite.SqliteDataReader row) =>
        new(row.GetInt32(0), row.GetString(1), row.GetInt32(2), row.GetInt32(3), row.GetInt32(4), row.GetInt32(5) != 0, row.GetInt32(6));

    /// <summary>None of a simulated club to which no real player has come.</summary>
    public ClubCard? CardOfClub(int club) => One($"{Card} where id = $1", ReadCard, club);

    /// <summary>Clubs with room in which people speak that language and somebody has been of late.</summary>
    /// <returns>Of lonely ones the last visited first; else the one with the most players, and of equal ones the oldest.</returns>
    /// <param name="first">The lowest number of clubs that players have founded.</param>
    /// <param name="wisdom">Of who would like to join.</param>
    public List<ClubCard> ClubsWithRoom(Company company, int first, int language, int wisdom, int largest, DateTime since, int count)
    {
        var which = company switch
        {
            Company.Lonely => "language = $1 and real = 1 and id >= $5 order by seen desc",
            Company.Shared => "language = $1 and real > 0 and (real > 1 or id < $5) order by real desc, id",
            Company.Established => "language = $1 and established = 1 order by real desc, id",
            _ => "real > 0 order by real desc, seen desc",
        };
        return All($"{Card} where seen > $2 and wisdom <= $3 and members < $4 and {which} limit $6",
            ReadCard, language, Text(since), wisdom, largest, first, count);
    }

    /// <param name="part">As <see cref="Texts.Folded"/> writes it. Clubs that have just this name come first.</param>
    public List<ClubCard> FindClubs(string part, int count) =>
        All($"{Card} where instr(name, $1) > 0 order by name = $1 desc, real desc, seen desc limit $2", ReadCard, part, count);

    /// <summary>All clubs that have or had real members.</summary>
    public HashSet<int> RealClubs(int upTo) => [.. All("select id from club where id <= $1", row => row.GetInt32(0), upTo)];

    /// <summary>Clubs that players have founded and left for good.</summary>
    /// <param name="first">The lowest number of those.</param>
    public void ForgetDeserted(int first, DateTime since) => Do("""
        delete from spoken where club in (select id from club where id >= $1 and real = 0 and seen < $2);
        delete from club where id >= $1 and real = 0 and seen < $2
        """, first, Text(since));
}
