namespace Morvane.World;

/// <summary>Data of a club that is shown in lists.</summary>
internal sealed record ClubSummary(int Id, string Name, int Color, int Icon, int Wisdom, bool RequiresApplication, int MemberCount);

/// <summary>Categories of clubs in which real players are members.</summary>
internal enum ClubCategory
{
    /// <summary>Clubs that players have founded, with a single real member.</summary>
    SingleMember,

    /// <summary>Clubs with several real members, and simulated clubs that a real player has joined.</summary>
    Shared,

    /// <summary>Clubs for which <see cref="Clubs.Club.IsEstablished"/> is true.</summary>
    Established,

    /// <summary>All clubs with real members, in any language.</summary>
    Any,
}

internal sealed partial class Database
{
    /// <summary>The whole club as JSON; null if the club isn't stored.</summary>
    public string? FindClubState(int clubId) => QueryFirst("select state from club where id = $1", row => row.GetString(0), clubId);

    /// <summary>Saves a club, with the current time as the time of the last visit.</summary>
    /// <param name="recountTime">When the club's members have to be counted again, see <see cref="GetClubIdsForMemberRecount"/>.</param>
    /// <param name="clubJson">The whole club as JSON.</param>
    public void SaveClub(
        ClubSummary club, int language, int realMemberCount, bool isEstablished, DateTime recountTime, DateTime now, string clubJson) => Execute("""
        insert into club(id, name, shown, color, icon, wisdom, by_request, members, language, real, fresh, seen, state, established)
        values($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13, $14) on conflict do update set name = $2, shown = $3, color = $4, icon = $5,
            wisdom = $6, by_request = $7, members = $8, language = $9, real = $10, fresh = $11, seen = $12, state = $13, established = $14
        """, club.Id, TextCleaner.NormalizeForSearch(club.Name), club.Name, club.Color, club.Icon, club.Wisdom, club.RequiresApplication ? 1 : 0,
        club.MemberCount, language, realMemberCount, Format(recountTime), Format(now), clubJson, isEstablished ? 1 : 0);

    /// <summary>
    /// Saves a club without changing the time of the last visit. Used if no visitor has caused the change, e.g. if a simulated member has joined.
    /// </summary>
    public void SaveClubWithoutVisit(int clubId, int memberCount, bool isEstablished, DateTime recountTime, string clubJson)
    {
        Execute("update club set members = $2, established = $3, fresh = $4, state = $5 where id = $1",
            clubId, memberCount, isEstablished ? 1 : 0, Format(recountTime), clubJson);
        Execute("""
            delete from spoken where club = $1
                and player not in (select value ->> 'player' from json_each($2, '$.notes') where value ->> 'text' != '')
            """, clubId, clubJson);
    }

    /// <summary>
    /// Ids of clubs whose members have to be counted again, because a planned change is due, or because the clock was ahead at the last count.
    /// </summary>
    public List<int> GetClubIdsForMemberRecount(DateTime now, int maxCount) => QueryAll(
        "select id from club where fresh <= $1 or fresh > $2 order by fresh limit $3",
        row => row.GetInt32(0), Format(now), Format(now.AddDays(8)), maxCount);

    /// <summary>Makes <see cref="GetClubIdsForMemberRecount"/> return all clubs with simulated members.</summary>
    public void ScheduleRecountOfSimulatedMembers() => Execute("update club set fresh = '' where members > real");

    /// <summary>
    /// Records that the club's chat contains messages from the player. <see cref="SaveClubWithoutVisit"/> deletes this record when all of these messages
    /// are gone.
    /// </summary>
    public void AddChatAuthor(int playerId, int clubId) => Execute("insert or ignore into spoken(player, club) values($1, $2)", playerId, clubId);

    /// <summary>Ids of the clubs whose chat contains messages from the player.</summary>
    public List<int> GetClubIdsWithMessagesFrom(int playerId) => QueryAll("select club from spoken where player = $1", row => row.GetInt32(0), playerId);

    /// <summary>Returns an unused id above those of the simulated clubs.</summary>
    public int GetUnusedClubId(int firstRealClubId)
    {
        var highestId = QueryFirst("select coalesce(max(id), 0) from club", row => row.GetInt32(0));
        return Math.Max(firstRealClubId, highestId + 1);
    }

    private const string ClubSummaryQuery = "select id, shown, color, icon, wisdom, by_request, members from club";

    private static ClubSummary ReadClubSummary(Microsoft.Data.Sqlite.SqliteDataReader row) =>
        new(row.GetInt32(0), row.GetString(1), row.GetInt32(2), row.GetInt32(3), row.GetInt32(4), row.GetInt32(5) != 0, row.GetInt32(6));

    /// <summary>Data of a club that is shown in lists. Null if the club isn't stored, like most simulated ones.</summary>
    public ClubSummary? FindClubSummary(int clubId) => QueryFirst($"{ClubSummaryQuery} where id = $1", ReadClubSummary, clubId);

    /// <summary>Clubs of this category that aren't full, and were visited recently.</summary>
    /// <returns>
    /// Clubs with more real members come first. If the numbers are equal, clubs are sorted by the last visit for SingleMember and Any, and by id for
    /// the other categories.
    /// </returns>
    /// <param name="firstRealClubId">Lowest id of clubs that players have founded.</param>
    /// <param name="wisdom">Wisdom of the player who wants to join. Clubs that require more are left out.</param>
    public List<ClubSummary> FindJoinableClubs(
        ClubCategory category, int firstRealClubId, int language, int wisdom, int maxMembers, DateTime visitedSince, int maxCount)
    {
        var condition = category switch
        {
            ClubCategory.SingleMember => "language = $1 and real = 1 and id >= $5 order by seen desc",
            ClubCategory.Shared => "language = $1 and real > 0 and (real > 1 or id < $5) order by real desc, id",
            ClubCategory.Established => "language = $1 and established = 1 order by real desc, id",
            _ => "real > 0 order by real desc, seen desc",
        };
        return QueryAll($"{ClubSummaryQuery} where seen > $2 and wisdom <= $3 and members < $4 and {condition} limit $6",
            ReadClubSummary, language, Format(visitedSince), wisdom, maxMembers, firstRealClubId, maxCount);
    }

    /// <param name="searchText">Part of a name, normalised by <see cref="TextCleaner.NormalizeForSearch"/>. Clubs with exactly this name come first.</param>
    public List<ClubSummary> FindClubs(string searchText, int maxCount) =>
        QueryAll($"{ClubSummaryQuery} where instr(name, $1) > 0 order by name = $1 desc, real desc, seen desc limit $2", ReadClubSummary, searchText, maxCount);

    /// <summary>Ids of all stored clubs, up to the given id.</summary>
    public HashSet<int> GetStoredClubIds(int maxId) => [.. QueryAll("select id from club where id <= $1", row => row.GetInt32(0), maxId)];

    /// <summary>Deletes clubs that were founded by players, have no real members any more, and were last visited before the given time.</summary>
    /// <param name="firstRealClubId">Lowest id of clubs that players have founded.</param>
    public void DeleteDesertedClubs(int firstRealClubId, DateTime lastVisitBefore) => Execute("""
        delete from spoken where club in (select id from club where id >= $1 and real = 0 and seen < $2);
        delete from club where id >= $1 and real = 0 and seen < $2
        """, firstRealClubId, Format(lastVisitBefore));
}
