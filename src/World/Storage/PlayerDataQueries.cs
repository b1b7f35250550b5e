namespace Morvane.World.Storage;

/// <summary>Reads a player's data from all tables, for the web page on which players see their own data.</summary>
internal sealed class PlayerDataQueries(DataFile file)
{
    /// <summary>
    /// Headings on the player's web page, each with the SQL query for the data below it. Tokens are left out, as they give access to the account.
    /// Stored responses are left out, as they contain nothing new.
    /// </summary>
    private static readonly (string Heading, string Query)[] _queries =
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

    public IEnumerable<(string Heading, List<string> Rows)> Run(int playerId) =>
        _queries.Select(one => (one.Heading, file.QueryAll(one.Query, row => row.GetString(0), playerId)));
}
