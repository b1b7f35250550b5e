namespace Morvane.World.Tests;

/// <summary>Nothing that one player does may cost the others time, disk space or positions in the rankings.</summary>
public sealed class FairUseTests : IDisposable
{
    private readonly TestWorld _test = new();

    public void Dispose() => _test.Dispose();

    private long CountRows(string table)
    {
        using var file = new Microsoft.Data.Sqlite.SqliteConnection($"Data Source={_test.File};Pooling=false;Mode=ReadOnly");
        file.Open();
        using var command = file.CreateCommand();
        command.CommandText = $"select count(*) from {table}";
        return (long)command.ExecuteScalar()!;
    }

    [Fact]
    public void A_request_counts_once_even_if_its_response_is_lost_several_times()
    {
        var client = _test.Connect();
        client.Request("golden_match");
        var match = client.LastSent;
        for (var login = 0; login < 5; login++)
        {
            _test.Now += TimeSpan.FromDays(1);
            client = _test.Connect(@as: client);
            if (login % 2 == 0)
                client.Send(match);
        }
        Assert.Equal(6, client.Request("user_reload")["coins"].Int);
    }

    [Fact]
    public void A_request_resent_by_the_previous_device_counts_once_despite_play_on_another_device()
    {
        using var world = new GameWorld(
            new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, AllowsLocalSignIn = true, Clock = () => _test.Now });
        var first = new TestClient(world);
        var (id, token) = world.SignIn("google", "Mira")!.Value;
        (string, object)[] identity = [("provider", "google"), ("id", id), ("token", token)];
        first.Request("account_connect", identity);
        first.Request("golden_match");
        var match = first.LastSent;
        var coins = first.Request("user_reload")["coins"].Int;
        TestClient TakeOver()
        {
            var response = new TestClient(world).Request("account_recover", identity);
            return new(world, (response["user_id"].Text, response["access_token"].Text), "");
        }
        var second = TakeOver();
        second.Request("user_reload");
        for (var hour = 0; hour < 20; hour++, _test.Now += TimeSpan.FromHours(1))
            second.Request("level_feedback", ("level", 1), ("rating", hour));
        var back = TakeOver();
        back.Send(match);
        Assert.Equal(coins, back.Request("user_reload")["coins"].Int);
    }

    [Fact]
    public void Stored_responses_are_deleted_once_they_have_arrived_or_the_player_stays_away()
    {
        var player = _test.Connect();
        var absent = _test.Connect();
        foreach (var client in (TestClient[])[player, absent])
            client.Request("user_reload");
        for (var match = 0; match < 300; match++, _test.Now += TimeSpan.FromSeconds(30))
            player.Request("golden_match");
        Assert.InRange(CountRows("done"), 20, 25);
        var session = new Session(static _ => { }, static () => { });
        _test.World.Process(session, Envelope.CreateMessage("user_auth", -1,
            [new("user_id", absent.UserId), new("access_token", absent.Token)], _test.Now, TestClient.Salt));
        for (var match = 0; match < 13_000; match++)
            _test.World.Process(session, Envelope.CreateMessage("golden_match", match, [], _test.Now, TestClient.Salt));
        _test.World.Commit();
        Assert.InRange(CountRows("done"), 6000, 7100);
        for (var day = 0; day < 3; day++)
        {
            _test.Now += TimeSpan.FromDays(1);
            _test.World.Tick();
            _test.World.Commit();
        }
        Assert.InRange(CountRows("done"), 0, 130);
    }

    [Fact]
    public void Growth_of_the_data_file_is_attributed_to_the_client_that_caused_it()
    {
        var busy = _test.Connect();
        var other = _test.Connect();
        var before = other.DatabaseGrowthInBytes;
        for (var i = 0; i < 1000; i++)
        {
            busy.Request("golden_match");
            other.Request("hello");
        }
        Assert.True(busy.DatabaseGrowthInBytes > 50_000, $"{busy.DatabaseGrowthInBytes}");
        Assert.Equal(before, other.DatabaseGrowthInBytes);
    }

    [Fact]
    public void Players_can_only_rate_levels_that_they_have_won()
    {
        var client = _test.Connect();
        client.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        for (var level = -1; level < 100; level++)
            client.Request("level_feedback", ("level", level), ("rating", 1));
        Assert.Equal(1, CountRows("rating"));
    }

    [Fact]
    public void A_script_that_wins_a_thousand_levels_at_once_does_not_lead_the_leaderboards()
    {
        var script = _test.Connect();
        var honest = _test.Connect();
        for (var level = 1; level <= 1000; level++)
            script.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3), ("golden_tiles_collected", 9));
        Assert.Equal(1000, script.Request("user_reload")["levels"].Count);
        var rankings = honest.Request("leaderboards");
        foreach (var list in (string[])["month_world", "alltime_world"])
            Assert.DoesNotContain(rankings[list].Take(90), row => row["user_id"].Text == script.UserId);

        // All wins of a player who was offline for days count, although they are reported at once.
        _test.Now += TimeSpan.FromDays(6);
        for (var level = 1; level <= 400; level++)
            honest.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        Assert.Equal(honest.Request("user_reload")["wisdom"].Int, honest.Request("leaderboards")["month_wisdom"].Int);
    }

    [Fact]
    public void Requests_with_impossible_times_cause_no_errors()
    {
        var client = _test.Connect();
        foreach (var time in (DateTime[])[DateTime.MinValue, new(9999, 12, 31), new(2000, 1, 1)])
        {
            client.RequestTime = time;
            client = _test.Connect(@as: client);
            foreach (var other in (DateTime[])[DateTime.MinValue, new(9999, 12, 31, 23, 59, 59), new(2036, 1, 1)])
                foreach (var request in RequestRouter.RequestNames.Where(static request => request != "recoverable_account_used"))
                    client.Send(Envelope.CreateMessage(request, 7,
                        [new("type", "normal"), new("level", "1"), new("item", "coins"), new("amount", "50")], other, TestClient.Salt));
        }
    }

    [Fact]
    public void Clubs_store_only_the_latest_chat_messages()
    {
        var client = _test.Connect();
        var club = client.Request("club_create", ("club_name", "Talkers"))["club_id"].Int;
        for (var line = 0; line < 200; line++, _test.Now += TimeSpan.FromSeconds(5))
            client.Request("club_chat", ("text", $"Line {line}"));
        Assert.Equal("Line 199", client.Request("club_chats")["chats"].Last(static line => line["self"].Bool)["data"]["data"].Text);
        Assert.InRange(_test.World.Database.Clubs.FindState(club)!.Length, 1000, 30_000);
    }

    [Fact]
    public void Players_who_keep_joining_and_leaving_a_club_do_not_make_its_data_grow()
    {
        var leader = _test.Connect();
        var visitor = _test.Connect();
        var club = leader.Request("club_create", ("club_name", "Owls"))["club_id"].Int;
        for (var day = 0; day < 7; day++, _test.Now += TimeSpan.FromDays(1))
        {
            for (var visit = 0; visit < 30; visit++)
            {
                visitor.Request("club_join", ("club_id", club));
                visitor.Request("club_leave");
            }
        }
        _test.Now += TimeSpan.FromDays(7);
        leader.Request("club_chat", ("text", "Where is everybody?"));
        Assert.InRange(_test.World.Database.Clubs.FindState(club)!.Length, 1000, 30_000);
    }
}
