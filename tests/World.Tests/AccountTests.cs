namespace Morvane.World.Tests;

public sealed class AccountTests : IDisposable
{
    private readonly TestWorld _test = new();

    public void Dispose() => _test.Dispose();

    private Guest On(string device, (string, string)? known = null) => new(_test.World, known, device);

    [Fact]
    public void Who_lost_his_files_is_offered_his_account_by_a_key_that_opens_once()
    {
        var guest = On(device: new('a', 32));
        guest.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        guest.Ask("level_complete", ("type", "daily_challenge"), ("date", "2026-12-20"));
        guest.Ask("ab_test", ("test", 160), ("group", "A"));
        guest.Ask("ab_test", ("test", 160), ("group", "B"));
        var newcomer = On(device: new('a', 32));
        var registration = newcomer.Registration;
        var found = registration["recoverable_account"];
        Assert.Equal("""["2026-12-20"] [{"test":160,"group":"B"}]""", $"{registration["daily_challenges"]} {registration["ab_tests"]}");
        Assert.Equal((guest.UserId, "You", 2), (found["user_id"].Text, found["username"].Text, found["max_level"].Int));
        Assert.False(On(device: new('b', 32)).Found.Exists);

        // He may let the question stand over the weekend.
        _test.Now += TimeSpan.FromDays(3);
        newcomer.Ask("recoverable_account_used");
        var back = On(new('a', 32), (found["user_id"].Text, found["access_token"].Text));
        Assert.Equal(1, back.Ask("user_reload")["levels"].Count);
        // The files may turn up again. Their key is ended, and no sign-in would bring the account back.
        var old = _test.Guest(@as: guest).Login;
        Assert.Equal(("authentication_failure", 0), (old["error"].Text, old["elsewhere"].Int));
    }

    [Fact]
    public void An_account_moves_to_the_device_on_which_its_player_signs_in()
    {
        using var world = new GameWorld(new() { DataFile = _test.File + "2", Salt = Guest.Salt, LocalIdentities = true });
        var (first, second) = (new Guest(world, null, new('a', 32)), new Guest(world, null, new('b', 32)));
        var (id, token) = world.SignIn("google", "Mira")!.Value;
        first.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        first.Ask("account_connect", ("provider", "google"), ("id", id), ("token", token));
        second.Ask("account_recover", ("provider", "google"), ("id", id), ("token", token));
        Assert.False(new Guest(world, null, new('a', 32)).Found.Exists);
        Assert.Equal(first.UserId, new Guest(world, null, new('b', 32)).Found["user_id"].Text);
    }

    [Fact]
    public void An_account_is_where_its_player_plays_and_nobody_is_offered_it_at_his_old_computer()
    {
        var owner = On(device: new('a', 32));
        owner.AskLine("level_complete type=normal level=1 stars=3");
        var asked = On(device: new('a', 32));
        _test.Now += TimeSpan.FromHours(1);
        var moved = On(new('b', 32), (owner.UserId, owner.Token));
        Assert.False(On(device: new('a', 32)).Found.Exists);
        Assert.Equal(owner.UserId, On(device: new('b', 32)).Found["user_id"].Text);

        // He still has the question before him, and says yes.
        asked.Ask("recoverable_account_used");
        Assert.Equal("authentication_failure", On(new('a', 32), (owner.UserId, asked.Found["access_token"].Text)).Login["error"].Text);
        Assert.Equal("user_auth", _test.Guest(@as: moved).Login["response"].Text);
        // A game of before doesn't say where it runs.
        Assert.Equal("user_auth", On("", (owner.UserId, owner.Token)).Login["response"].Text);
        Assert.Equal(owner.UserId, On(device: new('b', 32)).Found["user_id"].Text);
    }

    [Fact]
    public void What_was_offered_to_a_player_goes_with_him_and_waits_unless_somebody_plays_with_it()
    {
        var lost = On(device: new('a', 32));
        lost.AskLine("level_complete type=normal level=1 stars=3");
        _test.Now += TimeSpan.FromDays(1);
        var asked = On(device: new('a', 32));
        _test.Now += TimeSpan.FromDays(3);
        // From now on his game calls this computer by another name.
        _ = On(new('b', 32), (asked.UserId, asked.Token));
        _test.Now += TimeSpan.FromDays(3);
        var back = On(new('b', 32), (lost.UserId, asked.Found["access_token"].Text));
        Assert.Equal(1, back.Ask("user_reload")["levels"].Count);

        var brother = On(device: new('b', 32));
        _test.Now += TimeSpan.FromHours(1);
        _ = _test.Guest(@as: back);
        _test.Now += TimeSpan.FromDays(2);
        Assert.Equal("authentication_failure", On(new('b', 32), (lost.UserId, brother.Found["access_token"].Text)).Login["error"].Text);
        Assert.Equal("user_auth", _test.Guest(@as: back).Login["response"].Text);
        Assert.Equal(lost.UserId, On(device: new('b', 32)).Found["user_id"].Text);
    }
}
