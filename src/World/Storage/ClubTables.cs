using Microsoft.Data.Sqlite;
using Morvane.Rules;
using Morvane.World.Clubs;

namespace Morvane.World.Storage;

/// <summary>Data of a club that is shown in lists.</summary>
internal sealed record ClubSummary(int Id, string Name, int Color, int Icon, int Wisdom, bool RequiresApplication, int MemberCount);

/// <summary>Categories of clubs in which real players are members.</summary>
internal enum ClubCategory
{
    /// <summary>Clubs that players have founded, with a single real member.</summary>
    SingleMember,

    /// <summary>Clubs with several real members, and simulated clubs that a real player has joined.</summary>
    Shared,

    /// <summary>Clubs for which <see cref="Club.IsEstablished"/> is true.</summary>
    Established,

    /// <summary>All clubs with real members, in any language.</summary>
    Any,
}

/// <summary>Clubs, and who has written in their chats. Simulated clubs are only stored once a real player has joined or applied.</summary>
internal sealed class ClubTables(DataFile file)
{
    // Table "club".
    //   name          name of the club, normalised for searches
    //   shown         name as players see it
    //   wisdom        wisdom that a player needs to join
    //   by_request    whether players have to apply
    //   members       number of members
    //   real          number of real members
    //   established   see Club.IsEstablished
    //   seen          when a real player last changed or visited the club
    //   fresh         when the members have to be counted again; empty for at once
    //   state         the whole Club as JSON. The other columns repeat what lists and searches need
    // Table "spoken": clubs whose chat contains messages from a player.

    private const string SummaryQuery = "select id, shown, color, icon, wisdom, by_request, members from club";

    /// <summary>The whole club as JSON; null if the club isn't stored.</summary>
    public string? FindState(int clubId) => file.QueryFirst("select state from club where id = $1", row => row.GetString(0), clubId);

    /// <summary>Saves a club, with the current time as the time of the last visit.</summary>
    /// <param name="recountTime">When the club's members have to be counted again, see <see cref="GetIdsForMemberRecount"/>.</param>
    /// <param name="clubJson">The whole club as JSON.</param>
    public void Save(
        ClubSummary club, E_GameLanguage language, int realMemberCount, bool isEstablished, DateTime recountTime, DateTime now, string clubJson)
    {
        const string sql = """
            insert into club(id, name, shown, color, icon, wisdom, by_request, members, language, real, fresh, seen, state, established)
            values($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13, $14) on conflict do update set name = $2, shown = $3, color = $4, icon = $5,
                wisdom = $6, by_request = $7, members = $8, language = $9, real = $10, fresh = $11, seen = $12, state = $13, established = $14
            """;
        var searchName = TextCleaner.NormalizeForSearch(club.Name);
        file.Execute(sql, club.Id, searchName, club.Name, club.Color, club.Icon, club.Wisdom, club.RequiresApplication, club.MemberCount,
            (int)language, realMemberCount, recountTime, now, clubJson, isEstablished);
    }

    /// <summary>
    /// Saves a club without changing the time of the last visit. Used if no visitor has caused the change, e.g. if a simulated member has joined.
    /// </summary>
    public void SaveWithoutVisit(int clubId, int memberCount, bool isEstablished, DateTime recountTime, string clubJson)
    {
        file.Execute("update club set members = $2, established = $3, fresh = $4, state = $5 where id = $1",
            clubId, memberCount, isEstablished, recountTime, clubJson);
        file.Execute("""
            delete from spoken where club = $1
                and player not in (select value ->> 'player' from json_each($2, '$.notes') where value ->> 'text' != '')
            """, clubId, clubJson);
    }

    /// <summary>
    /// Ids of clubs whose members have to be counted again, because a planned change is due, or because the clock was ahead at the last count.
    /// </summary>
    public List<int> GetIdsForMemberRecount(DateTime now, int maxCount) => file.QueryAll(
        "select id from club where fresh <= $1 or fresh > $2 order by fresh limit $3",
        row => row.GetInt32(0), now, now.AddDays(8), maxCount);

    /// <summary>Makes <see cref="GetIdsForMemberRecount"/> return all clubs with simulated members.</summary>
    public void ScheduleRecountOfSimulatedMembers() => file.Execute("update club set fresh = '' where members > real");

    /// <summary>
    /// Records that the club's chat contains messages from the player. <see cref="SaveWithoutVisit"/> deletes this record when all of these messages
    /// are gone.
    /// </summary>
    public void AddChatAuthor(int playerId, int clubId) => file.Execute("insert or ignore into spoken(player, club) values($1, $2)", playerId, clubId);

    /// <summary>Ids of the clubs whose chat contains messages from the player.</summary>
    public List<int> GetIdsWithMessagesFrom(int playerId) => file.QueryAll("select club from spoken where player = $1", row => row.GetInt32(0), playerId);

    /// <summary>Returns an unused id above those of the simulated clubs.</summary>
    public int GetUnusedId()
    {
        var highestId = file.QueryFirst("select coalesce(max(id), 0) from club", row => row.GetInt32(0));
        return Math.Max(ClubRepository.FirstRealClubId, highestId + 1);
    }

    /// <summary>Reads a row of <see cref="SummaryQuery"/>.</summary>
    private static ClubSummary ReadSummary(SqliteDataReader row) => new(
        row.GetInt32(0), row.GetString(1), row.GetInt32(2), row.GetInt32(3), row.GetInt32(4), RequiresApplication: row.GetBoolean(5), row.GetInt32(6));

    /// <summary>Data of a club that is shown in lists. Null if the club isn't stored, like most simulated ones.</summary>
    public ClubSummary? FindSummary(int clubId) => file.QueryFirst($"{SummaryQuery} where id = $1", ReadSummary, clubId);

    /// <summary>Clubs of this category that aren't full, and were visited recently.</summary>
    /// <returns>
    /// Clubs with more real members come first. If the numbers are equal, clubs are sorted by the last visit for SingleMember and Any, and by id for
    /// the other categories.
    /// </returns>
    /// <param name="wisdom">Wisdom of the player who wants to join. Clubs that require more are left out.</param>
    public List<ClubSummary> FindJoinable(ClubCategory category, E_GameLanguage language, int wisdom, DateTime visitedSince, int maxCount)
    {
        var conditionAndOrder = category switch
        {
            ClubCategory.SingleMember => "language = $1 and real = 1 and id >= $5 order by seen desc",
            ClubCategory.Shared => "language = $1 and real > 0 and (real > 1 or id < $5) order by real desc, id",
            ClubCategory.Established => "language = $1 and established = 1 order by real desc, id",
            _ => "real > 0 order by real desc, seen desc",
        };
        return file.QueryAll($"{SummaryQuery} where seen > $2 and wisdom <= $3 and members < $4 and {conditionAndOrder} limit $6",
            ReadSummary, (int)language, visitedSince, wisdom, ClubChoices.MaxMembers, ClubRepository.FirstRealClubId, maxCount);
    }

    /// <param name="searchText">Part of a name, normalised by <see cref="TextCleaner.NormalizeForSearch"/>. Clubs with exactly this name come first.</param>
    public List<ClubSummary> FindByName(string searchText, int maxCount) =>
        file.QueryAll($"{SummaryQuery} where instr(name, $1) > 0 order by name = $1 desc, real desc, seen desc limit $2", ReadSummary, searchText, maxCount);

    /// <summary>Ids of all stored clubs, up to the given id.</summary>
    public HashSet<int> GetStoredIds(int maxId) => [.. file.QueryAll("select id from club where id <= $1", row => row.GetInt32(0), maxId)];

    /// <summary>Deletes clubs that were founded by players, have no real members any more, and were last visited before the given time.</summary>
    public void DeleteDeserted(DateTime lastVisitBefore) => file.Execute("""
        delete from spoken where club in (select id from club where id >= $1 and real = 0 and seen < $2);
        delete from club where id >= $1 and real = 0 and seen < $2
        """, ClubRepository.FirstRealClubId, lastVisitBefore);
}
