using System.Globalization;
using Microsoft.Data.Sqlite;
using Microsoft.Win32.SafeHandles;
using Morvane.Base;
using SQLitePCL;

namespace Morvane.World.Storage;

/// <summary>
/// The server's data file. Everything runs in one open transaction: queries see all earlier changes, and a commit saves everything since the last one.
/// </summary>
internal sealed class DataFile : IDisposable
{
    private const int PageSize = 4096;

    private readonly SqliteConnection _connection;
    private readonly Dictionary<string, SqliteCommand> _commandsBySql = [];
    private readonly bool _isForBuiltInServer;

    /// <summary>Number of pages in the data file after the last request; 0 before the first one.</summary>
    private long _pageCount;

    /// <summary>The write-ahead log of the data file. Opened when it is first flushed.</summary>
    private SafeFileHandle? _logFile;

    /// <summary>
    /// Whether flushing the write-ahead log to disk has failed. The operating system reports the error only once, and may never write the lost pages.
    /// After a crash, SQLite would ignore all later pages of the log, too. So a checkpoint must copy the log to the database file before the log is
    /// used again.
    /// </summary>
    private bool _logFlushFailed;

    /// <param name="path">Created if it doesn't exist.</param>
    /// <param name="isForBuiltInServer">
    /// True for the built-in server. If its file is damaged, the file is moved aside and replaced by a new one, as the game's own files contain
    /// everything. For the same reason, the file needn't survive a power failure.
    /// </param>
    /// <exception cref="DataFileException">The file can't be used, and wasn't changed.</exception>
    public DataFile(string path, bool isForBuiltInServer)
    {
        _isForBuiltInServer = isForBuiltInServer;
        _connection = DataFileOpener.Open(path, isForBuiltInServer);
    }

    /// <summary>Number of bytes by which the file has grown since the server was started.</summary>
    public long GrowthInBytes { get; private set; }

    /// <summary>Whether there is something to commit.</summary>
    public bool NeedsCommit { get; private set; }

    private bool HasTransaction => raw.sqlite3_get_autocommit(_connection.Handle) == 0;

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

    /// <summary>Whether the error means that the file can't be written now, or is damaged. The same request may succeed later.</summary>
    public static bool IsFileError(Exception error) =>
        IsWriteBlocked(error) || error is IOException or SqliteException { SqliteErrorCode: raw.SQLITE_IOERR or raw.SQLITE_CORRUPT };

    /// <summary>
    /// Whether the error means that nothing can be written to the file now. False if a part of the file is damaged or unreadable, as work with other data
    /// can still succeed.
    /// </summary>
    public static bool IsWriteBlocked(Exception error) => error is SqliteException
    {
        SqliteErrorCode: raw.SQLITE_BUSY or raw.SQLITE_LOCKED or raw.SQLITE_READONLY or raw.SQLITE_FULL or raw.SQLITE_CANTOPEN,
    };

    /// <summary>Sets a savepoint for <see cref="TryRollBackToSavepoint"/>.</summary>
    public void SetSavepoint() => Execute("savepoint request");

    public void ReleaseSavepoint()
    {
        Execute("release request");
        var pageCount = QueryFirst("pragma page_count", row => row.GetInt64(0));
        if (_pageCount > 0 && pageCount > _pageCount)
            GrowthInBytes += PageSize * (pageCount - _pageCount);
        _pageCount = pageCount;
    }

    /// <returns>False if SQLite has already undone all changes since the last commit. It does that if the disk is full, for example.</returns>
    public bool TryRollBackToSavepoint()
    {
        if (!HasTransaction)
        {
            NeedsCommit = false;
            return false;
        }
        Execute("rollback to request; release request");
        return true;
    }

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
        if (_logFlushFailed)
            MoveLogToDatabase();
    }

    /// <summary>Copies the write-ahead log to the database file, and empties the log, so that it can be used again.</summary>
    private void MoveLogToDatabase()
    {
        var isBlocked = _connection.ExecuteScript("pragma wal_checkpoint(truncate)") != "0";
        if (isBlocked)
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

    /// <param name="values">Values of the parameters $1, $2 and so on. Times must be in UTC.</param>
    /// <returns>Number of changed rows.</returns>
    public int Execute(string sql, params ReadOnlySpan<object?> values) => PrepareCommand(sql, values).ExecuteNonQuery();

    /// <returns>Whether the query has any result.</returns>
    public bool Exists(string sql, params ReadOnlySpan<object?> values) => QueryFirst(sql, static _ => true, values);

    /// <param name="read">Reads a row. Must not run the same query again, as both would share one command.</param>
    /// <returns>The result of <paramref name="read"/> for the first row. If there is no row, the default value, such as 0 or null.</returns>
    public T? QueryFirst<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        using var rows = PrepareCommand(sql, values).ExecuteReader();
        return rows.Read() ? read(rows) : default;
    }

    public List<T> QueryAll<T>(string sql, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        using var rows = PrepareCommand(sql, values).ExecuteReader();
        var all = new List<T>();
        while (rows.Read())
            all.Add(read(rows));
        return all;
    }

    /// <summary>Begins a transaction if there is none, and returns a command with the given parameters. Commands are compiled once, and then reused.</summary>
    private SqliteCommand PrepareCommand(string sql, ReadOnlySpan<object?> values)
    {
        if (!NeedsCommit)
        {
            // Set this first, as Execute calls this method again.
            NeedsCommit = true;
            Execute("begin");
        }
        if (!_commandsBySql.TryGetValue(sql, out var command))
        {
            command = CreateCommand(sql, values.Length);
            _commandsBySql.Add(sql, command);
        }
        for (var i = 0; i < values.Length; i++)
            command.Parameters[i].Value = ConvertToSqlValue(values[i]);
        return command;
    }

    private SqliteCommand CreateCommand(string sql, int parameterCount)
    {
        var command = _connection.CreateCommand();
        command.CommandText = sql;
        for (var number = 1; number <= parameterCount; number++)
            command.Parameters.Add(new SqliteParameter { ParameterName = $"${number}" });
        return command;
    }

    /// <summary>Dates and times are stored as text that sorts by time.</summary>
    private static object ConvertToSqlValue(object? value) => value switch
    {
        null => DBNull.Value,
        DateTime time => time.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture),
        DateOnly day => day.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture),
        _ => value,
    };

    /// <summary>Reads a stored time from a row of a query.</summary>
    /// <returns>The time in UTC.</returns>
    public static DateTime ReadTime(SqliteDataReader row, int column) => DateTime.ParseExact(
        row.GetString(column), "yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal);
}
