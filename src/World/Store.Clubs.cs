namespace Morvane.World;

/// <summary>The data of a club that lists of clubs show.</summary>
internal sealed record ClubCard(int Id, string Name, int Color, int Icon, int Wisdom, bool ByRequest, int Members);

/// <summary>Categories of clubs, depending on their real members.</summary>
internal enum Company
{
    /// <summary>Clubs that players have founded, with a single real member.</summary>
    Lonely,

    /// <summary>All other clubs with real members.</summary>
    Shared,

    /// <summary>Clubs for which <see cref="Clubs.Club.IsEstablished"/> is true.</summary>
    Established,

    /// <summary>All clubs with real members, in any language.</summary>
    Any,
}

internal sealed partial class Store
{
    public string? StateOfClub(int club) => One("select state from club where id = $1", row => row.GetString(0), club);

    /// <param name="real">Number of real members.</param>
    /// <param name="fresh">When the club's members have to be counted again, see <see cref="ClubsToCount"/>.</param>
    public void SaveClub(ClubCard club, int language, int real, bool established, DateTime fresh, DateTime now, string state) => Do("""
        insert into club(id, name, shown, color, icon, wisdom, by_request, members, language, real, fresh, seen, state, established)
        values($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13, $14) on conflict do update set name = $2, shown = $3, color = $4, icon = $5,
            wisdom = $6, by_request = $7, members = $8, language = $9, real = $10, fresh = $11, seen = $12, state = $13, established = $14
        """, club.Id, Texts.Folded(club.Name), club.Name, club.Color, club.Icon, club.Wisdom, club.ByRequest ? 1 : 0, club.Members, language,
        real, Text(fresh), Text(now), state, established ? 1 : 0);

    /// <summary>Saves changes to a club that happened without a visit, and keeps the time of the last visit.</summary>
    public void CountClub(int club, int members, bool established, DateTime fresh, string state)
    {
        Do("update club set members = $2, established = $3, fresh = $4, state = $5 where id = $1", club, members, established ? 1 : 0, Text(fresh), state);
        Do("""
            delete from spoken where club = $1
                and player not in (select value ->> 'player' from json_each($2, '$.notes') where value ->> 'text' != '')
            """, club, state);
    }

    /// <summary>
    /// Clubs whose members have to be counted again, because a planned change is due. Also clubs that were last counted while the clock was ahead.
    /// </summary>
    public List<int> ClubsToCount(DateTime now, int count) => All("select id from club where fresh <= $1 or fresh > $2 order by fresh limit $3",
        row => row.GetInt32(0), Text(now), Text(now.AddDays(8)), count);

    /// <summary>Makes <see cref="ClubsToCount"/> return all clubs with simulated members.</summary>
    public void CountMixedClubsSoon() => Do("update club set fresh = '' where members > real");

    /// <summary>Notes that the club's chat contains messages of the player, until <see cref="CountClub"/> finds none.</summary>
    public void NoteSpoken(int player, int club) => Do("insert or ignore into spoken(player, club) values($1, $2)", player, club);

    /// <summary>Clubs whose chat contains messages of the player.</summary>
    public List<int> ClubsThatQuote(int player) => All("select club from spoken where player = $1", row => row.GetInt32(0), player);

    /// <summary>Returns an unused id above those of the simulated clubs.</summary>
    public int NextClub(int first) => Math.Max(first, 1 + One("select coalesce(max(id), 0) from club", row => row.GetInt32(0)));

    private const string Card = "select id, shown, color, icon, wisdom, by_request, members from club";

    private static ClubCard ReadCard(Microsoft.Data.Sqlite.SqliteDataReader row) =>
        new(row.GetInt32(0), row.GetString(1), row.GetInt32(2), row.GetInt32(3), row.GetInt32(4), row.GetInt32(5) != 0, row.GetInt32(6));

    /// <summary>The data that lists show of a club. Null if the club isn't stored, as for most simulated ones.</summary>
    public ClubCard? CardOfClub(int club) => One($"{Card} where id = $1", ReadCard, club);

    /// <summary>Clubs in this language that aren't full, and were visited recently.</summary>
    /// <returns>
    /// Clubs with the most real members come first. Among clubs with equally many, Lonely and Any put the last visited one first, and the others the
    /// lowest id.
    /// </returns>
    /// <param name="first">Lowest id of clubs that players have founded.</param>
    /// <param name="wisdom">Wisdom of the player who wants to join.</param>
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

    /// <param name="part">Part of a name, normalised by <see cref="Texts.Folded"/>. Clubs with exactly this name come first.</param>
    public List<ClubCard> FindClubs(string part, int count) =>
        All($"{Card} where instr(name, $1) > 0 order by name = $1 desc, real desc, seen desc limit $2", ReadCard, part, count);

    /// <summary>Ids of all stored clubs, up to the given id.</summary>
    public HashSet<int> RealClubs(int upTo) => [.. All("select id from club where id <= $1", row => row.GetInt32(0), upTo)];

    /// <summary>Deletes clubs that players have founded and left for good.</summary>
    /// <param name="first">Lowest id of clubs that players have founded.</param>
    public void ForgetDeserted(int first, DateTime since) => Do("""
        delete from spoken where club in (select id from club where id >= $1 and real = 0 and seen < $2);
        delete from club where id >= $1 and real = 0 and seen < $2
        """, first, Text(since));
}
