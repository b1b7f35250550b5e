using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Morvane.World.Storage;

/// <summary>Thrown if the server can't use its data file. The message tells the server operator what to do.</summary>
public sealed class DataFileException(string message) : Exception(message);

/// <summary>Opens the data file. A damaged file is never changed.</summary>
internal static class DataFileOpener
{
    /// <summary>
    /// SQLite's error codes for damaged files. Other errors, such as a full disk or a locked file, don't mean that the file is damaged.
    /// </summary>
    private const int CorruptErrorCode = 11, NotADatabaseErrorCode = 26;

    /// <summary>Seconds to wait if another program has locked the file. Meanwhile, all players have to wait for their responses.</summary>
    private const int LockTimeoutSeconds = 2;

    /// <inheritdoc cref="DataFile(string, bool)"/>
    public static SqliteConnection Open(string path, bool isForBuiltInServer)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        try
        {
            if (!isForBuiltInServer)
                PrepareFile(path);
            return OpenConnection(path, isForBuiltInServer);
        }
        catch (SqliteException error) when (error.SqliteErrorCode is CorruptErrorCode or NotADatabaseErrorCode)
        {
            if (!isForBuiltInServer)
                throw CreateDamagedFileException(path);
            File.Move(path, $"{path}.damaged", overwrite: true);
            File.Delete($"{path}-wal");
            File.Delete(GetSharedMemoryPath(path));
            return OpenConnection(path, isForBuiltInServer);
        }
    }

    /// <summary>Creates the file if it doesn't exist, and deletes a dangerous file that a killed server may have left beside it.</summary>
    private static void PrepareFile(string path)
    {
        // Don't treat an empty file as a new one. It may be a restored backup that couldn't be written because the disk was full.
        if (new FileInfo(path) is { Exists: true, Length: 0 })
            throw CreateDamagedFileException(path);
        if (!File.Exists(path))
            CreateDatabase(path);
        // The shared memory file may use copy-on-write, which is dangerous, see NoCopyOnWriteFile. Open and close the database, so that SQLite deletes
        // the file. Never call UsesCopyOnWrite while the database is in use: the method opens and closes the file, which releases all locks that SQLite
        // holds on the file in this process.
        if (NoCopyOnWriteFile.UsesCopyOnWrite(GetSharedMemoryPath(path)))
            OpenConnection(path, isForBuiltInServer: false).Dispose();
    }

    private static void CreateDatabase(string path)
    {
        // Create the file under another name first. Otherwise, an incomplete file would remain if the program is killed.
        var temporaryPath = $"{path}.new";
        // Delete the files of an earlier attempt, which may have been interrupted.
        File.Delete(temporaryPath);
        File.Delete($"{temporaryPath}-wal");
        OpenConnection(temporaryPath, isForBuiltInServer: false).Dispose();
        // Delete the log of an earlier database, if it is still there. Otherwise, SQLite would apply it to the new database.
        File.Delete($"{path}-wal");
        File.Move(temporaryPath, path);
    }

    private static DataFileException CreateDamagedFileException(string path) => new(
        $"{path} is damaged. Move it away, and {Path.GetFileName(path)}-wal if that exists. Then restore a backup, or start without data.");

    /// <summary>Path of SQLite's shared memory file. It contains an index of the log, which all programs that use the database share.</summary>
    private static string GetSharedMemoryPath(string path) => $"{path}-shm";

    private static SqliteConnection OpenConnection(string path, bool isForBuiltInServer)
    {
        CreatePrivateFile(path);
        if (!isForBuiltInServer)
            NoCopyOnWriteFile.Create(GetSharedMemoryPath(path));
        var options = new SqliteConnectionStringBuilder { DataSource = path, Pooling = false, DefaultTimeout = LockTimeoutSeconds };
        var connection = new SqliteConnection(options.ToString());
        try
        {
            connection.Open();
            // Only the game opens the built-in server's file, so SQLite needs no shared memory. Other servers need it, as backups can be made while
            // they run.
            if (isForBuiltInServer)
                _ = connection.ExecuteScript("pragma locking_mode=exclusive");
            // When SQLite closes the database, it normally writes the changes in its log to the database file. Prevent that until the file is checked,
            // as a damaged file must stay unchanged.
            ConfigureLogOnClose(connection, keepLog: true);
            // Check twice, as a single read error doesn't mean that the file is damaged.
            if (!IsIntact(connection) && !IsIntact(connection))
                throw new SqliteException($"{path} is damaged", CorruptErrorCode);
            if (Schema.ReadVersion(connection) > Schema.LatestVersion)
                throw new DataFileException($"{path} was written by a newer version of this program. Start that version.");
            // Deleted data of players must not remain readable in the file, so secure_delete overwrites it.
            _ = connection.ExecuteScript("pragma journal_mode=wal; pragma synchronous=normal; pragma secure_delete=on");
            Schema.Update(connection);
            ConfigureLogOnClose(connection, keepLog: false);
            return connection;
        }
        catch
        {
            connection.Dispose();
            // Don't leave an empty file behind.
            if (new FileInfo(path) is { Exists: true, Length: 0 })
                File.Delete(path);
            throw;
        }
    }

    /// <summary>
    /// If the file doesn't exist, creates it so that only its owner can read it. SQLite gives the same permissions to the files that it creates beside it.
    /// On Windows, the permissions of the folder apply.
    /// </summary>
    private static void CreatePrivateFile(string path)
    {
        if (OperatingSystem.IsWindows())
            return;
        const UnixFileMode ownerOnly = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        new FileStream(path, new FileStreamOptions { Mode = FileMode.OpenOrCreate, UnixCreateMode = ownerOnly }).Dispose();
    }

    private static bool IsIntact(SqliteConnection connection)
    {
        try
        {
            return connection.ExecuteScript("pragma quick_check(1)") is "ok";
        }
        catch (SqliteException error) when (error.SqliteErrorCode == CorruptErrorCode)
        {
            return false;
        }
    }

    /// <summary>Sets whether SQLite keeps its log as a separate file when the database is closed.</summary>
    private static void ConfigureLogOnClose(SqliteConnection connection, bool keepLog) =>
        raw.sqlite3_db_config(connection.Handle, raw.SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, keepLog ? 1 : 0, out _);
}
