namespace Morvane.World.Tests;

public sealed class ZenTests : IDisposable
{
    private readonly TestWorld _test = new() { Now = new(2026, 12, 22, 12, 0, 0, DateTimeKind.Utc) };

    public void Dispose() => _test.Dispose();

    [Fact]
    public void Each_reward_that_was_reached_is_given_once_also_after_the_week()
    {
        var guest = _test.Guest();
        var week = guest.Ask("user_reload")["zen_event"]["event_week"].Text;
        for (var level = 1; level <= 5; level++)
            guest.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 3), ("zen_event_week", week));
        var ladder = guest.Ask("zen_event", ("zen_event_week", week));
        Assert.Equal((9, 5, 0, 0), (ladder["event"].Count, ladder["progress"].Int, ladder["pass"].Int, ladder["claimed"].Count));

        // Two levels bring the second tier, seven the fourth; nobody has bought a pass.
        foreach (var (tier, type) in new[] { ("1", "free"), ("1", "free"), ("3", "free"), ("1", "pass"),
            ("-1", "free"), ("99", "free"), ("1", "all"), ("x", "free") })
            guest.Ask("zen_event_claim", ("zen_event_week", week), ("tier", tier), ("type", type));
        // A word that is no number reads as the first tier.
        Assert.Equal(["tier1_free", "tier0_free"], guest.Ask("zen_event", ("zen_event_week", week))["claimed"].Select(claim => claim.Text));
        Assert.Equal(20 + 50, guest.Ask("user_reload")["coins"].Int); // and 50 for the first subchapter

        _test.Now = _test.Now.AddDays(7);
        Assert.Equal(week, guest.Ask("user_reload")["zen_event"]["open_week"].Text);
        guest.Ask("zen_event_claim", ("zen_event_week", week), ("tier", 2), ("type", "free"));
        var player = guest.Ask("user_reload");
        Assert.Equal((7, ""), (player["zen_silver"].Int, player["zen_event"]["open_week"].Text));
        guest.Ask("zen_event_claim", ("zen_event_week", "2020.1"), ("tier", 0), ("type", "free"));
        Assert.Equal(1, guest.Ask("user_reload")["inventory"]["booster_shuffle"].Int);
    }

    [Fact]
    public void What_is_done_without_a_connection_counts_for_its_own_week()
    {
        var guest = _test.Guest();
        var zenWeek = guest.Ask("user_reload")["zen_event"]["event_week"].Text;
        var weekly = guest.Ask("objectives")["weekly"].Single(entry => entry["objective"].Text == "complete_levels");
        Assert.Equal(15, weekly["target"].Int);
        guest.Leave();

        var wednesday = _test.Now.AddDays(1);
        _test.Now = _test.Now.AddDays(7);
        guest = _test.Guest(@as: guest);
        guest.Made = wednesday;
        for (var level = 1; level <= 15; level++)
            guest.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 3), ("zen_event_week", zenWeek));
        guest.Ask("zen_event_claim", ("zen_event_week", zenWeek), ("tier", 2), ("type", "free"));
        guest.Ask("objectives_collect", ("objective", "complete_levels"), ("part", 0), ("type", "weekly"), ("week", weekly["week"].Int));
        guest.Made = null;
        var answer = guest.Ask("user_reload");
        // Three subchapters, and the objective.
        Assert.Equal((7, 3 * 50 + weekly["reward"]["coins"].Int), (answer["zen_silver"].Int, answer["coins"].Int));
        Assert.NotEqual(weekly["week"].Int, guest.Ask("objectives")["weekly"][0]["week"].Int);
    }
}
