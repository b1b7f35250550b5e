namespace Morvane.World;

// Won levels and daily challenges.
internal sealed partial class Database
{
    public List<(int Level, int Stars)> GetWonLevels(int playerId) =>
        QueryAll("select level, stars from won where player = $1 order by level", row => (row.GetInt32(0), row.GetInt32(1)), playerId);

    /// <summary>Won levels, as JSON for the response. There can be thousands, and SQLite creates the JSON several times as fast as .NET.</summary>
    public string GetWonLevelsJson(int playerId) => QueryFirst("""
        select json_group_array(json_object('level', level, 'stars', stars, 'points', 0))
        from (select level, stars from won where player = $1 order by level)
        """, row => row.GetString(0), playerId)!;

    /// <summary>
    /// Number of won levels, and total number of their stars. Neither ever decreases. So as long as both stay the same, no level has changed.
    /// </summary>
    public (int Levels, int Stars) GetWinTotals(int playerId) =>
        QueryFirst("select count(*), total(stars) from won where player = $1", row => (row.GetInt32(0), row.GetInt32(1)), playerId);

    /// <summary>Highest won level; 0 if there is none.</summary>
    public int GetHighestWonLevel(int playerId) =>
        QueryFirst("select max(level) from won where player = $1", row => row.IsDBNull(0) ? 0 : row.GetInt32(0), playerId);

    /// <summary>Records that the player has won a level. If they have won it before, the higher number of stars counts.</summary>
    public void AddWonLevel(int playerId, int level, int stars) =>
        Execute("insert into won(player, level, stars) values($1, $2, $3) on conflict do update set stars = max(stars, excluded.stars)",
            playerId, level, stars);

    /// <summary>Records that the player has won the daily challenge of this day.</summary>
    /// <returns>False if the player has won it before.</returns>
    public bool TryAddWonDailyChallenge(int playerId, DateOnly day) =>
        Execute("insert or ignore into day(player, date) values($1, $2)", playerId, Format(day)) > 0;

    public int CountWonDailyChallenges(int playerId, int year, int month)
    {
        // All dates of a month start with the same eight characters, as in 2027-05-01.
        var datePrefix = Format(new DateOnly(year, month, 1))[..8];
        return QueryFirst("select count(*) from day where player = $1 and date like $2", row => row.GetInt32(0), playerId, $"{datePrefix}%");
    }

    /// <summary>Dates of the won daily challenges, as yyyy-MM-dd.</summary>
    public List<string> GetWonDailyChallenges(int playerId) =>
        QueryAll("select date from day where player = $1 order by date", row => row.GetString(0), playerId);

    public void SaveLevelFeedback(int playerId, int level, bool isLiked) =>
        Execute("insert or replace into rating(player, level, liked) values($1, $2, $3)", playerId, level, isLiked ? 1 : 0);
}
