using System.Globalization;
using System.Security.Cryptography;
using Microsoft.Data.Sqlite;
using Microsoft.Win32.SafeHandles;
using Morvane.Base;
using SQLitePCL;

namespace Morvane.World;

/// <summary>
/// The server's data file, and all SQL. Everything runs in one open transaction: queries see all earlier changes, and a commit saves everything
/// since the last one.
/// </summary>
internal sealed partial class Database : IDisposable
{
    private readonly SqliteConnection _connection;
    private readonly Dictionary<string, SqliteCommand> _commandsBySql = [];
    private readonly bool _isForBuiltInServer;
    private SafeFileHandle? _logFile;

    /// <summary>
    /// Whether flushing the write-ahead log to disk has failed. The operating system reports the error only once, and may never write the lost pages.
    /// After a crash, SQLite would ignore all later pages of the log, too. So a checkpoint must copy the log to the database file before the log is
    /// used again.
    /// </summary>
    private bool _logFlushFailed;

    private const int PageSize = 4096;
    private long _pageCount;

    /// <summary>Number of bytes by which the data file has grown since the server was started.</summary>
    public long DatabaseGrowthInBytes { get; private set; }

    /// <summary>Whether there is something to commit.</summary>
    public bool NeedsCommit { get; private set; }

    // Accounts and tokens.

    /// <summary>Returns an unused id. Ids of deleted players aren't used again, as clubs and rankings may still contain them.</summary>
    public int GetUnusedPlayerId(int firstId) => Math.Max(firstId, 1 + QueryFirst(
        "select max(id) from (select max(id) as id from player union all select max(player) from ended)", row => row.IsDBNull(0) ? 0 : row.GetInt32(0)));

    /// <param name="tokenDigest">Digest of the access token. Tokens and device ids are only stored as digests.</param>
    public void AddPlayer(Player player, string tokenDigest, string? deviceDigest, DateTime now) =>
        Execute("insert into player(id, token, device, seen, state) values($1, $2, $3, $4, $5)",
            player.id, tokenDigest, deviceDigest, Format(now), Json.Write(player));

    /// <summary>
    /// Deletes the player's rows from all tables with a column "player". Only the revoked tokens remain. If a game still uses one, the server can then
    /// respond that the account is gone.
    /// </summary>
    public void DeletePlayer(int playerId)
    {
        RevokeTokens(playerId);
        foreach (var table in QueryAll("""
            select one.name from sqlite_schema one join pragma_table_info(one.name) part
            where one.type = 'table' and part.name = 'player' and one.name != 'ended'
            """, row => row.GetString(0)))
            Execute($"delete from {table} where player = $1", playerId);
        Execute("delete from player where id = $1", playerId);
    }

    /// <summary>
    /// Digests of the account's access token, and of the temporary token with which a new player on the same device can switch to the account. Also
    /// returns when the temporary token expires, and when the account last logged in.
    /// </summary>
    public (string Token, string? TemporaryToken, DateTime TemporaryTokenExpiryTime, DateTime LastLoginTime)? FindTokens(int playerId) =>
        QueryFirst<(string, string?, DateTime, DateTime)?>(
            "select token, offer, offer_ends, seen from player where id = $1",
            row => (row.GetString(0), row.IsDBNull(1) ? null : row.GetString(1),
                row.IsDBNull(2) ? default : ParseTime(row.GetString(2)), ParseTime(row.GetString(3))),
            playerId);

    public void ReplaceToken(int playerId, string tokenDigest)
    {
        RevokeTokens(playerId, exceptTokenDigest: tokenDigest);
        Execute("update player set token = $2, offer = null, offer_ends = null where id = $1", playerId, tokenDigest);
    }

    /// <summary>
    /// Revokes all tokens of the player, except for the given one. Revoked tokens remain in the database, so that the server can distinguish them from
    /// tokens that were never valid.
    /// </summary>
    /// <param name="exceptTokenDigest">Digest of the token that stays valid; empty to revoke all.</param>
    private void RevokeTokens(int playerId, string exceptTokenDigest = "") => Execute("""
        insert or ignore into ended(player, token) select id, token from player where id = $1 and token != $2
            union select id, offer from player where id = $1 and offer != $2
        """, playerId, exceptTokenDigest);

    private void RevokeTemporaryToken(int playerId)
    {
        Execute("insert or ignore into ended(player, token) select id, offer from player where id = $1 and offer is not null", playerId);
        Execute("update player set offer = null, offer_ends = null where id = $1", playerId);
    }

    /// <summary>Assigns a player to another device. Their account is then only offered to new players on that device.</summary>
    /// <param name="registrationTime">
    /// When the player registered. If an earlier account was offered to the player, and hasn't been used since then, that account moves to the new
    /// device, too.
    /// </param>
    public void MovePlayerToDevice(int playerId, string deviceDigest, DateTime registrationTime)
    {
        if (QueryFirst("select device from player where id = $1", row => row.IsDBNull(0) ? null : row.GetString(0), playerId) is var previousDevice
            && previousDevice == deviceDigest)
            return;
        RevokeTemporaryToken(playerId);
        Execute("update player set device = $2 where id = $1 or device = $3 and offer is not null and seen <= $4",
            playerId, deviceDigest, previousDevice, Format(registrationTime));
    }

    /// <summary>Assigns a player to the device of another player.</summary>
    public void MovePlayerToDeviceOf(int playerId, int otherPlayerId) =>
        Execute("update player set device = (select device from player where id = $2) where id = $1", playerId, otherPlayerId);

    public bool IsTokenRevoked(int playerId, string tokenDigest) =>
        QueryFirst("select 1 from ended where player = $1 and token = $2", _ => true, playerId, tokenDigest);

    /// <summary>Stores a temporary token with which a new player on the same device can switch to this account.</summary>
    /// <param name="tokenDigest">Digest of the token.</param>
    public void SaveTemporaryToken(int playerId, string tokenDigest, DateTime expiryTime)
    {
        RevokeTemporaryToken(playerId);
        Execute("update player set offer = $2, offer_ends = $3 where id = $1", playerId, tokenDigest, Format(expiryTime));
    }

    /// <summary>Extends the temporary tokens with which a new player can switch to earlier accounts on the same device.</summary>
    public void ExtendTemporaryTokens(int newPlayerId, DateTime expiryTime) =>
        Execute("update player set offer_ends = $2 where offer is not null and id != $1 and device = (select device from player where id = $1)",
            newPlayerId, Format(expiryTime));

    public void SaveLoginTime(int playerId, DateTime now) => Execute("update player set seen = $2 where id = $1", playerId, Format(now));

    /// <summary>Id of the player who logged in last on this device; 0 if there is none. Players who haven't won a level are ignored.</summary>
    public int FindPlayerIdByDevice(string deviceDigest) => QueryFirst(
        "select id from player where device = $1 and exists(select 1 from won where player = id) order by seen desc, id desc limit 1",
        row => row.GetInt32(0), deviceDigest);

    /// <summary>The whole <see cref="Player"/> as JSON; null if there is no player with this id.</summary>
    public string? FindPlayerState(int playerId) => QueryFirst("select state from player where id = $1", row => row.GetString(0), playerId);
    public void SavePlayerState(int playerId, string state) => Execute("update player set state = $2 where id = $1", playerId, state);

    // Progress.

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

    public void AddWonLevels(int playerId, IEnumerable<(int Level, int Stars)> levels)
    {
        foreach (var (level, stars) in levels)
            Execute("insert into won(player, level, stars) values($1, $2, $3) on conflict do update set stars = max(stars, excluded.stars)",
                playerId, level, stars);
    }

    /// <summary>Records that the player has won the daily challenge of this day.</summary>
    /// <returns>False if the player has won it before.</returns>
    public bool TryAddWonDailyChallenge(int playerId, DateOnly day) =>
        Execute("insert or ignore into day(player, date) values($1, $2)", playerId, Format(day)) > 0;

    public int CountWonDailyChallenges(int playerId, int year, int month) =>
        QueryFirst("select count(*) from day where player = $1 and date like $2",
            row => row.GetInt32(0), playerId, $"{Format(new DateOnly(year, month, 1))[..8]}%");

    /// <summary>Dates of the won daily challenges, as yyyy-MM-dd.</summary>
    public List<string> GetWonDailyChallenges(int playerId) =>
        QueryAll("select date from day where player = $1 order by date", row => row.GetString(0), playerId);

    public void SaveLevelFeedback(int playerId, int level, bool isLiked) =>
        Execute("insert or replace into rating(player, level, liked) values($1, $2, $3)", playerId, level, isLiked ? 1 : 0);

    // Apple and Google accounts, purchases.

    /// <summary>Id of the player who is linked to this Apple or Google account; 0 if there is none.</summary>
    public int FindPlayerIdByIdentity(string provider, string subject) =>
        QueryFirst("select player from identity where provider = $1 and subject = $2", row => row.GetInt32(0), provider, subject);

    public bool HasLinkedIdentity(int playerId) => QueryFirst("select 1 from identity where player = $1", _ => true, playerId);

    public void AddIdentity(string provider, string subject, int playerId) =>
        Execute("insert or ignore into identity(provider, subject, player) values($1, $2, $3)", provider, subject, playerId);

    public void RemoveIdentity(string provider, int playerId) => Execute("delete from identity where provider = $1 and player = $2", provider, playerId);

    /// <summary>Random key for the signatures of identity tokens. The first call creates the key and stores it in the database.</summary>
    public byte[] GetOrCreateSigningKey()
    {
        if (QueryFirst("select bytes from secret", row => row.GetFieldValue<byte[]>(0)) is { } known)
            return known;
        var key = RandomNumberGenerator.GetBytes(32);
        Execute("insert into secret(bytes) values($1)", key);
        return key;
    }

    /// <returns>False if the transaction is already known.</returns>
    public bool TryAddPurchase(int playerId, string transactionId, string item, DateTime now) =>
        Execute("insert or ignore into purchase(transaction_id, player, item, time) values($1, $2, $3, $4)", transactionId, playerId, item, Format(now)) > 0;

    // Downtime of the server.

    /// <summary>When the server last ran, and its total downtime before that in seconds. Null if nothing was saved yet.</summary>
    public (DateTime LastRunTime, long DowntimeSeconds)? SavedDowntime =>
        QueryFirst<(DateTime, long)?>("select last, all_seconds from rest", row => (ParseTime(row.GetString(0)), row.GetInt64(1)));

    public void SaveDowntime(DateTime lastRunTime, long totalSeconds)
    {
        if (Execute("update rest set last = $1, all_seconds = $2", Format(lastRunTime), totalSeconds) == 0)
            Execute("insert into rest(last, all_seconds) values($1, $2)", Format(lastRunTime), totalSeconds);
    }

    // Access to the file.

    /// <returns>Number of changed rows.</returns>
    private int Execute(string sql, params ReadOnlySpan<object?> values) => PrepareCommand(sql, values).ExecuteNonQuery();

    private T? QueryFirst<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        using var rows = PrepareCommand(sql, values).ExecuteReader();
        return rows.Read() ? read(rows) : default;
    }

    private List<T> QueryAll<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        using var rows = PrepareCommand(sql, values).ExecuteReader();
        var all = new List<T>();
        while (rows.Read())
            all.Add(read(rows));
        return all;
    }

    private static string Format(DateOnly day) => day.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
    private static string Format(DateTime time) => time.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);
    private static DateTime ParseTime(string text) =>
        DateTime.ParseExact(text, "yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal);

    private SqliteCommand PrepareCommand(string sql, ReadOnlySpan<object?> values)
    {
        if (!NeedsCommit)
        {
            NeedsCommit = true;
            PrepareCommand("begin", []).ExecuteNonQuery();
        }
        if (!_commandsBySql.TryGetValue(sql, out var command))
        {
            _commandsBySql[sql] = command = _connection.CreateCommand();
            command.CommandText = sql;
            for (var i = 0; i < values.Length; i++)
                command.Parameters.Add(new SqliteParameter { ParameterName = $"${i + 1}" });
        }
        for (var i = 0; i < values.Length; i++)
            command.Parameters[i].Value = values[i] ?? DBNull.Value;
        return command;
    }

    /// <summary>Sets a savepoint for <see cref="TryRollBackToSavepoint"/>.</summary>
    public void SetSavepoint() => Execute("savepoint request");

    public void ReleaseSavepoint()
    {
        Execute("release request");
        var pages = QueryFirst("pragma page_count", row => row.GetInt64(0));
        if (_pageCount > 0 && pages > _pageCount)
            DatabaseGrowthInBytes += PageSize * (pages - _pageCount);
        _pageCount = pages;
    }

    /// <returns>False if SQLite has already undone all changes since the last commit. It does that if the disk is full, for example.</returns>
    public bool TryRollBackToSavepoint()
    {
        if (!HasTransaction)
            return NeedsCommit = false;
        Execute("rollback to request; release request");
        return true;
    }

    /// <summary>Whether the error means that the file can't be written now, or is damaged. The same request may succeed later.</summary>
    public static bool IsDataFileError(Exception error) => error is IOException || error is SqliteException
    {
        SqliteErrorCode: raw.SQLITE_BUSY or raw.SQLITE_LOCKED or raw.SQLITE_READONLY or raw.SQLITE_IOERR or raw.SQLITE_FULL or raw.SQLITE_CANTOPEN
            or raw.SQLITE_CORRUPT
    };

    private bool HasTransaction => raw.sqlite3_get_autocommit(_connection.Handle) == 0;

    /// <summary>
    /// Saves all changes. They then survive a crash of the program. After <see cref="Flush"/>, they also survive a crash of the machine.
    /// </summary>
    /// <exception cref="SqliteException">Saving has failed. If <see cref="NeedsCommit"/> is still true, the next commit tries again.</exception>
    public void Commit()
    {
        if (NeedsCommit)
            try
            {
                Execute("commit");
            }
            finally
            {
                NeedsCommit = HasTransaction;
            }
        if (!_logFlushFailed)
            return;
        if (ExecuteScalar(_connection, "pragma wal_checkpoint(truncate)") is not "0")
            throw new IOException("Another program is reading the data file");
        _logFlushFailed = false;
    }

    /// <summary>Waits until all committed changes are physically on the disk. Meanwhile, the server can process further requests.</summary>
    public void Flush()
    {
        if (_isForBuiltInServer)
            return;
        _logFile ??= File.OpenHandle($"{_connection.DataSource}-wal", FileMode.Open, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete);
        try
        {
            Disk.Flush(_logFile);
        }
        catch (IOException)
        {
            _logFlushFailed = true;
            throw;
        }
    }

    public void Dispose()
    {
        try
        {
            Commit();
        }
        finally
        {
            _logFile?.Dispose();
            foreach (var command in _commandsBySql.Values)
                command.Dispose();
            _connection.Dispose();
        }
    }
}
