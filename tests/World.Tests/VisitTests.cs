using Microsoft.Data.Sqlite;
using Morvane.Base;

namespace Morvane.World.Tests;

public sealed class VisitTests : IDisposable
{
    private readonly TestWorld _test = new();

    public void Dispose() => _test.Dispose();

    [Fact]
    public void What_was_answered_is_there_after_a_restart()
    {
        var guest = _test.Guest();
        Assert.Equal("level_complete", guest.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3))["response"].Text);
        _test.Restart();
        var again = _test.Guest(@as: guest).Ask("user_reload");
        Assert.Equal((1, 3), (again["levels"][0]["level"].Int, again["levels"][0]["stars"].Int));
        Assert.True(again["wisdom"].Int > 1);
    }

    [Fact]
    public void A_request_that_comes_again_after_a_cut_line_is_booked_once()
    {
        var guest = _test.Guest();
        guest.Ask("golden_match");
        var again = _test.Guest(@as: guest);
        Assert.Equal("golden_match", again.Send(guest.LastSent)["response"].Text);
        Assert.Equal(6, again.Ask("user_reload")["coins"].Int);
        // Two honest ones may look alike: only the replay after a login is looked through.
        again.Send(guest.LastSent);
        Assert.Equal(12, again.Ask("user_reload")["coins"].Int);
    }

    [Fact]
    public void What_a_game_had_stored_stands_behind_the_last_that_surely_was_new()
    {
        var guest = _test.Guest();
        guest.Ask("user_reload");
        guest.Ask("golden_match");
        var last = Envelope.SignatureIn(guest.LastSent);
        _test.Now += TimeSpan.FromMinutes(1);
        // It is killed while it tells the rest.
        var killed = _test.Guest(@as: guest);
        killed.Ask("golden_match");

        _test.Now += TimeSpan.FromMinutes(1);
        var again = _test.Guest(@as: guest);
        Assert.Equal($"{last} {Envelope.SignatureIn(killed.LastSent)}", again.Login["last_told"].Text);
        again.Send(killed.LastSent);
        again.Ask("golden_match");
        Assert.Equal(18, again.Ask("user_reload")["coins"].Int);
        Assert.Equal(Envelope.SignatureIn(again.LastSent), _test.Guest(@as: guest).Login["last_told"].Text);
    }

    [Fact]
    public void A_new_player_gets_no_empty_list_of_levels() => Assert.False(_test.Guest().Ask("user_reload")["levels"].Exists);

    /// <summary>How many levels a game has, with how many stars, and how many it is told.</summary>
    [Theory]
    [InlineData(null, null, 2)]
    [InlineData(2, 4, 0)]
    [InlineData(2, 3, 2)]
    [InlineData(1, 3, 2)]
    [InlineData(3, 7, 2)]
    public void Won_levels_are_told_to_whoever_has_others(int? levels, int? stars, int told)
    {
        var guest = _test.Guest();
        guest.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        guest.Ask("level_complete", ("type", "normal"), ("level", 2), ("stars", 1));
        Assert.Equal(told, (levels is null ? guest.Ask("user_reload") : guest.Ask("user_reload", ("levels", levels), ("stars", stars!)))["levels"].Count);
    }

    [Fact]
    public void Whoever_is_not_known_is_sent_away_without_a_word_that_would_cost_him_his_files()
    {
        using var other = new TestWorld();
        var stranger = other.Guest(@as: _test.Guest());
        Assert.True(stranger.IsSentAway);
        Assert.False(stranger.Ask("hello").Exists);
    }

    [Fact]
    public void A_second_login_ends_the_first()
    {
        var first = _test.Guest();
        var second = _test.Guest(@as: first);
        Assert.Equal((true, false), (first.IsSentAway, second.IsSentAway));
        first.Leave();
        Assert.Equal("hello", second.Ask("hello")["response"].Text);
    }

    [Fact]
    public void At_home_the_files_of_the_game_are_the_truth()
    {
        using var home = new TestWorld(atHome: true);
        var guest = home.Guest(@as: _test.Guest());
        var copy = new HomeCopy
        {
            Coins = 700, Levels = [(1, 3), (2, 1)], Settings = new Dictionary<string, string> { ["language"] = "de" }, Tilesets = [1, 4],
        };
        JsonData Reload(HomeCopy copy) => guest.Send(Envelope.Write("user_reload", 1, [], default, Guest.Salt), copy);
        var answer = Reload(copy);
        Assert.Equal((700, 2, "de"), (answer["coins"].Int, answer["levels"].Count, answer["settings"]["language"].Text));
        // But what they have lost comes back.
        answer = Reload(copy with { Coins = 600, Levels = [], Tilesets = [1] });
        Assert.Equal((600, 2, "[1,4]"), (answer["coins"].Int, answer["levels"].Count, $"{answer["tilesets"]}"));
    }

    /// <summary>Until the clock is right again, both the game and the world take its "now" for the day on which he began.</summary>
    [Fact]
    public void A_clock_that_was_years_behind_makes_nobody_a_player_of_those_years()
    {
        using var home = new TestWorld(atHome: true);
        var guest = home.Guest();
        foreach (var days in (int[])[0, -1000, 1001])
        {
            home.Now += TimeSpan.FromDays(days);
            home.Restart();
            guest = home.Guest(@as: guest);
            // The game has looked a moment before the world did. Once the clock is right, its files say what they said before.
            var copy = new HomeCopy { FirstSession = days > 0 ? home.Now.AddDays(-1) : home.Now.AddSeconds(-5) };
            guest.Send(Envelope.Write("user_reload", 900, [], default, Guest.Salt), copy);
        }
        Assert.Equal(24 * 60 * 60, guest.Ask("player_profile")["stats"]["playing_since"].Int);
    }

    [Fact]
    public void A_damaged_file_is_put_aside_at_home_and_left_alone_by_a_server()
    {
        _test.World.Dispose();
        File.WriteAllText(_test.File, new string('x', 5000));
        var refused = Assert.Throws<FileRefusedException>(() => new GameWorld(new() { DataFile = _test.File, Salt = Guest.Salt }));
        Assert.Contains(_test.File, refused.Message);
        Assert.Equal(new string('x', 5000), File.ReadAllText(_test.File));
        using var world = new GameWorld(new() { DataFile = _test.File, Salt = Guest.Salt, AtHome = true });
        Assert.False(new Guest(world).IsSentAway);
        Assert.True(File.Exists(_test.File + ".damaged"));
    }

    [Fact]
    public void A_server_whose_first_start_ended_in_a_power_cut_begins_anew()
    {
        var file = $"{_test.File}2";
        foreach (var left in (string[])[".new", ".new-wal"])
            File.WriteAllBytes(file + left, new byte[8192]);
        using var world = new GameWorld(new() { DataFile = file, Salt = Guest.Salt });
        Assert.False(new Guest(world).IsSentAway);
        Assert.False(File.Exists($"{file}.new"));
    }

    /// <summary>The server was killed, and its disk has lost something.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(20_000, 60_000)]
    public void A_server_touches_nothing_of_a_damaged_file_and_its_log(int start, int end)
    {
        var guest = _test.Guest();
        _test.Restart();
        _test.Guest(@as: guest).Ask("golden_match");
        string[] files = [$"{_test.File}2", $"{_test.File}2-wal"];
        foreach (var file in files)
            File.Copy(file.Replace(".db2", ".db"), file);
        using (var file = File.OpenWrite(files[0]))
        {
            file.Position = start;
            file.Write(new byte[end - start]);
            if (end == 0)
                file.SetLength(0);
        }
        var before = files.Select(File.ReadAllBytes).ToList();
        Assert.Throws<FileRefusedException>(() => new GameWorld(new() { DataFile = files[0], Salt = Guest.Salt }));
        Assert.Equal(before, files.Select(File.ReadAllBytes));
    }

    [Fact]
    public void A_file_from_before_there_were_numbers_goes_on_with_clubs_and_with_what_was_done()
    {
        var guest = _test.Guest();
        guest.AskLine("club_create club_name=Pönd club_color=2 club_icon=3 wisdom_required=0 join_type=by_request");
        guest.Ask("club_chat", ("text", "Hello"));
        guest.Ask("golden_match");
        _test.World.Dispose();
        foreach (var later in Tables().Except(["player", "done", "club"]))
            Change($"drop table {later}");
        Change("""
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
        var again = _test.Guest(@as: guest);
        Assert.Equal("golden_match", again.Send(guest.LastSent)["response"].Text);
        again.AskLine("objectives_collect objective=complete_levels type=weekly part=0 week=155");
        Assert.Equal((56, 45), again.Ask("user_reload") is var answer ? (answer["coins"].Int, answer["flowers"].Int) : default);
        var club = again.AskLine("club_search club_name=Pond")["clubs"][0];
        Assert.Equal(("Pönd", 2, 3, "by_request", 1), (club["club_name"].Text, club["club_color"].Int, club["club_icon"].Int, club["join_type"].Text,
            club["member_count"].Int));
        Assert.Equal([club["club_id"].Int], _test.World.Store.ClubsThatQuote(int.Parse(guest.UserId)));
    }

    private List<string> Tables()
    {
        using var file = new SqliteConnection($"Data Source={_test.File};Pooling=false");
        file.Open();
        using var command = file.CreateCommand();
        command.CommandText = "select name from sqlite_schema where type = 'table'";
        using var rows = command.ExecuteReader();
        return [.. rows.Cast<System.Data.IDataRecord>().Select(static row => row.GetString(0))];
    }

    private void Change(string sql)
    {
        using var file = new SqliteConnection($"Data Source={_test.File};Pooling=false");
        file.Open();
        using var command = file.CreateCommand();
        command.CommandText = sql;
        command.ExecuteNonQuery();
    }

    [Fact]
    public void A_file_of_a_newer_version_is_left_alone()
    {
        _test.World.Dispose();
        Change("pragma user_version=1000");
        foreach (var atHome in (bool[])[false, true])
            Assert.Contains("newer", Assert.Throws<FileRefusedException>(() => new GameWorld(new() { DataFile = _test.File, Salt = Guest.Salt, AtHome = atHome })).Message);
    }

    /// <summary>The file's keeper then undoes all since the last commit by itself, also what other requests had done.</summary>
    [Fact]
    public void When_the_disk_is_full_nobody_hears_that_his_work_is_done_and_with_new_room_the_world_goes_on()
    {
        using var world = new GameWorld(new() { DataFile = _test.File + "2", Salt = Guest.Salt });
        var player = new Guest(world);
        var (heard, isSentAway) = (new List<string>(), false);
        var visit = new Visit(heard.Add, () => isSentAway = true);
        string Say(string request, int id, params (string, string)[] parameters)
        {
            var message = Envelope.Write(request, id, parameters.Select(static one => KeyValuePair.Create(one.Item1, (string?)one.Item2)), default, Guest.Salt);
            world.Take(visit, message);
            return message;
        }
        Say("user_auth", -1, ("user_id", player.UserId), ("access_token", player.Token));
        world.Commit();
        heard.Clear();

        Do("create trigger full before insert on won begin select raise(rollback, 'The disk is full'); end");
        var match = Say("golden_match", 1);
        var win = Say("level_complete", 2, ("type", "normal"), ("level", "1"), ("stars", "3"));
        world.Commit();
        Assert.Equal((0, true), (heard.Count, isSentAway));

        Do("drop trigger full");
        var again = new Guest(world, player);
        foreach (var message in (string[])[match, win, match])
            Assert.True(again.Send(message).Exists);
        var all = again.Ask("user_reload");
        Assert.Equal((6, 1), (all["coins"].Int, all["levels"].Count));

        void Do(string sql)
        {
            using var file = new SqliteConnection($"Data Source={_test.File}2;Pooling=false");
            file.Open();
            using var command = file.CreateCommand();
            command.CommandText = sql;
            command.ExecuteNonQuery();
        }
    }
}
