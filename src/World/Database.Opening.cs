using System.Buffers.Binary;
using System.Globalization;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Morvane.World;

/// <summary>Thrown if the server can't use its data file. The message tells the server operator what to do.</summary>
public sealed class DataFileException(string message) : Exception(message);

// Opens the data file, and updates it to the current schema.
internal sealed partial class Database
{
    /// <summary>
    /// SQLite's error codes for damaged files. Other errors, such as a full disk or a locked file, don't mean that the file is damaged.
    /// </summary>
    private const int CorruptErrorCode = 11, NotADatabaseErrorCode = 26;

    /// <summary>Seconds to wait if another program has locked the file. Meanwhile, all players have to wait for their responses.</summary>
    private const int LockTimeoutSeconds = 2;

    /// <summary>
    /// SQL that updates the schema. The first step updates a file from version 0 to 1, the next one from 1 to 2, and so on. Never change a released
    /// step; add a new one instead.
    /// </summary>
    private static readonly string[] _migrations =
    [
        """
        create table if not exists player(id integer primary key, token text not null, offer text, offer_ends text, device text, seen text not null,
            state text not null) strict;
        create index if not exists player_device on player(device);
        create table if not exists ended(player integer, token text, primary key(player, token)) without rowid, strict;
        create table if not exists done(player integer, signature text, login integer, answer text, primary key(player, signature)) without rowid, strict;
        create table if not exists identity(provider text, subject text, player integer, primary key(provider, subject)) without rowid, strict;
        create index if not exists identity_player on identity(player);
        create table if not exists friend(friend integer primary key, inviter integer, claimed integer default 0) strict;
        create index if not exists friend_inviter on friend(inviter);
        create table if not exists purchase(transaction_id text primary key, player integer, item text, time text) without rowid, strict;
        create index if not exists purchase_player on purchase(player);
        create table if not exists secret(bytes blob) strict;
        create table if not exists day(player integer, date text, primary key(player, date)) without rowid, strict;
        create table if not exists rating(player integer, level integer, liked integer, primary key(player, level)) without rowid, strict;
        create table if not exists won(player integer, level integer, stars integer, primary key(player, level)) without rowid, strict;

        create table if not exists page_key(player integer primary key, key text) strict;
        create table if not exists leaving(player integer primary key, time text) strict;

        create table if not exists rivals(tournament integer, number integer, pace real, size integer, primary key(tournament, number)) without rowid, strict;
        create table if not exists score(player integer, tournament integer, rivals integer, tiles integer, club integer,
            primary key(player, tournament)) without rowid, strict;
        create index if not exists score_rivals on score(tournament, rivals);
        create table if not exists league(tournament integer, club integer, league integer, primary key(tournament, club)) without rowid, strict;
        create index if not exists league_clubs on league(tournament, league);

        create table if not exists wisdom(month integer, player integer, country text, wisdom integer, primary key(month, player)) without rowid, strict;
        create index if not exists wisdom_world on wisdom(month, wisdom);
        create index if not exists wisdom_country on wisdom(month, country, wisdom);
        create index if not exists wisdom_player on wisdom(player);

        create table if not exists club(id integer primary key, name text, language integer, members integer, seen text, state text not null) strict;
        """,
        """
        alter table done rename to done_before;
        create table done(player integer, signature text, at integer, answer text, primary key(player, signature)) without rowid, strict;
        insert into done select player, signature, 1000 * unixepoch(), answer from done_before;
        drop table done_before;

        drop index if exists club_language;
        drop index if exists club_search;
        alter table club add column shown text not null default '';
        alter table club add column color integer not null default 0;
        alter table club add column icon integer not null default 0;
        alter table club add column wisdom integer not null default 0;
        alter table club add column by_request integer not null default 0;
        alter table club add column real integer not null default 0;
        alter table club add column fresh text not null default '';
        update club set shown = state ->> 'name', color = state ->> 'color', icon = state ->> 'icon', wisdom = state ->> 'wisdomRequired',
            by_request = state ->> 'byRequest', real = 1;
        create index club_language on club(language, seen);
        create index club_fresh on club(fresh);
        create index club_real on club(real, seen);
        """,
        "create table if not exists rest(last text not null, all_seconds integer not null) strict;",
        """
        update club set name = folded(shown);
        drop index club_language;
        create index club_company on club(language, real desc, id);
        create index club_lonely on club(language, real, seen);
        """,
        """
        alter table club add column established integer not null default 0;
        update club set fresh = '' where real > 1;
        create index club_established on club(language, established, real desc, id, seen);
        drop index club_company;
        create index club_company on club(language, real desc, id, seen);
        """,
        """
        create table if not exists spoken(player integer, club integer, primary key(player, club)) without rowid, strict;
        create index if not exists spoken_club on spoken(club);
        insert or ignore into spoken select value ->> 'player', club.id from club, json_each(state, '$.notes') where value ->> 'text' != '';
        create index if not exists leaving_time on leaving(time);
        """,
        // This index contains all columns that a search by name needs. Otherwise, SQLite would also have to read the large "state" column of every
        // club.
        "create index club_name on club(name, real, seen, id, shown, color, icon, wisdom, by_request, members);",
        """
        alter table score add column paid integer not null default 0;
        alter table score add column club_paid integer not null default 0;
        with record as materialized (select id, state ->> '$.season.rewarded' as last, state ->> '$.season.rewardedWithClub' as last_club,
                julianday(printf('%04d-%02d-01', state ->> '$.season.number' / 4, state ->> '$.season.number' % 4 * 3 + 1)) - julianday('0001-01-01') as season,
                (select tournament from score where player = id order by tournament desc limit 1 offset 1) as last_but_one from player)
            update score set paid = ifnull(tournament <= last, 0) or ifnull(tournament < last_but_one, 0) or ifnull(tournament < season, 0),
                club_paid = ifnull(tournament <= last_club, 0) or ifnull(tournament < last_but_one, 0) from record where id = player;
        update player set state = json_set(state, '$.season.won', json_object(state ->> '$.season.number' || '', state -> '$.season.flowers'))
            where state ->> '$.season.flowers' > 0;
        update player set state = json_remove(json_set(state, '$.objectives.week', state -> '$.objectives.shown[0].week', '$.objectives.weekly',
            (select json_group_array(json(value)) from (select value from json_each(state, '$.objectives.shown')
                union all select value from json_each(state, '$.objectives.weekly')))), '$.objectives.shown')
            where json_array_length(state, '$.objectives.shown') > 0;
        """,
        // Delete the rows of friends whose accounts are already deleted. The inviter could otherwise claim the reward for them, although it is unknown
        // whether they had won enough levels.
        """
        delete from friend where friend not in (select id from player);
        update friend set inviter = 0 where inviter not in (select id from player);
        """,
    ];

    /// <param name="path">Created if it doesn't exist.</param>
    /// <param name="isForBuiltInServer">
    /// True for the built-in server. If its file is damaged, the file is moved aside and replaced by a new one, as the game's own files contain
    /// everything. For the same reason, the file needn't survive a power failure.
    /// </param>
    /// <exception cref="DataFileException">The file can't be used, and wasn't changed.</exception>
    public Database(string path, bool isForBuiltInServer)
    {
        _isForBuiltInServer = isForBuiltInServer;
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        try
        {
            // Don't treat an empty file as a new one. It may be a restored backup that couldn't be written because the disk was full.
            if (!isForBuiltInServer && new FileInfo(path) is { Exists: true, Length: 0 })
                throw CreateDamagedFileException(path);
            // Create the file under another name first. Otherwise, an incomplete file would remain if the program is killed.
            if (!isForBuiltInServer && !File.Exists(path))
            {
                // Delete the files of an earlier attempt, which may have been interrupted.
                File.Delete($"{path}.new");
                File.Delete($"{path}.new-wal");
                OpenConnection($"{path}.new", isForBuiltInServer).Dispose();
                // Delete the log of an earlier database, if it is still there. Otherwise, SQLite would apply it to the new database.
                File.Delete($"{path}-wal");
                File.Move($"{path}.new", path);
            }
            // A killed server may have left a shared memory file that uses copy-on-write, which is dangerous, see NoCopyOnWriteFile. Open and close the
            // database, so that SQLite deletes the file. Never call UsesCopyOnWrite while the database is in use: the method opens and closes the
            // file, which releases all locks that SQLite holds on the file in this process.
            if (!isForBuiltInServer && NoCopyOnWriteFile.UsesCopyOnWrite(GetSharedMemoryPath(path)))
                OpenConnection(path, isForBuiltInServer).Dispose();
            _connection = OpenConnection(path, isForBuiltInServer);
        }
        catch (SqliteException error) when (error.SqliteErrorCode is CorruptErrorCode or NotADatabaseErrorCode)
        {
            if (!isForBuiltInServer)
                throw CreateDamagedFileException(path);
            File.Move(path, $"{path}.damaged", overwrite: true);
            File.Delete($"{path}-wal");
            File.Delete(GetSharedMemoryPath(path));
            _connection = OpenConnection(path, isForBuiltInServer);
        }
    }

    private static DataFileException CreateDamagedFileException(string path) => new(
        $"{path} is damaged. Move it away, and {Path.GetFileName(path)}-wal if that exists. Then restore a backup, or start without data.");

    /// <summary>Path of SQLite's shared memory file. It contains an index of the log, which all programs that use the database share.</summary>
    private static string GetSharedMemoryPath(string path) => $"{path}-shm";

    private static SqliteConnection OpenConnection(string path, bool isForBuiltInServer)
    {
        if (!OperatingSystem.IsWindows())
            // Only the owner may read the file. SQLite gives the same permissions to the files that it creates beside it.
            using (new FileStream(path, new FileStreamOptions
            {
                Mode = FileMode.OpenOrCreate, UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite,
            }))
            {
            }
        if (!isForBuiltInServer)
            NoCopyOnWriteFile.Create(GetSharedMemoryPath(path));
        var connection = new SqliteConnection(
            new SqliteConnectionStringBuilder { DataSource = path, Pooling = false, DefaultTimeout = LockTimeoutSeconds }.ToString());
        try
        {
            connection.Open();
            // Only the game opens the built-in server's file, so SQLite needs no shared memory. Other servers need it, as backups can be made while
            // they run.
            if (isForBuiltInServer)
                _ = ExecuteScalar(connection, "pragma locking_mode=exclusive");
            // When SQLite closes the database, it normally writes the changes in its log to the database file. Prevent that until the file is checked,
            // as a damaged file must stay unchanged.
            ConfigureLogOnClose(connection, keepLog: true);
            // Check twice, as a single read error doesn't mean that the file is damaged.
            if (!IsIntact(connection) && !IsIntact(connection))
                throw new SqliteException($"{path} is damaged", CorruptErrorCode);
            var schemaVersion = int.Parse(ExecuteScalar(connection, "pragma user_version"), CultureInfo.InvariantCulture);
            if (schemaVersion > _migrations.Length)
                throw new DataFileException($"{path} was written by a newer version of this program. Start that version.");
            connection.CreateFunction<string, string>("folded", TextCleaner.NormalizeForSearch);
            // Deleted data of players must not remain readable in the file, so secure_delete overwrites it.
            _ = ExecuteScalar(connection, "pragma journal_mode=wal; pragma synchronous=normal; pragma secure_delete=on");
            // Run all steps in one transaction. If a step fails, e.g. because the disk is full, the previous version of the program can still use the
            // file.
            if (schemaVersion < _migrations.Length)
                _ = ExecuteScalar(connection,
                    $"begin immediate; {string.Concat(_migrations[schemaVersion..])} pragma user_version={_migrations.Length}; commit");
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
    /// Whether the file's schema is newer than this program. Only reads the header. Returns false if the file can't be read, so that a temporary
    /// error doesn't prevent the start.
    /// </summary>
    public static bool IsFileFromNewerVersion(string path)
    {
        Span<byte> header = stackalloc byte[64];
        try
        {
            using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
            return file.ReadAtLeast(header, header.Length, throwOnEndOfStream: false) == header.Length && header.StartsWith("SQLite format 3\0"u8)
                && BinaryPrimitives.ReadInt32BigEndian(header[60..]) > _migrations.Length;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    private static bool IsIntact(SqliteConnection connection)
    {
        try
        {
            return ExecuteScalar(connection, "pragma quick_check(1)") is "ok";
        }
        catch (SqliteException error) when (error.SqliteErrorCode == CorruptErrorCode)
        {
            return false;
        }
    }

    /// <summary>Sets whether SQLite keeps its log as a separate file when the database is closed.</summary>
    private static void ConfigureLogOnClose(SqliteConnection connection, bool keepLog) =>
        raw.sqlite3_db_config(connection.Handle, raw.SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, keepLog ? 1 : 0, out _);

    private static string ExecuteScalar(SqliteConnection connection, string sql)
    {
        using var command = connection.CreateCommand();
        command.CommandText = sql;
        using var rows = command.ExecuteReader();
        var first = rows.Read() ? $"{rows.GetValue(0)}" : "";
        // Read the results of all statements. Otherwise, an error in a later statement would be ignored if an earlier one returns columns, as ALTER
        // TABLE does.
        while (rows.NextResult())
            continue;
        return first;
    }
}
