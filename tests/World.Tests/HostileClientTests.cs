namespace Morvane.World.Tests;

/// <summary>Anybody can read the salt from the game, and send any request. This must neither harm other players nor bring a gain.</summary>
public sealed class HostileClientTests : IDisposable
{
    private readonly TestWorld _test = new();
    private readonly TestClient _victim;

    public HostileClientTests() => _victim = _test.Connect();

    public void Dispose() => _test.Dispose();

    public static TheoryData<string> InvalidMessages =>
    [
        "", "{}", "nonsense", new string('x', 100_000), "\0\0\0\0", $"{new string('[', 60_000)}",
        "{\"request\":\"hello\",\"request_id\":\"1\"}",
        Envelope.CreateMessage("hello", 1, [], default, TestClient.Salt).Replace("hello", "hallo"),
        Envelope.CreateMessage("hello", 1, [], default, "another salt"),
        Envelope.CreateMessage("hello", 1, [], default, TestClient.Salt)[..^1],
        Sign("""{"request":"hello","request":"user_reload","request_id":"1"}"""),
        Sign("""{"request":{"a":1},"request_id":"1"}"""),
        Sign("""{"request_id":"1"}"""),
        Sign("""["request","hello"]"""),
        Sign("""{"request":"hello","request_id":"many letters"}"""),
        Envelope.CreateMessage("club_chat", 1, [new("text", new string('a', 70_000))], default, TestClient.Salt),
    ];

    private static string Sign(string body) =>
        $"{body[..^1]},\"request_signature\":\"{Morvane.Base.Sha1.ComputeHex(body + TestClient.Salt)}\"}}";

    [Theory]
    [MemberData(nameof(InvalidMessages))]
    public void Clients_that_send_invalid_messages_are_disconnected(string message)
    {
        var client = _test.Connect();
        Assert.False(client.Send(message).Exists);
        Assert.True(client.IsDisconnected);
        Assert.Equal("hello", _victim.Request("hello")["response"].Text);
    }

    [Theory]
    [InlineData("hello")]
    [InlineData("user_reload")]
    [InlineData("golden_match")]
    [InlineData("club_list")]
    [InlineData("recoverable_account_used")]
    public void Requests_before_the_login_are_ignored_and_close_the_connection(string request)
    {
        var received = new List<string>();
        var isDisconnected = false;
        var session = new Session(received.Add, () => isDisconnected = true);
        _test.World.Process(session, Envelope.CreateMessage(request, 1, [new("user_id", _victim.UserId)], default, TestClient.Salt));
        _test.World.Commit();
        Assert.Equal((0, true), (received.Count, isDisconnected));
    }

    /// <summary>Requests, as in "level_complete type=normal". VICTIM stands for the id of another player.</summary>
    [Theory]
    [InlineData("user_reload user_id=VICTIM")]
    [InlineData("settings_update user_id=VICTIM firebase_token=mine")]
    [InlineData("account_disconnect provider=google user_id=VICTIM")]
    [InlineData("account_recover provider=google id=VICTIM token=x.y.z")]
    [InlineData("account_recover provider=google id=VICTIM token=e30.e30.")]
    [InlineData("account_recover provider=google id=7 token=e30.eyJzdWIiOiI3IiwiZXhwIjoxZTMwMH0.e30")]
    [InlineData("club_kick user_id=VICTIM")]
    [InlineData("club_accept user_id=VICTIM")]
    [InlineData("club_help user_id=VICTIM")]
    [InlineData("friend_reward_claim friend_id=VICTIM reward=reached_level_12")]
    [InlineData("level_complete type=normal level=99999 stars=3")]
    [InlineData("level_complete type=normal level=-1 stars=3")]
    [InlineData("level_complete type=daily_challenge date=2999-01-01")]
    [InlineData("level_complete type=daily_challenge date=1990-01-01")]
    [InlineData("level_complete type=daily_challenge date=');drop_table_player;--")]
    [InlineData("booster_use type=undo currency=inventory")]
    [InlineData("booster_use type=99 currency=coins")]
    [InlineData("daily_gift item=coins amount=-500 multiplier=2")]
    [InlineData("daily_gift item=booster_undo amount=1000000 multiplier=1000000")]
    [InlineData("objectives_collect objective=complete_levels part=1 type=alltime")]
    [InlineData("zen_event_claim tier=8 type=free zen_event_week=2026.52")]
    [InlineData("ingame_purchase type=avatar item=29 currency=zen_silver")]
    [InlineData("ingame_purchase type=tileset item=2 currency=zen_silver")]
    [InlineData("announcement_collect id=hello")]
    [InlineData("add_coins coins=1000000")]
    [InlineData("random_reward item=coins amount=1000000")]
    [InlineData("iap_purchase item=pack_coins_1000000 external_id=x")]
    [InlineData("no_such_request")]
    public void False_reports_neither_benefit_the_sender_nor_harm_other_players(string request)
    {
        var client = _test.Connect();
        var before = GetPossessions(client);
        var others = GetPossessions(_victim);
        Assert.True(client.RequestLine(request.Replace("VICTIM", _victim.UserId))["response"].Exists);
        Assert.Equal((before, others), (GetPossessions(client), GetPossessions(_victim)));
    }

    private static string GetPossessions(TestClient client)
    {
        var all = client.Request("user_reload");
        return string.Join(' ', new[] { "coins", "wisdom", "zen_silver", "piggy_bank", "inventory", "tilesets", "avatars", "levels", "settings", "club_id" }
            .Select(member => all[member].ToString()));
    }

    /// <summary>A game may have been played offline before its player was registered, but not for long.</summary>
    [Fact]
    public void Daily_gifts_from_long_before_the_registration_are_not_credited()
    {
        var client = _test.Connect();
        for (var day = 1; day <= 400; day++)
            client.Send(Envelope.CreateMessage("daily_gift", day,
                [new("item", "coins"), new("amount", "50")], _test.Now.AddDays(day - 400), TestClient.Salt));
        Assert.InRange(client.Request("user_reload")["coins"].Int, 50, 16 * 50);
    }

    [Fact]
    public void The_number_of_clubs_that_a_player_can_found_per_day_is_limited()
    {
        var client = _test.Connect();
        var responses = Enumerable.Range(0, 100).Select(number => client.Request("club_create", ("club_name", $"Club {number}"))).ToList();
        Assert.InRange(responses.Count(static response => response["club_id"].Exists), 10, 30);
        _test.Now += TimeSpan.FromDays(1);
        Assert.True(client.Request("club_create", ("club_name", "Another")) is { } next && next["club_id"].Exists);
    }

    /// <summary>The test fails with any request that causes an exception in the server, see <see cref="TestWorld"/>.</summary>
    [Fact]
    public void Requests_with_random_parameters_cause_no_errors()
    {
        string[] requests = [.. RequestRouter.RequestNames], names =
        [
            "amount", "app_version", "authorization_code", "auto_leave", "avatar", "club_color", "club_description", "club_icon", "club_id", "club_name",
            "currency", "date", "device_id", "external_id", "friend_code", "friend_id", "golden_tiles_collected", "id", "item", "join_type", "language",
            "level", "multiplier", "objective", "part", "provider", "rating", "reward", "stars", "text", "tier", "tileset", "timer_challenge",
            "timer_challenge_reward_item", "token", "type", "user_id", "username", "week", "wisdom_required", "zen_event_week",
        ], values =
        [
            "", "0", "1", "-1", "2", "5", "100", "2147483647", "-2147483648", "99999999999999999999", "1e300",
            "NaN", "null", "0001-01-01", "9999-12-31", "2026-02-30",
            "2026-12-20", "normal", "daily_challenge", "coins", "inventory", "booster_undo", "free", "pass",
            "google", "weekly", "alltime", "tileset", "pack_super",
            "dynamic_piggy_bank", "holiday_", "2026.52", "\0\n\u202E", "'; drop table player; --", "%", "{level}",
            "👩‍👩‍👧‍👦", new string('a', 5000), _victim.UserId,
        ];
        var random = new Random(7);
        var client = _test.Connect();
        for (var i = 0; i < 2000; i++)
        {
            (string, object)[] parameters = [.. random.GetItems(names, random.Next(60)).Distinct()
                .Select(name => (name, (object)values[random.Next(values.Length)]))];
            client.Request(requests[random.Next(requests.Length)], parameters);
            if (client.IsDisconnected)
                client = _test.Connect();
            _test.Now += TimeSpan.FromMinutes(random.Next(30));
        }
        Assert.Equal("hello", _test.Connect(@as: _victim).Request("hello")["response"].Text);
    }

    [Fact]
    public void Player_names_are_shortened_and_lose_control_characters()
    {
        var client = _test.Connect();
        client.Request("settings_update", ("username", "\u0007  Longer than a\nname may ever be"), ("firebase_token", "secret"));
        var settings = client.Request("user_reload")["settings"];
        Assert.Equal(("Longer than a n", false), (settings["username"].Text, settings["firebase_token"].Exists));
    }
}
