namespace Morvane.World.Tests;

/// <summary>Whatever one player does, the others keep their time, their disk and their places.</summary>
public sealed class CrowdTests : IDisposable
{
    private readonly TestWorld _test = new();

    public void Dispose() => _test.Dispose();

    private long Count(string table)
    {
        using var file = new Microsoft.Data.Sqlite.SqliteConnection($"Data Source={_test.File};Pooling=false;Mode=ReadOnly");
        file.Open();
        using var command = file.CreateCommand();
        command.CommandText = $"select count(*) from {table}";
        return (long)command.ExecuteScalar()!;
    }

    [Fact]
    public void A_request_whose_answer_gets_lost_again_and_again_is_booked_once()
    {
        var guest = _test.Guest();
        guest.Ask("golden_match");
        var match = guest.LastSent;
        for (var login = 0; login < 5; login++)
        {
            _test.Now += TimeSpan.FromDays(1);
            guest = _test.Guest(@as: guest);
            if (login % 2 == 0)
                guest.Send(match);
        }
        Assert.Equal(6, guest.Ask("user_reload")["coins"].Int);
    }

    [Fact]
    public void What_the_former_device_could_not_hear_is_booked_once_though_another_one_has_played_on()
    {
        using var world = new GameWorld(new() { DataFile = _test.File + "2", Salt = Guest.Salt, LocalIdentities = true, Clock = () => _test.Now });
        var first = new Guest(world);
        var (id, token) = world.SignIn("google", "Mira")!.Value;
        (string, object)[] identity = [("provider", "google"), ("id", id), ("token", token)];
        first.Ask("account_connect", identity);
        first.Ask("golden_match");
        var match = first.LastSent;
        var coins = first.Ask("user_reload")["coins"].Int;
        Guest TakeOver()
        {
            var answer = new Guest(world).Ask("account_recover", identity);
            return new(world, (answer["user_id"].Text, answer["access_token"].Text), "");
        }
        var second = TakeOver();
        second.Ask("user_reload");
        for (var hour = 0; hour < 20; hour++, _test.Now += TimeSpan.FromHours(1))
            second.Ask("level_feedback", ("level", 1), ("rating", hour));
        var back = TakeOver();
        back.Send(match);
        Assert.Equal(coins, back.Ask("user_reload")["coins"].Int);
    }

    [Fact]
    public void Notes_of_answers_end_when_these_have_arrived_or_nobody_comes_for_them()
    {
        var (player, absent) = (_test.Guest(), _test.Guest());
        foreach (var guest in (Guest[])[player, absent])
            guest.Ask("user_reload");
        for (var match = 0; match < 300; match++, _test.Now += TimeSpan.FromSeconds(30))
            player.Ask("golden_match");
        Assert.InRange(Count("done"), 20, 25);
        var visit = new Visit(static _ => { }, static () => { });
        _test.World.Take(visit, Envelope.Write("user_auth", -1, [new("user_id", absent.UserId), new("access_token", absent.Token)], _test.Now, Guest.Salt));
        for (var match = 0; match < 13_000; match++)
            _test.World.Take(visit, Envelope.Write("golden_match", match, [], _test.Now, Guest.Salt));
        _test.World.Commit();
        Assert.InRange(Count("done"), 6000, 7100);
        for (var day = 0; day < 3; day++)
        {
            _test.Now += TimeSpan.FromDays(1);
            _test.World.Tick();
            _test.World.Commit();
        }
        Assert.InRange(Count("done"), 0, 130);
    }

    [Fact]
    public void The_file_grows_at_the_cost_of_who_fills_it()
    {
        var (busy, other) = (_test.Guest(), _test.Guest());
        var before = other.Grown;
        for (var i = 0; i < 1000; i++)
        {
            busy.Ask("golden_match");
            other.Ask("hello");
        }
        Assert.True(busy.Grown > 50_000, $"{busy.Grown}");
        Assert.Equal(before, other.Grown);
    }

    [Fact]
    public void Levels_are_rated_only_by_who_has_won_them()
    {
        var guest = _test.Guest();
        guest.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        for (var level = -1; level < 100; level++)
            guest.Ask("level_feedback", ("level", level), ("rating", 1));
        Assert.Equal(1, Count("rating"));
    }

    [Fact]
    public void A_script_wins_for_itself_but_is_not_first_in_the_world()
    {
        var (script, honest) = (_test.Guest(), _test.Guest());
        for (var level = 1; level <= 1000; level++)
            script.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 3), ("golden_tiles_collected", 9));
        Assert.Equal(1000, script.Ask("user_reload")["levels"].Count);
        var rankings = honest.Ask("leaderboards");
        foreach (var list in (string[])["month_world", "alltime_world"])
            Assert.DoesNotContain(rankings[list].Take(90), row => row["user_id"].Text == script.UserId);

        // Who comes back from weeks without a connection has all of it counted.
        _test.Now += TimeSpan.FromDays(6);
        for (var level = 1; level <= 400; level++)
            honest.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        Assert.Equal(honest.Ask("user_reload")["wisdom"].Int, honest.Ask("leaderboards")["month_wisdom"].Int);
    }

    [Fact]
    public void An_impossible_clock_harms_nobody()
    {
        var guest = _test.Guest();
        foreach (var time in (DateTime[])[DateTime.MinValue, new(9999, 12, 31), new(2000, 1, 1)])
        {
            guest.Made = time;
            guest = _test.Guest(@as: guest);
            foreach (var other in (DateTime[])[DateTime.MinValue, new(9999, 12, 31, 23, 59, 59), new(2036, 1, 1)])
                foreach (var request in Requests.All.Where(static request => request != "recoverable_account_used"))
                    guest.Send(Envelope.Write(request, 7, [new("type", "normal"), new("level", "1"), new("item", "coins"), new("amount", "50")], other, Guest.Salt));
        }
    }

    [Fact]
    public void A_club_keeps_no_more_talk_than_anybody_reads()
    {
        var guest = _test.Guest();
        var club = guest.Ask("club_create", ("club_name", "Talkers"))["club_id"].Int;
        for (var line = 0; line < 200; line++, _test.Now += TimeSpan.FromSeconds(5))
            guest.Ask("club_chat", ("text", $"Line {line}"));
        Assert.Equal("Line 199", guest.Ask("club_chats")["chats"].Last(static line => line["self"].Bool)["data"]["data"].Text);
        Assert.InRange(_test.World.Store.StateOfClub(club)!.Length, 1000, 30_000);
    }
}
