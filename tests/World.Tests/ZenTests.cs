using System.Globalization;

namespace Morvane.World.Tests;

public sealed class ZenTests : IDisposable
{
    private readonly TestWorld _test = new() { Now = new(2026, 12, 22, 12, 0, 0, DateTimeKind.Utc) };

    public void Dispose() => _test.Dispose();

    [Fact]
    public void Each_unlocked_zen_event_reward_can_be_claimed_once_even_after_the_week()
    {
        var client = _test.Connect();
        var week = client.Request("user_reload")["zen_event"]["event_week"].Text;
        for (var level = 1; level <= 6; level++)
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3), ("zen_event_week", week));
        var ladder = client.Request("zen_event", ("zen_event_week", week));
        Assert.Equal((9, 6, 0, 0), (ladder["event"].Count, ladder["progress"].Int, ladder["pass"].Int, ladder["claimed"].Count));

        // Two levels unlock the second tier, and seven the fourth. The player has no zen pass.
        foreach (var (tier, type) in new[] { ("1", "free"), ("1", "free"), ("3", "free"), ("1", "pass"),
            ("-1", "free"), ("99", "free"), ("1", "all"), ("x", "free") })
            client.Request("zen_event_claim", ("zen_event_week", week), ("tier", tier), ("type", type));
        // A tier that isn't a number counts as the first one.
        Assert.Equal(["tier1_free", "tier0_free"], client.Request("zen_event", ("zen_event_week", week))["claimed"].Select(claim => claim.Text));
        Assert.Equal(20 + 50, client.Request("user_reload")["coins"].Int); // and 50 for the first subchapter

        _test.Now = _test.Now.AddDays(7);
        Assert.Equal(week, client.Request("user_reload")["zen_event"]["open_week"].Text);
        client.Request("zen_event_claim", ("zen_event_week", week), ("tier", 2), ("type", "free"));
        var player = client.Request("user_reload");
        Assert.Equal((7, ""), (player["zen_silver"].Int, player["zen_event"]["open_week"].Text));
        client.Request("zen_event_claim", ("zen_event_week", "2020.1"), ("tier", 0), ("type", "free"));
        Assert.Equal(1, client.Request("user_reload")["inventory"]["booster_shuffle"].Int);
    }

    [Fact]
    public void Offline_progress_counts_for_the_week_in_which_it_was_made()
    {
        var client = _test.Connect();
        var zenWeek = client.Request("user_reload")["zen_event"]["event_week"].Text;
        var weekly = client.Request("objectives")["weekly"].Single(entry => entry["objective"].Text == "complete_levels");
        Assert.Equal(15, weekly["target"].Int);
        client.Disconnect();

        var wednesday = _test.Now.AddDays(1);
        _test.Now = _test.Now.AddDays(7);
        client = _test.Connect(@as: client);
        client.RequestTime = wednesday;
        for (var level = 1; level <= 15; level++)
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3), ("zen_event_week", zenWeek));
        client.Request("zen_event_claim", ("zen_event_week", zenWeek), ("tier", 2), ("type", "free"));
        client.Request("objectives_collect", ("objective", "complete_levels"), ("part", 0), ("type", "weekly"), ("week", weekly["week"].Int));
        client.RequestTime = null;
        var response = client.Request("user_reload");
        // Coins for three subchapters and the objective.
        Assert.Equal((7, 3 * 50 + weekly["reward"]["coins"].Int), (response["zen_silver"].Int, response["coins"].Int));
        Assert.NotEqual(weekly["week"].Int, client.Request("objectives")["weekly"][0]["week"].Int);
    }

    /// <summary>After a change of the account or computer, the game doesn't name the week until the player opens the event again.</summary>
    [Theory]
    [InlineData(true, "2026-12-25 09:55", 3)]
    [InlineData(true, "2026-12-25 10:05", 1)]
    [InlineData(false, "2026-12-25 09:55", 0)]
    public void Wins_count_for_a_joined_zen_event_even_if_the_game_has_forgotten_it(bool hasJoined, string winTime, int expectedProgress)
    {
        var client = _test.Connect();
        var week = client.Request("user_reload")["zen_event"]["event_week"].Text;
        if (hasJoined)
            client.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3), ("zen_event_week", week));
        _test.Now = DateTime.SpecifyKind(DateTime.Parse(winTime, CultureInfo.InvariantCulture), DateTimeKind.Utc);
        foreach (var level in (int[])[2, 3])
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        Assert.Equal(expectedProgress, client.Request("zen_event", ("zen_event_week", week))["progress"].Int);
    }
}
