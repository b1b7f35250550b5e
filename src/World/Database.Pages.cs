namespace Morvane.World;

// Queries for the web pages on which players see their own data, and can delete their account.
internal sealed partial class Database
{
    /// <summary>
    /// Headings on the player's web page, each with the SQL query for the data below it. Tokens are left out, as they give access to the account.
    /// Stored responses are left out, as they contain nothing new.
    /// </summary>
    private static readonly (string Heading, string Query)[] _playerDataQueries =
    [
        ("last visit", "select seen || ' UTC' from player where id = $1"),
        ("device", "select device from player where id = $1 and device != ''"),
        ("accounts", "select provider || ' ' || subject from identity where player = $1"),
        ("levels", "select level || ': ' || stars from won where player = $1 order by level"),
        ("ratings", "select level || ': ' || iif(liked, '+', '-') from rating where player = $1 order by level"),
        ("days", "select date from day where player = $1 order by date"),
        ("purchases", "select item || ' ' || time from purchase where player = $1 order by time"),
        ("tournaments", "select date('0001-01-01', tournament || ' days') || ': ' || tiles from score where player = $1 order by tournament"),
        ("wisdom by month", """
            select printf('%d-%02d: %d', (month - 1) / 12, (month - 1) % 12 + 1, wisdom) from wisdom where player = $1 and month > 0 order by month
            """),
        ("friends", "select friend from friend where inviter = $1"),
        ("invited by", "select inviter from friend where friend = $1 and inviter > 0"),
    ];

    public IEnumerable<(string Heading, List<string> Rows)> GetPlayerData(int playerId) =>
        _playerDataQueries.Select(one => (one.Heading, QueryAll(one.Query, row => row.GetString(0), playerId)));

    /// <param name="keyDigest">Digest of the token that gives access to the player's web pages.</param>
    public void SetWebAccessKey(int playerId, string keyDigest) =>
        Execute("insert into page_key(player, key) values($1, $2) on conflict do update set key = $2 where key != $2", playerId, keyDigest);

    public bool IsWebAccessKeyValid(int playerId, string keyDigest) =>
        QueryFirst("select 1 from page_key where player = $1 and key = $2", _ => true, playerId, keyDigest);

    /// <summary>Plans the deletion of an account. If the deletion is already planned, its date stays the same.</summary>
    public void ScheduleDeletion(int playerId, DateTime time) => Execute("insert or ignore into leaving(player, time) values($1, $2)", playerId, Format(time));

    public void CancelDeletion(int playerId) => Execute("delete from leaving where player = $1", playerId);

    public DateTime? FindDeletionTime(int playerId) =>
        QueryFirst<DateTime?>("select time from leaving where player = $1", row => ParseTime(row.GetString(0)), playerId);

    /// <summary>Id of the player whose deletion has been due for the longest time; 0 if no deletion is due.</summary>
    public int FindPlayerIdToDelete(DateTime now) =>
        QueryFirst("select player from leaving where time <= $1 order by time limit 1", row => row.GetInt32(0), Format(now));

    public void PostponeDeletion(int playerId, DateTime time) => Execute("update leaving set time = $2 where player = $1", playerId, Format(time));
}
