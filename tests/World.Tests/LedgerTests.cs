using System.Globalization;
using Microsoft.Data.Sqlite;
using Morvane.Rules;

namespace Morvane.World.Tests;

public sealed class LedgerTests : IDisposable
{
    private readonly TestWorld _test = new();

    public void Dispose() => _test.Dispose();

    /// <summary>What a new player has after some requests.</summary>
    [Theory]
    [InlineData(6, "golden_match")]
    [InlineData(18, "golden_match", "golden_match", "golden_match", "golden_match")]
    [InlineData(36, "level_start type=normal level=1",
        "golden_match", "golden_match", "golden_match", "golden_match", "golden_match", "golden_match", "golden_match")]
    [InlineData(500, "daily_gift item=coins amount=250 multiplier=2", "daily_gift item=coins amount=250 multiplier=2")]
    [InlineData(0, "daily_gift item=coins amount=9999 multiplier=1")]
    [InlineData(50, "level_complete type=normal level=1 stars=3", "level_complete type=normal level=2 stars=3",
        "level_complete type=normal level=3 stars=3", "level_complete type=normal level=4 stars=3")]
    [InlineData(0, "level_complete type=normal level=4 stars=3")]
    [InlineData(720, "level_start type=normal level=13", "level_start type=normal level=13")]
    [InlineData(0, "free_coins", "level_revive level=1 currency=coins")]
    [InlineData(90, "iap_purchase item=pack_coins_240 external_id=a", "booster_use type=shuffle currency=coins", "booster_use type=undo currency=inventory")]
    [InlineData(75, "free_coins", "level_start type=normal level=1 timer_challenge=25", "free_coins",
        "level_complete type=normal level=1 stars=1 timer_challenge_reward_item=coins timer_challenge=50")]
    [InlineData(0, "level_complete type=normal level=1 stars=1 timer_challenge_reward_item=coins timer_challenge=50")]
    [InlineData(240, "iap_purchase item=pack_coins_240 external_id=a", "iap_purchase item=pack_coins_240 external_id=a")]
    [InlineData(6000, "iap_purchase item=holiday_christmas_xl_2026 external_id=b")]
    [InlineData(25, "level_start type=normal level=1", "settings_update username=Mira",
        "objectives_collect objective=change_your_username part=1 type=alltime", "objectives_collect objective=change_your_username part=1 type=alltime")]
    public void Coins_follow_from_what_the_game_reports(int coins, params string[] requests)
    {
        var guest = _test.Guest();
        foreach (var request in requests)
            Assert.True(guest.AskLine(request).Exists);
        Assert.Equal(coins, guest.Ask("user_reload")["coins"].Int);
    }

    [Theory]
    [InlineData("complete_challenges", 1, "level_complete type=daily_challenge date=2026-12-20")]
    [InlineData("complete_levels", 1, "level_complete type=normal level=1 stars=3")]
    [InlineData("match_golden_tiles", 2, "golden_match")]
    [InlineData("daily_gift", 1, "daily_gift item=coins amount=250 multiplier=1")]
    [InlineData("zen_event", 1, "level_complete type=normal level=1 stars=3", "level_complete type=normal level=1 stars=3 zen_event_week=2026.52")]
    public void Objectives_count_what_the_game_reports(string objective, int progress, params string[] requests)
    {
        var guest = _test.Guest();
        Assert.Equal(0, Progress());
        foreach (var request in requests)
            guest.AskLine(request);
        Assert.Equal(progress, Progress());

        int Progress() => guest.Ask("objectives")["alltime"].Single(row => row["objective"].Text == objective)["progress"].Int;
    }

    /// <summary>What twenty weeks never ask of a player who has come to a level.</summary>
    [Theory]
    [InlineData(20, "club_help match_golden_tiles zen_event")]
    [InlineData(51, "match_golden_tiles zen_event")]
    [InlineData(61, "zen_event")]
    [InlineData(80, "")]
    public void A_week_asks_only_for_what_the_player_has(int level, string never)
    {
        var guest = _test.Guest();
        for (var won = 1; won < level; won++)
            guest.Ask("level_complete", ("type", "normal"), ("level", won), ("stars", 3));
        var asked = new HashSet<string>();
        for (var week = 0; week < 20; week++, _test.Now += TimeSpan.FromDays(7))
        {
            var weekly = guest.Ask("objectives")["weekly"].TakeLast(6).Select(static row => row["objective"].Text).ToList();
            Assert.Equal(6, weekly.Distinct().Count());
            asked.UnionWith(weekly);
        }
        Assert.Equal(never, string.Join(' ', new[] { "club_help", "match_golden_tiles", "zen_event" }.Except(asked)));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(41)]
    [InlineData(201)]
    public void A_week_that_asks_for_boosters_pays_at_least_half_of_their_price(int level)
    {
        var guest = _test.Guest();
        for (var won = 1; won < level; won++)
            guest.Ask("level_complete", ("type", "normal"), ("level", won), ("stars", 3));
        var boosters = Enum.GetValues<E_BoosterName>();
        var asked = new HashSet<E_BoosterName>();
        for (var week = 0; week < 20; week++, _test.Now += TimeSpan.FromDays(7))
            foreach (var row in guest.Ask("objectives")["weekly"])
                foreach (var booster in boosters.Where(booster => row["objective"].Text == $"use_{booster}s"))
                {
                    var paid = row["reward"]["coins"].Int + boosters.Sum(reward => row["reward"][$"booster_{reward}"].Int * Prices.Of(reward));
                    Assert.InRange(paid, row["target"].Int * Prices.Of(booster) / 2, int.MaxValue);
                    asked.Add(booster);
                }
        Assert.Equal([E_BoosterName.undo, E_BoosterName.magic_wand, E_BoosterName.shuffle], asked.Order());
    }

    [Fact]
    public void What_was_reached_in_a_week_can_be_claimed_in_the_next()
    {
        var guest = _test.Guest();
        var goal = guest.Ask("objectives")["weekly"].Single(static row => row["objective"].Text == "complete_levels");
        for (var level = 1; level <= goal["target"].Int; level++)
            guest.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        _test.Now += TimeSpan.FromDays(7);
        Assert.Contains(guest.Ask("objectives")["weekly"], row => (row["week"].Int, row["progress"].Int) == (goal["week"].Int, goal["target"].Int));
    }

    /// <param name="goesOn">The last step was done when the next week had begun: the game hears of that only when somebody looks.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void At_home_that_needs_no_look_at_the_goals_before_the_week_ends(bool goesOn)
    {
        using var home = new TestWorld(atHome: true);
        var guest = home.Guest(@as: _test.Guest());
        var week = guest.Ask("objectives")["weekly"].First()["week"].Int;
        var copy = new HomeCopy
        {
            AllTimeObjectives = ObjectivesLocalDatabase.GetInitialAllTimeObjectives(),
            // As the game counts: reached it calls only what the world has called so.
            WeeklyObjectives = [new() { objectiveType = E_ObjectiveType.complete_levels, progress = 15, goal = 15, week = week }],
        };
        home.Now += TimeSpan.FromDays(7);
        if (goesOn)
            guest.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        guest.Send(Envelope.Write("user_reload", 900, [], default, Guest.Salt), copy);
        Assert.Contains(guest.Ask("objectives")["weekly"], row => row["week"].Int == week);
    }

    [Fact]
    public void What_a_game_without_a_connection_pays_for_a_week_that_is_over_stays_paid()
    {
        var guest = _test.Guest();
        var goal = guest.Ask("objectives")["weekly"].Single(static row => row["objective"].Text == "complete_levels");
        Win(1, goal["target"].Int - 1);
        // It hears of new weeks only when it can ask, and goes on counting for the one that it knows.
        _test.Now += TimeSpan.FromDays(14);
        Win(goal["target"].Int, goal["target"].Int);
        var before = Coins();
        for (var times = 0; times < 2; times++)
            guest.Ask("objectives_collect", ("objective", "complete_levels"), ("part", 0), ("type", "weekly"), ("week", goal["week"].Int));
        Assert.Equal(before + goal["reward"]["coins"].Int, Coins());

        int Coins() => guest.Ask("user_reload")["coins"].Int;
        void Win(int first, int last)
        {
            for (var level = first; level <= last; level++)
                guest.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        }
    }

    [Fact]
    public void A_piggy_bank_is_for_sale_once_it_is_half_full_and_pays_all_that_is_in_it()
    {
        var guest = _test.Guest();
        for (var level = 1; level <= 24; level++)
        {
            guest.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
            Assert.Equal(level >= 23, guest.Ask("shop_items")["items"].Any(static item => item["name"].Text.EndsWith("piggy_bank", StringComparison.Ordinal)));
        }
        var before = guest.Ask("user_reload");
        guest.AskLine("iap_purchase item=dynamic_piggy_bank external_id=a");
        var after = guest.Ask("user_reload");
        Assert.Equal((before["coins"].Int + before["piggy_bank"].Int, 0), (after["coins"].Int, after["piggy_bank"].Int));
    }

    [Fact]
    public void Bolts_for_a_tournament_are_sold_to_who_can_play_in_it()
    {
        var guest = _test.Guest();
        // A Saturday.
        _test.Now += TimeSpan.FromDays(3);
        for (var level = 1; level <= 60; level++)
        {
            Assert.DoesNotContain(guest.Ask("shop_items")["items"], static item => item["name"].Text == "pack_tournament_thunder");
            guest.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        }
        Assert.Contains(guest.Ask("shop_items")["items"], static item => item["name"].Text == "pack_tournament_thunder");
    }

    [Fact]
    public void Two_levels_bring_an_offer()
    {
        var guest = _test.Guest();
        for (var level = 1; level <= 20; level++)
        {
            guest.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
            Assert.Equal(level switch { < 11 => 0, < 18 => 1, _ => 2 }, guest.Pushes.Count);
        }
        Assert.Contains("dynamic_starter_pack", guest.Pushes[0]);
        Assert.Contains("dynamic_remove_ads", guest.Pushes[1]);
    }

    [Fact]
    public void An_invitation_offers_the_game_and_warns_only_who_may_take_the_one_for_Windows()
    {
        var page = $"invitation/{_test.Guest().Ask("user_reload")["friend_code"].Text}";
        Directory.CreateDirectory(_test.Games);
        foreach (var (file, warns) in new[] { ("Morvane-linux-x64.tar.gz", false), ("Morvane-win-x64.zip", true) })
        {
            File.WriteAllText(Path.Combine(_test.Games, file), "");
            Assert.Contains($"/download/{file}", _test.World.Page(page, "de"));
            Assert.Equal(warns, _test.World.Page(page, "de")!.Contains("Smart App Control eingeschaltet"));
        }
    }

    [Fact]
    public void A_friend_who_came_along_is_rewarded_once()
    {
        var (inviter, friend) = (_test.Guest(), _test.Guest());
        inviter.Ask("settings_update", ("username", "<Mira>{text}"));
        var code = inviter.Ask("user_reload")["friend_code"].Text;
        Assert.Contains("&lt;Mira&gt;{text}", _test.World.Page($"invitation/{code}", "en"));
        Assert.Null(_test.World.Page("invitation/<b>", "en"));
        Assert.Equal(["unknown", "unknown", "accepted", "already"], new[] { "NOBODY", friend.Ask("user_reload")["friend_code"].Text, code, code }
            .Select(sent => friend.Ask("friend_joined", ("friend_code", sent))["invitation"].Text));
        // Then he has reached level 12.
        for (var level = 1; level <= 11; level++)
            friend.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 1));
        var reward = inviter.Ask("user_reload")["friend_rewards"][0];
        Assert.Equal(friend.UserId, reward["friend_id"].Text);
        foreach (var _ in Enumerable.Range(0, 2))
            inviter.Ask("friend_reward_claim", ("friend_id", friend.UserId), ("reward", reward["reward"].Text));
        var after = inviter.Ask("user_reload");
        Assert.Equal((500, 0), (after["coins"].Int, after["friend_rewards"].Count));
    }

    /// <summary>Also the one who goes back to an older account leaves the new one for good.</summary>
    [Theory]
    [InlineData(10, 0)]
    [InlineData(11, 500)]
    public void A_friend_who_came_far_enough_is_rewarded_though_his_account_has_ended(int wins, int coins)
    {
        var (inviter, friend, own) = (_test.Guest(), _test.Guest(), _test.Guest());
        friend.Ask("friend_joined", ("friend_code", inviter.Ask("user_reload")["friend_code"].Text));
        own.Ask("friend_joined", ("friend_code", friend.Ask("user_reload")["friend_code"].Text));
        for (var level = 1; level <= wins; level++)
            friend.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 1));
        friend.Ask("recoverable_account_used");
        foreach (var reward in inviter.Ask("user_reload")["friend_rewards"])
            inviter.Ask("friend_reward_claim", ("friend_id", reward["friend_id"].Text), ("reward", reward["reward"].Text));
        var after = inviter.Ask("user_reload");
        Assert.Equal((coins, 0), (after["coins"].Int, after["friend_rewards"].Count));
        Assert.False(own.Ask("user_reload")["can_be_invited"].Bool);
        using var file = new SqliteConnection($"Data Source={_test.File};Pooling=false");
        file.Open();
        Assert.Null(new SqliteCommand($"select 1 from friend where {friend.UserId} in (friend, inviter)", file).ExecuteScalar());
    }

    [Fact]
    public void Who_has_flown_west_has_each_gift_of_a_feast()
    {
        var guest = _test.Guest();
        var has = new HashSet<string> { Wallet() };
        foreach (var zone in (int[])[9, 0])
        {
            _test.Now = new DateTime(2026, 12, 23, 15, 30, 0, DateTimeKind.Utc).AddHours(zone == 0 ? 24 : 0);
            guest.Made = _test.Now.AddHours(zone);
            Assert.True(guest.Ask("holiday_season_gift")["gift"].Exists);
            Assert.True(has.Add(Wallet()));
            guest.Ask("holiday_season_gift");
            Assert.False(has.Add(Wallet()));
        }

        string Wallet() => guest.Ask("user_reload") is var all ? $"{all["coins"]} {all["zen_silver"]} {all["inventory"]}" : "";
    }

    [Theory]
    [InlineData(-6)]
    [InlineData(40)]
    public void An_offer_outlives_one_start_with_a_wrong_clock(int days)
    {
        using var home = new TestWorld(atHome: true);
        var guest = home.Guest(@as: _test.Guest());
        Assert.True(IsOffered());
        foreach (var off in (int[])[days, -days])
        {
            home.Now += TimeSpan.FromDays(off);
            home.Restart();
            guest = home.Guest(guest);
            Assert.Equal(off == -days || days < 0, IsOffered());
        }

        bool IsOffered() => guest.Ask("shop_items")["items"].Any(static item => item["name"].Text == "dynamic_starter_pack");
    }

    /// <summary>When gifts were opened, in hours from the first, and how far the player's clock was ahead of universal time.</summary>
    [Theory]
    [InlineData("0 +9, 16 +0", 2)]
    [InlineData("0 +9, 16 +0, 31 +9", 3)]
    [InlineData("0 -8, 12 -8, 24 -8, 48 -8", 4)]
    [InlineData("0 +9, 1 -9, 2 +14, 3 +0", 1)]
    [InlineData("0 +0, 12 +14, 24 -12, 36 +14, 48 -12, 60 +14, 72 -12", 5)]
    public void Travels_neither_cost_a_daily_gift_nor_bring_more(string opened, int gifts)
    {
        var guest = _test.Guest();
        guest.Ask("user_reload");
        // Half past midnight in Tokyo.
        var first = new DateTime(2026, 12, 24, 15, 30, 0, DateTimeKind.Utc);
        foreach (var gift in opened.Split(", ").Select(static gift => gift.Split(' ')))
        {
            _test.Now = first.AddHours(int.Parse(gift[0]));
            guest.Made = _test.Now.AddHours(int.Parse(gift[1], CultureInfo.InvariantCulture));
            guest.AskLine("daily_gift item=coins amount=50 multiplier=1");
        }
        Assert.Equal(50 * gifts, guest.Ask("user_reload")["coins"].Int);
    }

    [Fact]
    public void Nobody_invites_another_player_of_his_own_computer()
    {
        var inviter = _test.Guest();
        var code = inviter.Ask("user_reload")["friend_code"].Text;
        var brother = new Guest(_test.World, null, inviter.Device);
        foreach (var player in (Guest[])[inviter, brother])
            Assert.Equal(1, player.Ask("friend_joined", ("friend_code", code))["own_computer"].Int);
        Assert.False(brother.Ask("friend_joined", ("friend_code", "NOBODY"))["own_computer"].Exists);
    }

    [Fact]
    public void A_game_that_is_ahead_of_an_older_copy_of_the_world_goes_on()
    {
        var guest = _test.Guest();
        _test.Now += TimeSpan.FromHours(1);
        guest.AskLine("level_complete type=normal level=70 stars=3");
        Assert.False(guest.Ask("user_reload")["levels"].Exists);
        guest.AskLine("level_complete type=normal level=13 stars=3");
        guest.AskLine("level_complete type=normal level=15 stars=3");
        var known = guest.Ask("user_reload");
        Assert.Equal((13, 3, true), (known["levels"].Count, known["levels"][12]["stars"].Int, known["coins"].Int > 0));
    }

    [Fact]
    public void An_account_comes_back_to_whoever_signs_in_again_and_to_nobody_else()
    {
        using var home = new TestWorld(atHome: true);
        var (first, second) = (home.Guest(), home.Guest());
        first.Ask("level_complete", ("type", "daily_challenge"), ("date", "2026-12-20"));
        var (id, token) = home.World.SignIn("google", "Mira")!.Value;
        Assert.Equal("connected", first.Ask("account_connect", ("provider", "google"), ("id", id), ("token", token))["status"].Text);
        Assert.False(second.Ask("account_recover", ("provider", "google"), ("id", id), ("token", "guessed"))["user_id"].Exists);
        Assert.Equal("duplicate", second.Ask("account_connect", ("provider", "google"), ("id", id), ("token", token))["status"].Text);
        var found = second.Ask("account_recover", ("provider", "google"), ("id", id), ("token", token));
        Assert.Equal((first.UserId, """["2026-12-20"]"""), (found["user_id"].Text, found["daily_challenges"].ToString()));
        // The old game's key is ended on purpose: it is told so, and that a sign-in brings the account back.
        var told = home.Guest(@as: first).Login;
        Assert.Equal(("authentication_failure", 1), (told["error"].Text, told["elsewhere"].Int));
    }
}
