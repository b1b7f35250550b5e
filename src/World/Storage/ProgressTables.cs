namespace Morvane.World.Storage;

/// <summary>Won levels and daily challenges, and how players have rated levels.</summary>
internal sealed class ProgressTables(DataFile file)
{
    // Table "won": won levels, with the highest number of stars.
    // Table "day": dates of won daily challenges.
    // Table "rating": whether players have liked a level.

    public List<(int Level, int Stars)> GetWonLevels(int playerId) =>
        file.QueryAll("select level, stars from won where player = $1 order by level", row => (row.GetInt32(0), row.GetInt32(1)), playerId);

    /// <summary>Won levels, as JSON for the response. There can be thousands, and SQLite creates the JSON several times as fast as .NET.</summary>
    public string GetWonLevelsJson(int playerId) => file.QueryFirst("""
        select json_group_array(json_object('level', level, 'stars', stars, 'points', 0))
        from (select level, stars from won where player = $1 order by level)
        """, row => row.GetString(0), playerId)!;

    /// <summary>
    /// Number of won levels, and total number of their stars. Neither ever decreases. So as long as both stay the same, no level has changed.
    /// </summary>
    public (int Levels, int Stars) GetWinTotals(int playerId) =>
        file.QueryFirst("select count(*), total(stars) from won where player = $1", row => (row.GetInt32(0), row.GetInt32(1)), playerId);

    /// <summary>Highest won level; 0 if there is none.</summary>
    public int GetHighestWonLevel(int playerId) =>
        file.QueryFirst("select max(level) from won where player = $1", row => row.IsDBNull(0) ? 0 : row.GetInt32(0), playerId);

    /// <summary>Records that the player has won a level. If they have won it before, the higher number of stars counts.</summary>
    public void AddWonLevel(int playerId, int level, int stars) =>
        file.Execute("insert into won(player, level, stars) values($1, $2, $3) on conflict do update set stars = max(stars, excluded.stars)",
            playerId, level, stars);

    /// <summary>Records that the player has won the daily challenge of this day.</summary>
    /// <returns>False if the player has won it before.</returns>
    public bool TryAddWonDailyChallenge(int playerId, DateOnly day) =>
        file.Execute("insert or ignore into day(player, date) values($1, $2)", playerId, day) > 0;

    public int CountWonDailyChallenges(int playerId, int year, int month) => file.QueryFirst(
        "select count(*) from day where player = $1 and date like $2", row => row.GetInt32(0), playerId, $"{year:0000}-{month:00}-%");

    /// <summary>Dates of the won daily challenges, as yyyy-MM-dd.</summary>
    public List<string> GetWonDailyChallenges(int playerId) =>
        file.QueryAll("select date from day where player = $1 order by date", row => row.GetString(0), playerId);

    public void SaveLevelFeedback(int playerId, int level, bool isLiked) =>
        file.Execute("insert or replace into rating(player, level, liked) values($1, $2, $3)", playerId, level, isLiked);
}
