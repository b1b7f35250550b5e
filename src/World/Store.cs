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
internal sealed partial class Store : IDisposable
{
    private readonly SqliteConnection _file;
    private readonly Dictionary<string, SqliteCommand> _commands = [];
    private readonly bool _atHome;
    private SafeFileHandle? _log;

    /// <summary>
    /// True after flushing the database's log has failed. The operating system reports that only once, and may never write the lost part. SQLite
    /// couldn't read anything after the gap, so the log has to be transferred to the database file before it is used again.
    /// </summary>
    private bool _mayLackPages;

    private const int PageSize = 4096;
    private long _pages;

    /// <summary>Bytes by which the file has grown since the start.</summary>
    public long Grown { get; private set; }

    /// <summary>True if there is something to commit.</summary>
    public bool HasWork { get; private set; }

    // Accounts and tokens.

    /// <summary>Returns an unused id. Ids of deleted players aren't used again, as clubs and rankings may still contain them.</summary>
    public int NextPlayer(int first) => Math.Max(first, 1 + One(
        "select max(id) from (select max(id) as id from player union all select max(player) from ended)", row => row.IsDBNull(0) ? 0 : row.GetInt32(0)));

    /// <param name="token">Digest of the access token. Tokens and device ids are only stored as digests.</param>
    public void AddPlayer(Player player, string token, string? device, DateTime now) =>
        Do("insert into player(id, token, device, seen, state) values($1, $2, $3, $4, $5)", player.id, token, device, Text(now), Json.Write(player));

    /// <summary>
    /// Deletes the player's rows from all tables with a column "player". Only revoked tokens remain, so that games that still use one can be told
    /// that the account is gone.
    /// </summary>
    public void DeletePlayer(int player)
    {
        EndKeys(player);
        foreach (var table in All("""
            select one.name from sqlite_schema one join pragma_table_info(one.name) part
            where one.type = 'table' and part.name = 'player' and one.name != 'ended'
            """, row => row.GetString(0)))
            Do($"delete from {table} where player = $1", player);
        Do("delete from player where id = $1", player);
    }

    /// <summary>Digests of the account's access token, and of a temporary token that was offered to a new player on the same device.</summary>
    public (string Token, string? Offer, DateTime OfferEnds, DateTime Seen)? TokensOf(int player) => One<(string, string?, DateTime, DateTime)?>(
        "select token, offer, offer_ends, seen from player where id = $1",
        row => (row.GetString(0), row.IsDBNull(1) ? null : row.GetString(1), row.IsDBNull(2) ? default : Time(row.GetString(2)), Time(row.GetString(3))),
        player);

    public void ReplaceToken(int player, string token)
    {
        EndKeys(player, but: token);
        Do("update player set token = $2, offer = null, offer_ends = null where id = $1", player, token);
    }

    /// <summary>
    /// Revokes the player's tokens. They are remembered, so that a game that still uses one can be told that it is no longer valid.
    /// </summary>
    private void EndKeys(int player, string but = "") => Do("""
        insert or ignore into ended(player, token) select id, token from player where id = $1 and token != $2
            union select id, offer from player where id = $1 and offer != $2
        """, player, but);

    private void EndOffer(int player)
    {
        Do("insert or ignore into ended(player, token) select id, offer from player where id = $1 and offer is not null", player);
        Do("update player set offer = null, offer_ends = null where id = $1", player);
    }

    /// <summary>Assigns a player to another device. The account is no longer offered to new players on the previous one.</summary>
    /// <param name="began">
    /// When the player was registered. An earlier account that was offered to them at that time, and wasn't used since, is assigned to the new
    /// device as well.
    /// </param>
    public void MoveTo(int player, string device, DateTime began)
    {
        if (One("select device from player where id = $1", row => row.IsDBNull(0) ? null : row.GetString(0), player) is var former && former == device)
            return;
        EndOffer(player);
        Do("update player set device = $2 where id = $1 or device = $3 and offer is not null and seen <= $4", player, device, former, Text(began));
    }

    public void MoveToDeviceOf(int player, int other) =>
        Do("update player set device = (select device from player where id = $2) where id = $1", player, other);

    public bool HasEnded(int player, string token) => One("select 1 from ended where player = $1 and token = $2", _ => true, player, token);

    public void Offer(int player, string token, DateTime ends)
    {
        EndOffer(player);
        Do("update player set offer = $2, offer_ends = $3 where id = $1", player, token, Text(ends));
    }

    /// <param name="player">A new player, to whom an earlier account on the same device was offered.</param>
    public void RenewOffer(int player, DateTime ends) =>
        Do("update player set offer_ends = $2 where offer is not null and id != $1 and device = (select device from player where id = $1)", player, Text(ends));

    public void Seen(int player, DateTime now) => Do("update player set seen = $2 where id = $1", player, Text(now));

    /// <summary>The player who has logged in last on this device, among those who have won at least one level. 0 if there is none.</summary>
    public int PlayerOn(string device) => One(
        "select id from player where device = $1 and exists(select 1 from won where player = id) order by seen desc, id desc limit 1",
        row => row.GetInt32(0), device);

    public string? StateOf(int player) => One("select state from player where id = $1", row => row.GetString(0), player);
    public void SaveState(int player, string state) => Do("update player set state = $2 where id = $1", player, state);

    // Progress.

    public List<(int Level, int Stars)> Wins(int player) =>
        All("select level, stars from won where player = $1 order by level", row => (row.GetInt32(0), row.GetInt32(1)), player);

    /// <summary>Won levels, as JSON for the response. There can be thousands, and SQLite creates the JSON several times as fast as .NET.</summary>
    public string WinsAsJson(int player) => One("""
        select json_group_array(json_object('level', level, 'stars', stars, 'points', 0))
        from (select level, stars from won where player = $1 order by level)
        """, row => row.GetString(0), player)!;

    /// <summary>Number of won levels, and of all their stars. Neither ever decreases, so equal numbers mean that nothing has changed.</summary>
    public (int Levels, int Stars) CountWins(int player) =>
        One("select count(*), total(stars) from won where player = $1", row => (row.GetInt32(0), row.GetInt32(1)), player);

    /// <summary>Highest won level; 0 if there is none.</summary>
    public int LastWin(int player) => One("select max(level) from won where player = $1", row => row.IsDBNull(0) ? 0 : row.GetInt32(0), player);

    public void Win(int player, IEnumerable<(int Level, int Stars)> levels)
    {
        foreach (var (level, stars) in levels)
            Do("insert into won(player, level, stars) values($1, $2, $3) on conflict do update set stars = max(stars, excluded.stars)", player, level, stars);
    }

    /// <returns>False if the day was already won.</returns>
    public bool WinDay(int player, DateOnly day) => Do("insert or ignore into day(player, date) values($1, $2)", player, Text(day)) > 0;

    public int DaysWon(int player, int year, int month) =>
        One("select count(*) from day where player = $1 and date like $2", row => row.GetInt32(0), player, $"{Text(new DateOnly(year, month, 1))[..8]}%");

    /// <summary>Dates of the won daily challenges, as yyyy-MM-dd.</summary>
    public List<string> WonDays(int player) => All("select date from day where player = $1 order by date", row => row.GetString(0), player);

    public void Rate(int player, int level, bool liked) =>
        Do("insert or replace into rating(player, level, liked) values($1, $2, $3)", player, level, liked ? 1 : 0);

    // Sign-ins, purchases.

    /// <summary>The player linked to a sign-in; 0 if there is none.</summary>
    public int OwnerOf(string provider, string subject) =>
        One("select player from identity where provider = $1 and subject = $2", row => row.GetInt32(0), provider, subject);

    public bool HasIdentity(int player) => One("select 1 from identity where player = $1", _ => true, player);

    public void AddIdentity(string provider, string subject, int player) =>
        Do("insert or ignore into identity(provider, subject, player) values($1, $2, $3)", provider, subject, player);

    public void RemoveIdentity(string provider, int player) => Do("delete from identity where provider = $1 and player = $2", provider, player);

    /// <summary>Random key for signatures. It is created at the first call, and only stored in this file.</summary>
    public byte[] Secret()
    {
        if (One("select bytes from secret", row => row.GetFieldValue<byte[]>(0)) is { } known)
            return known;
        var made = RandomNumberGenerator.GetBytes(32);
        Do("insert into secret(bytes) values($1)", made);
        return made;
    }

    /// <returns>False if the transaction is already known.</returns>
    public bool AddPurchase(int player, string transaction, string item, DateTime now) =>
        Do("insert or ignore into purchase(transaction_id, player, item, time) values($1, $2, $3, $4)", transaction, player, item, Text(now)) > 0;

    // Downtime of the server.

    /// <summary>When the server last ran, and its total downtime in seconds.</summary>
    public (DateTime Last, long Rested)? Rest =>
        One<(DateTime, long)?>("select last, all_seconds from rest", row => (Time(row.GetString(0)), row.GetInt64(1)));

    public void NoteRest(DateTime last, long rested)
    {
        if (Do("update rest set last = $1, all_seconds = $2", Text(last), rested) == 0)
            Do("insert into rest(last, all_seconds) values($1, $2)", Text(last), rested);
    }

    // Access to the file.

    /// <returns>Number of changed rows.</returns>
    private int Do(string sql, params ReadOnlySpan<object?> values) => Command(sql, values).ExecuteNonQuery();

    private T? One<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        using var rows = Command(sql, values).ExecuteReader();
        return rows.Read() ? read(rows) : default;
    }

    private List<T> All<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        using var rows = Command(sql, values).ExecuteReader();
        var all = new List<T>();
        while (rows.Read())
            all.Add(read(rows));
        return all;
    }

    private static string Text(DateOnly day) => day.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
    private static string Text(DateTime time) => time.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);
    private static DateTime Time(string text) =>
        DateTime.ParseExact(text, "yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal);

    private SqliteCommand Command(string sql, ReadOnlySpan<object?> values)
    {
        if (!HasWork)
        {
            HasWork = true;
            Command("begin", []).ExecuteNonQuery();
        }
        if (!_commands.TryGetValue(sql, out var command))
        {
            _commands[sql] = command = _file.CreateCommand();
            command.CommandText = sql;
            for (var i = 0; i < values.Length; i++)
                command.Parameters.Add(new SqliteParameter { ParameterName = $"${i + 1}" });
        }
        for (var i = 0; i < values.Length; i++)
            command.Parameters[i].Value = values[i] ?? DBNull.Value;
        return command;
    }

    /// <summary>Sets a savepoint for <see cref="UndoSinceMark"/>.</summary>
    public void Mark() => Do("savepoint request");

    public void KeepSinceMark()
    {
        Do("release request");
        var pages = One("pragma page_count", row => row.GetInt64(0));
        if (_pages > 0 && pages > _pages)
            Grown += PageSize * (pages - _pages);
        _pages = pages;
    }

    /// <returns>False if SQLite has already undone all changes since the last commit, as it does if the disk is full.</returns>
    public bool UndoSinceMark()
    {
        if (!HasTransaction)
            return HasWork = false;
        Do("rollback to request; release request");
        return true;
    }

    /// <summary>Whether the error means that the file can't be written now, or is damaged. The same request may succeed later.</summary>
    public static bool IsFaultOfFile(Exception error) => error is IOException || error is SqliteException
    {
        SqliteErrorCode: raw.SQLITE_BUSY or raw.SQLITE_LOCKED or raw.SQLITE_READONLY or raw.SQLITE_IOERR or raw.SQLITE_FULL or raw.SQLITE_CANTOPEN
            or raw.SQLITE_CORRUPT
    };

    private bool HasTransaction => raw.sqlite3_get_autocommit(_file.Handle) == 0;

    /// <summary>Saves all changes. They then survive a crash of the program, and after <see cref="Flush"/> also one of the machine.</summary>
    /// <exception cref="SqliteException">Saving has failed. If <see cref="HasWork"/> is still true, the next commit tries again.</exception>
    public void Commit()
    {
        if (HasWork)
            try
            {
                Do("commit");
            }
            finally
            {
                HasWork = HasTransaction;
            }
        if (!_mayLackPages)
            return;
        if (Ask(_file, "pragma wal_checkpoint(truncate)") is not "0")
            throw new IOException("Another program is reading the data file");
        _mayLackPages = false;
    }

    /// <summary>Waits until the disk has physically written what was committed. The server can process further requests meanwhile.</summary>
    public void Flush()
    {
        if (_atHome)
            return;
        _log ??= File.OpenHandle($"{_file.DataSource}-wal", FileMode.Open, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete);
        try
        {
            Disk.Flush(_log);
        }
        catch (IOException)
        {
            _mayLackPages = true;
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
            _log?.Dispose();
            foreach (var command in _commands.Values)
                command.Dispose();
            _file.Dispose();
        }
    }
}
