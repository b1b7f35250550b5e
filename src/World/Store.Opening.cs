using System.Buffers.Binary;
using System.Globalization;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Morvane.World;

/// <summary>The world can't begin with this file. The message says what its keeper can do.</summary>
public sealed class FileRefusedException(string message) : Exception(message);

// How the file is found, and brought to the form that this program knows.
internal sealed partial class Store
{
    /// <summary>What SQLite says of a damaged file. A full disk or a locked file are no reason to give it up.</summary>
    private const int Corrupt = 11, NotADatabase = 26;

    /// <summary>Seconds for which a request waits when another program holds the file. Everybody else waits with it.</summary>
    private const int Patience = 2;

    /// <summary>Each brings a file from its number to the next one. Those that were given away never change: a new form is a new step.</summary>
    private static readonly string[] _steps =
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
        // Searching by name would else read the long states of all clubs, too.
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
        // Nobody knows any more how far those had come who are gone.
        """
        delete from friend where friend not in (select id from player);
        update friend set inviter = 0 where inviter not in (select id from player);
        """,
    ];

    /// <param name="path">Is made if it is missing.</param>
    /// <param name="atHome">
    /// A damaged file is put aside there, and a new one made: the game's own files are the truth. And only elsewhere it has to outlive a power
    /// cut, too.
    /// </param>
    /// <exception cref="FileRefusedException">Nothing was changed.</exception>
    public Store(string path, bool atHome)
    {
        _atHome = atHome;
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        try
        {
            // A copy that found no room on the disk is as empty as a new file.
            if (!atHome && new FileInfo(path) is { Exists: true, Length: 0 })
                throw Refusal(path);
            // Who is killed while he makes it must not leave an empty one behind.
            if (!atHome && !File.Exists(path))
            {
                // A power cut can have left anything of the last attempt.
                File.Delete($"{path}.new");
                File.Delete($"{path}.new-wal");
                Open($"{path}.new", atHome).Dispose();
                // The log of a file that was taken away would be played into this one.
                File.Delete($"{path}-wal");
                File.Move($"{path}.new", path);
            }
            // A server that was killed has left it behind. Whoever closes the world last takes it away. Never looked at while the world is open:
            // to close a file anywhere in a process gives up all locks that SQLite holds on it there.
            if (!atHome && FixedFile.IsMissing(Shared(path)))
                Open(path, atHome).Dispose();
            _file = Open(path, atHome);
        }
        catch (SqliteException error) when (error.SqliteErrorCode is Corrupt or NotADatabase)
        {
            if (!atHome)
                throw Refusal(path);
            File.Move(path, $"{path}.damaged", overwrite: true);
            File.Delete($"{path}-wal");
            File.Delete(Shared(path));
            _file = Open(path, atHome);
        }
    }

    private static FileRefusedException Refusal(string path) => new(
        $"{path} is damaged. Move it away, with {Path.GetFileName(path)}-wal if that is there, and put a copy in its place or begin with an empty world.");

    /// <summary>By this file all programs that have the world open tell each other what its log holds.</summary>
    private static string Shared(string path) => $"{path}-shm";

    private static SqliteConnection Open(string path, bool atHome)
    {
        if (!OperatingSystem.IsWindows())
            // What else SQLite puts beside it is as private.
            using (new FileStream(path, new FileStreamOptions
            {
                Mode = FileMode.OpenOrCreate, UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite,
            }))
            {
            }
        if (!atHome)
            FixedFile.Create(Shared(path));
        var file = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = path, Pooling = false, DefaultTimeout = Patience }.ToString());
        try
        {
            file.Open();
            // The game is alone with its world, and needs no shared file. On a server a copy can be made meanwhile.
            if (atHome)
                _ = Ask(file, "pragma locking_mode=exclusive");
            // What can't be used stays as it is, with its log.
            LeaveLogAtEnd(file, true);
            // A disk that fails to read once has damaged nothing.
            if (!IsWhole(file) && !IsWhole(file))
                throw new SqliteException($"{path} is damaged", Corrupt);
            var number = int.Parse(Ask(file, "pragma user_version"), CultureInfo.InvariantCulture);
            if (number > _steps.Length)
                throw new FileRefusedException($"{path} comes from a newer version of this program, and only that one can go on with it.");
            file.CreateFunction<string, string>("folded", Texts.Folded);
            // What a player has deleted is not to be read in the file either.
            _ = Ask(file, "pragma journal_mode=wal; pragma synchronous=normal; pragma secure_delete=on");
            // All or none: on a disk that is nearly full, the version before must still be able to go on.
            if (number < _steps.Length)
                _ = Ask(file, $"begin immediate; {string.Concat(_steps[number..])} pragma user_version={_steps.Length}; commit");
            LeaveLogAtEnd(file, false);
            return file;
        }
        catch
        {
            file.Dispose();
            // Nothing has begun.
            if (new FileInfo(path) is { Exists: true, Length: 0 })
                File.Delete(path);
            throw;
        }
    }

    /// <summary>SQLite writes the number into the head of the file. One that can't be read now tells nothing: it is no reason not to start.</summary>
    public static bool IsOfNewerVersion(string path)
    {
        Span<byte> head = stackalloc byte[64];
        try
        {
            using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
            return file.ReadAtLeast(head, head.Length, throwOnEndOfStream: false) == head.Length && head.StartsWith("SQLite format 3\0"u8)
                && BinaryPrimitives.ReadInt32BigEndian(head[60..]) > _steps.Length;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    private static bool IsWhole(SqliteConnection file)
    {
        try
        {
            return Ask(file, "pragma quick_check(1)") is "ok";
        }
        catch (SqliteException error) when (error.SqliteErrorCode == Corrupt)
        {
            return false;
        }
    }

    private static void LeaveLogAtEnd(SqliteConnection file, bool leave) =>
        raw.sqlite3_db_config(file.Handle, raw.SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, leave ? 1 : 0, out _);

    private static string Ask(SqliteConnection file, string sql)
    {
        using var command = file.CreateCommand();
        command.CommandText = sql;
        using var rows = command.ExecuteReader();
        var first = rows.Read() ? $"{rows.GetValue(0)}" : "";
        // What fails behind the first statement with columns would else be passed over in silence. ALTER TABLE is one.
        while (rows.NextResult())
            continue;
        return first;
    }
}
