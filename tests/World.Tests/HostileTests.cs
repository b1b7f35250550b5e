namespace Morvane.World.Tests;

/// <summary>Everybody can read the salt out of the game and say whatever he likes. He may harm nobody, and gain nothing.</summary>
public sealed class HostileTests : IDisposable
{
    private readonly TestWorld _test = new();
    private readonly Guest _victim;

    public HostileTests() => _victim = _test.Guest();

    public void Dispose() => _test.Dispose();

    public static TheoryData<string> Damaged =>
    [
        "", "{}", "nonsense", new string('x', 100_000), "\0\0\0\0", $"{new string('[', 60_000)}",
        "{\"request\":\"hello\",\"request_id\":\"1\"}",
        Envelope.Write("hello", 1, [], default, Guest.Salt).Replace("hello", "hallo"),
        Envelope.Write("hello", 1, [], default, "another salt"),
        Envelope.Write("hello", 1, [], default, Guest.Salt)[..^1],
        Signed("""{"request":"hello","request":"user_reload","request_id":"1"}"""),
        Signed("""{"request":{"a":1},"request_id":"1"}"""),
        Signed("""{"request_id":"1"}"""),
        Signed("""["request","hello"]"""),
        Signed("""{"request":"hello","request_id":"many letters"}"""),
        Envelope.Write("club_chat", 1, [new("text", new string('a', 70_000))], default, Guest.Salt),
    ];

    private static string Signed(string body) =>
        $"{body[..^1]},\"request_signature\":\"{Morvane.Base.Sha1.Hex(body + Guest.Salt)}\"}}";

    [Theory]
    [MemberData(nameof(Damaged))]
    public void Whoever_sends_nonsense_is_sent_away(string message)
    {
        var guest = _test.Guest();
        Assert.False(guest.Send(message).Exists);
        Assert.True(guest.IsSentAway);
        Assert.Equal("hello", _victim.Ask("hello")["response"].Text);
    }

    [Theory]
    [InlineData("hello")]
    [InlineData("user_reload")]
    [InlineData("golden_match")]
    [InlineData("club_list")]
    [InlineData("recoverable_account_used")]
    public void Before_the_login_nothing_is_done(string request)
    {
        var (heard, gone) = (new List<string>(), false);
        var visit = new Visit(heard.Add, () => gone = true);
        _test.World.Take(visit, Envelope.Write(request, 1, [new("user_id", _victim.UserId)], default, Guest.Salt));
        _test.World.Commit();
        Assert.Equal((0, true), (heard.Count, gone));
    }

    /// <summary>Requests, as in "level_complete type=normal". VICTIM is the other player.</summary>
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
    public void Nothing_is_gained_by_lies(string text)
    {
        var guest = _test.Guest();
        var (before, others) = (Wealth(guest), Wealth(_victim));
        Assert.True(guest.AskLine(text.Replace("VICTIM", _victim.UserId))["response"].Exists);
        Assert.Equal((before, others), (Wealth(guest), Wealth(_victim)));
    }

    private static string Wealth(Guest guest)
    {
        var all = guest.Ask("user_reload");
        return string.Join(' ', new[] { "coins", "wisdom", "zen_silver", "piggy_bank", "inventory", "tilesets", "avatars", "levels", "settings", "club_id" }
            .Select(member => all[member].ToString()));
    }

    /// <summary>A game may have been played before it first met the world, but not for years.</summary>
    [Fact]
    public void The_past_brings_no_gifts()
    {
        var guest = _test.Guest();
        for (var day = 1; day <= 400; day++)
            guest.Send(Envelope.Write("daily_gift", day, [new("item", "coins"), new("amount", "50")], _test.Now.AddDays(day - 400), Guest.Salt));
        Assert.InRange(guest.Ask("user_reload")["coins"].Int, 50, 16 * 50);
    }

    [Fact]
    public void Nobody_fills_the_world_with_clubs_or_a_chat_with_his_coming_and_going()
    {
        var guest = _test.Guest();
        var answers = Enumerable.Range(0, 100).Select(number => guest.Ask("club_create", ("club_name", $"Club {number}"))).ToList();
        Assert.InRange(answers.Count(static answer => answer["club_id"].Exists), 10, 30);
        _test.Now += TimeSpan.FromDays(1);
        Assert.True(guest.Ask("club_create", ("club_name", "Another")) is { } next && next["club_id"].Exists);
    }

    /// <summary>Each request fails this test if it fails in the world.</summary>
    [Fact]
    public void Whatever_is_said_the_world_has_an_answer()
    {
        string[] requests = [.. Requests.All], names =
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
        var (random, guest) = (new Random(7), _test.Guest());
        for (var i = 0; i < 2000; i++)
        {
            (string, object)[] parameters = [.. random.GetItems(names, random.Next(60)).Distinct()
                .Select(name => (name, (object)values[random.Next(values.Length)]))];
            guest.Ask(requests[random.Next(requests.Length)], parameters);
            if (guest.IsSentAway)
                guest = _test.Guest();
            _test.Now += TimeSpan.FromMinutes(random.Next(30));
        }
        Assert.Equal("hello", _test.Guest(@as: _victim).Ask("hello")["response"].Text);
    }

    [Fact]
    public void Names_are_short_and_hold_no_control_signs()
    {
        var guest = _test.Guest();
        guest.Ask("settings_update", ("username", "\u0007  Longer than a\nname may ever be"), ("firebase_token", "secret"));
        var settings = guest.Ask("user_reload")["settings"];
        Assert.Equal(("Longer than a n", false), (settings["username"].Text, settings["firebase_token"].Exists));
    }
}
