namespace Morvane.World.Tests;

public sealed class AccountTests : IDisposable
{
    private readonly TestWorld _test = new();

    public void Dispose() => _test.Dispose();

    private TestClient Connect(string device, (string, string)? known = null) => new(_test.World, known, device);

    [Fact]
    public void A_player_who_lost_all_files_is_offered_the_account_last_used_on_the_device()
    {
        var client = Connect(device: new('a', 32));
        client.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        client.Request("level_complete", ("type", "daily_challenge"), ("date", "2026-12-20"));
        client.Request("settings_update", ("avatar", "7"));
        client.Request("ab_test", ("test", 160), ("group", "A"));
        client.Request("ab_test", ("test", 160), ("group", "B"));
        var newcomer = Connect(device: new('a', 32));
        var registration = newcomer.RegistrationResponse;
        var found = registration["recoverable_account"];
        Assert.Equal("""["2026-12-20"] [{"test":160,"group":"B"}]""", $"{registration["daily_challenges"]} {registration["ab_tests"]}");
        Assert.Equal((client.UserId, "You", 2, 7), (found["user_id"].Text, found["username"].Text, found["max_level"].Int, found["avatar"].Int));
        Assert.False(Connect(device: new('b', 32)).FoundAccount.Exists);

        // The player may leave the question unanswered over the weekend.
        _test.Now += TimeSpan.FromDays(3);
        newcomer.Request("recoverable_account_used");
        var back = Connect(new('a', 32), (found["user_id"].Text, found["access_token"].Text));
        Assert.Equal(1, back.Request("user_reload")["levels"].Count);
        // If the lost files turn up again, their token is revoked. Without a linked sign-in, it can't be renewed.
        var old = _test.Connect(@as: client).LoginResponse;
        Assert.Equal(("authentication_failure", 0), (old["error"].Text, old["elsewhere"].Int));
    }

    [Fact]
    public void An_account_moves_to_the_device_on_which_its_player_signs_in()
    {
        using var world = new GameWorld(new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, AllowsLocalSignIn = true });
        var first = new TestClient(world, null, new('a', 32));
        var second = new TestClient(world, null, new('b', 32));
        var (id, token) = world.SignIn("google", "Mira")!.Value;
        first.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        first.Request("account_connect", ("provider", "google"), ("id", id), ("token", token));
        second.Request("account_recover", ("provider", "google"), ("id", id), ("token", token));
        Assert.False(new TestClient(world, null, new('a', 32)).FoundAccount.Exists);
        Assert.Equal(first.UserId, new TestClient(world, null, new('b', 32)).FoundAccount["user_id"].Text);
    }

    [Fact]
    public void An_account_is_only_offered_on_the_device_on_which_its_player_last_played()
    {
        var owner = Connect(device: new('a', 32));
        owner.RequestLine("level_complete type=normal level=1 stars=3");
        var asked = Connect(device: new('a', 32));
        _test.Now += TimeSpan.FromHours(1);
        var moved = Connect(new('b', 32), (owner.UserId, owner.Token));
        Assert.False(Connect(device: new('a', 32)).FoundAccount.Exists);
        Assert.Equal(owner.UserId, Connect(device: new('b', 32)).FoundAccount["user_id"].Text);

        // The game on the first device still shows the offer, and the player accepts it.
        asked.Request("recoverable_account_used");
        Assert.Equal("authentication_failure", Connect(new('a', 32), (owner.UserId, asked.FoundAccount["access_token"].Text)).LoginResponse["error"].Text);
        Assert.Equal("user_auth", _test.Connect(@as: moved).LoginResponse["response"].Text);
        // Older games don't send a device id.
        Assert.Equal("user_auth", Connect("", (owner.UserId, owner.Token)).LoginResponse["response"].Text);
        Assert.Equal(owner.UserId, Connect(device: new('b', 32)).FoundAccount["user_id"].Text);
    }

    [Fact]
    public void An_account_offer_stays_valid_until_the_account_is_used_even_with_a_new_device_id()
    {
        var lost = Connect(device: new('a', 32));
        lost.RequestLine("level_complete type=normal level=1 stars=3");
        _test.Now += TimeSpan.FromDays(1);
        var asked = Connect(device: new('a', 32));
        _test.Now += TimeSpan.FromDays(3);
        // From now on, the game sends another id for the same device.
        _ = Connect(new('b', 32), (asked.UserId, asked.Token));
        _test.Now += TimeSpan.FromDays(3);
        var back = Connect(new('b', 32), (lost.UserId, asked.FoundAccount["access_token"].Text));
        Assert.Equal(1, back.Request("user_reload")["levels"].Count);

        var brother = Connect(device: new('b', 32));
        _test.Now += TimeSpan.FromHours(1);
        _ = _test.Connect(@as: back);
        _test.Now += TimeSpan.FromDays(2);
        Assert.Equal("authentication_failure", Connect(new('b', 32), (lost.UserId, brother.FoundAccount["access_token"].Text)).LoginResponse["error"].Text);
        Assert.Equal("user_auth", _test.Connect(@as: back).LoginResponse["response"].Text);
        Assert.Equal(lost.UserId, Connect(device: new('b', 32)).FoundAccount["user_id"].Text);
    }
}
