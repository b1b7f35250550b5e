using System.Buffers.Binary;
using System.Globalization;
using Microsoft.Data.Sqlite;

namespace Morvane.World.Storage;

/// <summary>The schema of the data file, and its updates. The file contains the number of its version, see "pragma user_version".</summary>
internal static class Schema
{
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
        // Stored responses get the time at which they were sent. Clubs get a column for each value that lists of clubs need, so that the server needn't
        // read the JSON text of every club.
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
        // The total downtime of the server.
        "create table if not exists rest(last text not null, all_seconds integer not null) strict;",
        // Searches ignore accents and upper case. "folded" must always be the function that the searches use. If that changes, add a step that
        // updates the names again.
        """
        update club set name = folded(shown);
        drop index club_language;
        create index club_company on club(language, real desc, id);
        create index club_lonely on club(language, real, seen);
        """,
        // Some places in the list of suggested clubs are reserved for established clubs.
        """
        alter table club add column established integer not null default 0;
        update club set fresh = '' where real > 1;
        create index club_established on club(language, established, real desc, id, seen);
        drop index club_company;
        create index club_company on club(language, real desc, id, seen);
        """,
        // Records who has written in which club, so that these messages can be found when an account is deleted.
        """
        create table if not exists spoken(player integer, club integer, primary key(player, club)) without rowid, strict;
        create index if not exists spoken_club on spoken(club);
        insert or ignore into spoken select value ->> 'player', club.id from club, json_each(state, '$.notes') where value ->> 'text' != '';
        create index if not exists leaving_time on leaving(time);
        """,
        // This index contains all columns that a search by name needs. Otherwise, SQLite would also have to read the large "state" column of every
        // club.
        "create index club_name on club(name, real, seen, id, shown, color, icon, wisdom, by_request, members);",
        // Three changes to the data of players:
        // - Each score records whether its rewards are paid. Before, players only had the day of the last tournament whose reward was paid. Older
        //   tournaments than the player's last two also count as paid, and so do the player's own rewards from earlier seasons.
        // - Flowers are stored for each season. Before, players only had those of their current season.
        // - The weekly objectives that the game shows were a list of their own ("shown"). They move to the list of all weekly objectives, and "week"
        //   tells which ones are shown.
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

    public static int LatestVersion => _migrations.Length;

    /// <returns>0 for a new file.</returns>
    public static int ReadVersion(SqliteConnection connection) =>
        int.Parse(connection.ExecuteScript("pragma user_version"), CultureInfo.InvariantCulture);

    /// <summary>Updates the file to the latest version.</summary>
    public static void Update(SqliteConnection connection)
    {
        var version = ReadVersion(connection);
        if (version == LatestVersion)
            return;
        // One of the steps uses this function.
        connection.CreateFunction<string, string>("folded", TextCleaner.NormalizeForSearch);
        // Run all steps in one transaction. If a step fails, e.g. because the disk is full, the previous version of the program can still use the file.
        var steps = string.Concat(_migrations[version..]);
        _ = connection.ExecuteScript($"begin immediate; {steps} pragma user_version={LatestVersion}; commit");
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
            var isComplete = file.ReadAtLeast(header, header.Length, throwOnEndOfStream: false) == header.Length;
            if (!isComplete || !header.StartsWith("SQLite format 3\0"u8))
                return false;
            var version = BinaryPrimitives.ReadInt32BigEndian(header[60..]);
            return version > LatestVersion;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }
}
