/*
 * Runs the server inside the test process and checks what a player gets back when connections
 * drop, logins repeat, the clock jumps or the data file is damaged. A test talks to the server
 * through clients of TestWorld: connecting with an earlier client logs the same player in again,
 * and Restart reopens the same data. To alter the file, a test first disposes the world or commits
 * its changes, then runs SQL over a separate connection and opens a world or client again. Coins
 * serve as a counter: each golden_match that the server counts adds 6, so the total shows how many
 * requests took effect.
 */
using Microsoft.Data.Sqlite;
using Morvane.Base;
using Morvane.World.Storage;

namespace Morvane.World.Tests;

/// <summary>Tests logins, resent requests, and the data file of the server.</summary>
public sealed class SessionTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of this class for each test case, so no test sees the players
    /// or the file of another one.
    /// </summary>
    private readonly TestWorld _test = new();

    public void Dispose() => _test.Dispose();

    [Fact]
    public void Progress_confirmed_by_the_server_survives_a_restart()
    {
        var client = _test.Connect();
        // The response is the server's confirmation. From here on the game may rely on the
        // progress, so it must be in the data file before the restart.
        Assert.Equal("level_complete", client.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3))["response"].Text);
        _test.Restart();
        var again = _test.Connect(@as: client).Request("user_reload");
        Assert.Equal((1, 3), (again["levels"][0]["level"].Int, again["levels"][0]["stars"].Int));
        Assert.True(again["wisdom"].Int > 1);
    }

    [Fact]
    public void A_request_resent_after_a_lost_connection_counts_once()
    {
        var client = _test.Connect();
        client.Request("golden_match");
        var again = _test.Connect(@as: client);
        // This is the same message with the same signature, sent as the first one after the new
        // login. The server answers it as before but doesn't add coins again, so the total stays
        // at 6 rather than 12.
        Assert.Equal("golden_match", again.Send(client.LastSent)["response"].Text);
        Assert.Equal(6, again.Request("user_reload")["coins"].Int);
        // Separate requests can be identical. So duplicates are only detected among those that are resent after a login.
        again.Send(client.LastSent);
        // 6 coins from the original request and 6 from the message sent after the reload, while
        // the first resend added nothing.
        Assert.Equal(12, again.Request("user_reload")["coins"].Int);
    }

    [Fact]
    public void The_login_response_names_the_last_new_request_and_the_last_resent_one()
    {
        var client = _test.Connect();
        client.Request("user_reload");
        client.Request("golden_match");
        // The signature identifies a request. The game compares it with its stored requests, so
        // the login response must name exactly this one.
        var last = Envelope.GetSignature(client.LastSent);
        _test.Now += TimeSpan.FromMinutes(1);
        // The game is killed while it resends its stored requests.
        var killed = _test.Connect(@as: client);
        killed.Request("golden_match");

        _test.Now += TimeSpan.FromMinutes(1);
        var again = _test.Connect(@as: client);
        // Two signatures separated by a space: the last request of the first session, then the one
        // that the killed game sent after its login.
        Assert.Equal($"{last} {Envelope.GetSignature(killed.LastSent)}", again.LoginResponse["last_told"].Text);
        again.Send(killed.LastSent);
        again.Request("golden_match");
        // Three golden matches count: one each from client, killed and again. Resending the
        // message of the killed game adds nothing, so the total is 3 * 6 = 18 and not 24.
        Assert.Equal(18, again.Request("user_reload")["coins"].Int);
        // Once the session has gone on to other requests, a single signature is left, that of the
        // user_reload just sent.
        Assert.Equal(Envelope.GetSignature(again.LastSent), _test.Connect(@as: client).LoginResponse["last_told"].Text);
    }

    [Fact]
    public void The_list_of_won_levels_is_omitted_rather_than_empty_for_new_players() =>
        Assert.False(_test.Connect().Request("user_reload")["levels"].Exists);

    /// <summary>Levels and stars that the game has, and the number of levels that it gets. Older games don't send their totals.</summary>
    [Theory]
    [InlineData(null, null, 2)]
    [InlineData(2, 4, 0)]
    [InlineData(2, 3, 2)]
    [InlineData(1, 3, 2)]
    [InlineData(3, 7, 2)]
    public void Won_levels_are_sent_unless_the_game_already_has_the_same_totals(int? levels, int? stars, int sent)
    {
        var client = _test.Connect();
        // The two wins give the server a total of 2 levels and 3 + 1 = 4 stars. Only the pair (2,
        // 4) matches that. The pair (2, 3) has the right number of levels but lacks a star, and
        // (3, 7) is ahead of the server, so both get the full list.
        client.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        client.Request("level_complete", ("type", "normal"), ("level", 2), ("stars", 1));
        // Without totals the request has no parameters at all. A list that the server leaves out
        // counts as 0 entries here.
        Assert.Equal(sent, (levels is null
            ? client.Request("user_reload") : client.Request("user_reload", ("levels", levels), ("stars", stars!)))["levels"].Count);
    }

    [Fact]
    public void Unknown_players_are_disconnected_without_an_error_that_would_delete_their_data()
    {
        // The second world has its own data file, so the id and token that the first world issued
        // mean nothing to it.
        using var other = new TestWorld();
        var stranger = other.Connect(@as: _test.Connect());
        Assert.True(stranger.IsDisconnected);
        // After the disconnection even a simple request gets no response, not even one that
        // reports an error.
        Assert.False(stranger.Request("hello").Exists);
    }

    [Fact]
    public void A_second_login_of_a_player_closes_the_first_connection()
    {
        var first = _test.Connect();
        var second = _test.Connect(@as: first);
        Assert.Equal((true, false), (first.IsDisconnected, second.IsDisconnected));
        // The first connection may report its end only after the second login. That late report
        // must not end the session that has replaced it, so the second client still gets its
        // answer below.
        first.Disconnect();
        Assert.Equal("hello", second.Request("hello")["response"].Text);
    }

    [Fact]
    public void The_built_in_server_adopts_the_games_own_data_and_restores_what_the_game_has_lost()
    {
        using var builtInServer = new TestWorld(isBuiltInServer: true);
        // The player was created by another world. An ordinary server would disconnect this
        // client, but the built-in one accepts it and takes over its data.
        var client = builtInServer.Connect(@as: _test.Connect());
        var saveData = new PlayerSaveData
        {
            Coins = 700, WonLevels = [(1, 3), (2, 1)], Settings = new Dictionary<string, string> { ["language"] = "de" }, TilesetIds = [1, 4],
            AvatarNumbers = [29, 40],
        };
        // The save data travels along with the user_reload message. Both calls use request id 1
        // and differ only in the data.
        JsonData Reload(PlayerSaveData saveData) => client.Send(Envelope.CreateMessage("user_reload", 1, [], default, TestClient.Salt), saveData);
        var response = Reload(saveData);
        Assert.Equal((700, 2, "de"), (response["coins"].Int, response["levels"].Count, response["settings"]["language"].Text));
        // Levels, tilesets and avatars that the game has lost are restored.
        response = Reload(saveData with { Coins = 600, WonLevels = [], TilesetIds = [1], AvatarNumbers = [40] });
        // Coins follow the game, even downwards from 700 to 600, because the player may have spent
        // them. Collections are merged instead: tileset 4, avatar 29 and both levels come back
        // from the server's copy.
        Assert.Equal((600, 2, "[1,4]", "[29,40]"),
            (response["coins"].Int, response["levels"].Count, $"{response["tilesets"]}", $"{response["avatars"]}"));
    }

    /// <summary>
    /// While the clock is behind, the date of the player's first session is in the future. Until the clock is right again, game and server both use
    /// the current time instead.
    /// </summary>
    [Fact]
    public void A_clock_that_was_years_behind_does_not_change_the_date_of_the_first_session()
    {
        using var builtInServer = new TestWorld(isBuiltInServer: true);
        var client = builtInServer.Connect();
        // The steps add up to offsets of 0, -1000 and +1 days from the start. So the second login
        // happens long before the recorded first session, and the third one a day after it.
        foreach (var days in (int[])[0, -1000, 1001])
        {
            builtInServer.Now += TimeSpan.FromDays(days);
            builtInServer.Restart();
            client = builtInServer.Connect(@as: client);
            // The game reads the clock a moment before the server. Once the clock is right, the game's files contain the original date again.
            var saveData = new PlayerSaveData { FirstSessionTime = days > 0 ? builtInServer.Now.AddDays(-1) : builtInServer.Now.AddSeconds(-5) };
            client.Send(Envelope.CreateMessage("user_reload", 900, [], default, TestClient.Salt), saveData);
        }
        // The clock now stands one day after the first login, which makes 86,400 seconds. If the
        // server had kept the date from the time when the clock was wrong, the result would be
        // 1001 days.
        Assert.Equal(24 * 60 * 60, client.Request("player_profile")["stats"]["playing_since"].Int);
    }

    [Fact]
    public void The_built_in_server_replaces_a_damaged_data_file_but_other_servers_refuse_to_start()
    {
        // The world must let go of its file before the test can overwrite it.
        _test.World.Dispose();
        File.WriteAllText(_test.File, new string('x', 5000));
        var refused = Assert.Throws<DataFileException>(() => new GameWorld(new() { DataFile = _test.File, SignatureSalt = TestClient.Salt }));
        Assert.Contains(_test.File, refused.Message);
        // Refusing to start must leave the file as it was, so that the operator can still examine
        // or restore it.
        Assert.Equal(new string('x', 5000), File.ReadAllText(_test.File));
        using var world = new GameWorld(new() { DataFile = _test.File, SignatureSalt = TestClient.Salt, IsBuiltInServer = true });
        Assert.False(new TestClient(world).IsDisconnected);
        // The built-in server starts with an empty world, but keeps the damaged file under another
        // name instead of deleting it.
        Assert.True(File.Exists(_test.File + ".damaged"));
    }

    [Fact]
    public void A_server_starts_even_if_a_power_failure_interrupted_its_first_start()
    {
        // No data file exists under this name, so the server has to create one, with only the
        // leftovers of the earlier attempt beside it.
        var file = $"{_test.File}2";
        foreach (var left in (string[])[".new", ".new-wal"])
            File.WriteAllBytes(file + left, new byte[8192]);
        using var world = new GameWorld(new() { DataFile = file, SignatureSalt = TestClient.Salt });
        Assert.False(new TestClient(world).IsDisconnected);
        Assert.False(File.Exists($"{file}.new"));
    }

    /// <summary>The server was killed, and the disk has lost a part of the file: this range of bytes, or everything (0 to 0).</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(20_000, 60_000)]
    public void A_server_refuses_a_damaged_data_file_and_changes_neither_the_file_nor_its_log(int start, int end)
    {
        var client = _test.Connect();
        // The restart closes the data file once, so the golden match after it is a recent change
        // that may still be only in the log.
        _test.Restart();
        _test.Connect(@as: client).Request("golden_match");
        string[] files = [$"{_test.File}2", $"{_test.File}2-wal"];
        // The files are copied while the world is still running, which is the state that a killed
        // process leaves behind. Closing the world first would let SQLite move the log into the
        // data file. Replacing .db2 by .db also turns the name of the log copy into that of its
        // source.
        foreach (var file in files)
            File.Copy(file.Replace(".db2", ".db"), file);
        using (var file = File.OpenWrite(files[0]))
        {
            // The second case overwrites 40,000 bytes with zeros and keeps the length. In the
            // first case the array is empty and nothing is written, so the file is cut to length 0
            // instead.
            file.Position = start;
            file.Write(new byte[end - start]);
            if (end == 0)
                file.SetLength(0);
        }
        // Read after the damage was done, so the comparison below shows only what the server
        // itself changes. Merely opening a database can make SQLite recover its log or write it
        // back, which would destroy evidence.
        var before = files.Select(File.ReadAllBytes).ToList();
        Assert.Throws<DataFileException>(() => new GameWorld(new() { DataFile = files[0], SignatureSalt = TestClient.Salt }));
        Assert.Equal(before, files.Select(File.ReadAllBytes));
    }

    [Fact]
    public void Data_files_of_the_first_schema_version_are_upgraded_without_losing_data()
    {
        var client = _test.Connect();
        client.RequestLine("club_create club_name=Pönd club_color=2 club_icon=3 wisdom_required=0 join_type=by_request");
        client.Request("club_chat", ("text", "Hello"));
        client.Request("golden_match");
        _test.World.Dispose();
        // The names are read into a list before the first table is dropped, so no open query
        // blocks the changes. The upgrade has to create the dropped tables again from the three
        // that remain.
        foreach (var later in GetTableNames().Except(["player", "done", "club"]))
            ChangeDataFile($"drop table {later}");
        // Rebuilds the three tables in their old form and sets user_version to 0, which tells the
        // server to upgrade them. The old club table holds the name in capitals with its accent,
        // and the player gets 45 flowers and a completed weekly objective worth 50 coins in the
        // old notation.
        ChangeDataFile("""
            create table old(player integer, signature text, login integer, answer text, primary key(player, signature)) without rowid, strict;
            insert into old select player, signature, 1, coalesce(answer, '{"response":"golden_match","request_id":2}') from done;
            drop table done;
            alter table old rename to done;
            create table old(id integer primary key, name text, language integer, members integer, seen text, state text not null) strict;
            insert into old select id, 'PÖND', language, members, seen, state from club;
            drop table club;
            alter table old rename to club;
            create index club_language on club(language, seen);
            create index club_search on club(seen, name);
            update player set state = json_set(state, '$.season', json_object('number', 8107, 'flowers', 45), '$.objectives.shown',
                json('[{"objectiveType": 1, "progress": 15, "goal": 15, "completed": true, "rewardType": 1, "rewardAmount": 50, "week": 155}]'));
            pragma user_version=0;
            """);
        _test.Restart();
        var again = _test.Connect(@as: client);
        // The record of answered requests must survive the upgrade too. Otherwise this resent
        // golden match would count again and the coins below would be 62.
        Assert.Equal("golden_match", again.Send(client.LastSent)["response"].Text);
        again.RequestLine("objectives_collect objective=complete_levels type=weekly part=0 week=155");
        // 6 coins from the golden match and 50 from the weekly objective make 56.
        Assert.Equal((56, 45), again.Request("user_reload") is var response ? (response["coins"].Int, response["flowers"].Int) : default);
        // The search text has no accent while the old column held PÖND, so the upgrade must also
        // convert the names used for searching. The name shown to players keeps its spelling.
        var club = again.RequestLine("club_search club_name=Pond")["clubs"][0];
        Assert.Equal(("Pönd", 2, 3, "by_request", 1), (club["club_name"].Text, club["club_color"].Int, club["club_icon"].Int, club["join_type"].Text,
            club["member_count"].Int));
        // The chat message was left only in the three remaining tables, and the server must still
        // find the club through its author.
        Assert.Equal([club["club_id"].Int], _test.World.Database.Clubs.GetIdsWithMessagesFrom(int.Parse(client.UserId)));
    }

    private List<string> GetTableNames()
    {
        // Without pooling, disposing the connection really closes the file. A pooled connection
        // would keep it open and could get in the way of the next world.
        using var file = new SqliteConnection($"Data Source={_test.File};Pooling=false");
        file.Open();
        using var command = file.CreateCommand();
        command.CommandText = "select name from sqlite_schema where type = 'table'";
        using var rows = command.ExecuteReader();
        return [.. rows.Cast<System.Data.IDataRecord>().Select(static row => row.GetString(0))];
    }

    /// <summary>
    /// Runs all statements of the script in one call. The world must have been disposed before, as
    /// it could hold a lock on the file.
    /// </summary>
    private void ChangeDataFile(string sql)
    {
        using var file = new SqliteConnection($"Data Source={_test.File};Pooling=false");
        file.Open();
        using var command = file.CreateCommand();
        command.CommandText = sql;
        command.ExecuteNonQuery();
    }

    [Fact]
    public void Data_files_written_by_a_newer_version_are_refused()
    {
        _test.World.Dispose();
        ChangeDataFile("pragma user_version=1000");
        // Unlike a damaged file, a newer one holds intact data, so the built-in server must not
        // replace it either.
        foreach (var isBuiltInServer in (bool[])[false, true])
            Assert.Contains("newer", Assert.Throws<DataFileException>(
                () => new GameWorld(new() { DataFile = _test.File, SignatureSalt = TestClient.Salt, IsBuiltInServer = isBuiltInServer })).Message);
    }

    /// <summary>If the disk is full, SQLite itself undoes everything since the last commit, including the changes of other requests.</summary>
    [Fact]
    public void No_request_is_confirmed_while_the_disk_is_full_and_all_succeed_when_resent_later()
    {
        using var world = new GameWorld(new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt });
        var player = new TestClient(world);
        var received = new List<string>();
        var isDisconnected = false;
        // Responses and the disconnection arrive through these callbacks, so the test can tell
        // whether anything was confirmed before the commit.
        var session = new Session(received.Add, () => isDisconnected = true);
        // Processes a request without committing it, and returns the message so that exactly the
        // same one can be resent later.
        string Send(string request, int id, params (string, string)[] parameters)
        {
            var message = Envelope.CreateMessage(request, id,
                parameters.Select(static one => KeyValuePair.Create(one.Item1, (string?)one.Item2)), default, TestClient.Salt);
            world.Process(session, message);
            return message;
        }
        Send("user_auth", -1, ("user_id", player.UserId), ("access_token", player.Token));
        world.Commit();
        received.Clear();

        // Only inserting a won level sets off the trigger, but raise(rollback) undoes the whole
        // open transaction. So the golden match, which was processed without a problem, is lost as
        // well.
        Execute("create trigger full before insert on won begin select raise(rollback, 'The disk is full'); end");
        var match = Send("golden_match", 1);
        var win = Send("level_complete", 2, ("type", "normal"), ("level", "1"), ("stars", "3"));
        world.Commit();
        // The golden match must not have been confirmed either. The disconnection makes the game
        // log in again and resend both requests.
        Assert.Equal((0, true), (received.Count, isDisconnected));

        Execute("drop trigger full");
        var again = new TestClient(world, player);
        // Both requests were undone, so their first resend must count. The repeated golden match
        // gets a response too, but the total of 6 coins shows that it counted once.
        foreach (var message in (string[])[match, win, match])
            Assert.True(again.Send(message).Exists);
        var all = again.Request("user_reload");
        Assert.Equal((6, 1), (all["coins"].Int, all["levels"].Count));

        // Uses a second connection while the world is running. SQLite allows one writer at a time,
        // so this must only be called right after a commit.
        void Execute(string sql)
        {
            using var file = new SqliteConnection($"Data Source={_test.File}2;Pooling=false");
            file.Open();
            using var command = file.CreateCommand();
            command.CommandText = sql;
            command.ExecuteNonQuery();
        }
    }

    /// <summary>
    /// The first login creates the key from which the ids of such accounts are computed. If the disk is full, SQLite may undo that together with the
    /// changes of a later request.
    /// </summary>
    [Fact]
    public void A_name_signs_in_to_the_same_account_after_a_restart_even_if_the_first_login_was_undone()
    {
        var player = _test.Connect();
        _test.World.Dispose();
        // The level completed below sets off this trigger, which rolls back everything in the open
        // transaction and not only the insert.
        ChangeDataFile("create trigger full before insert on won begin select raise(rollback, 'The disk is full'); end");
        string accountId;
        using (var world = OpenWorld())
        {
            var session = new Session(static _ => { }, static () => { });
            Process("user_auth", ("user_id", player.UserId), ("access_token", player.Token));
            Process("level_complete", ("type", "normal"), ("level", "1"), ("stars", "3"));
            // Kept outside the block, because the id must be compared after this world has been
            // closed.
            accountId = world.SignIn("google", "Mira")!.Value.Subject;

            void Process(string request, params (string Key, string? Value)[] parameters) => world.Process(session, Envelope.CreateMessage(
                request, 1, parameters.Select(static one => KeyValuePair.Create(one.Key, one.Value)), default, TestClient.Salt));
        }
        using var restartedWorld = OpenWorld();
        Assert.Equal(accountId, restartedWorld.SignIn("google", "Mira")!.Value.Subject);

        // Both worlds get the same file and settings, so the ids can only agree if the key in the
        // file is still the one that was used first.
        GameWorld OpenWorld() => new(new() { DataFile = _test.File, SignatureSalt = TestClient.Salt, AllowsLocalSignIn = true });
    }
}
