using System.Globalization;
using Microsoft.Data.Sqlite;
using Morvane.Rules;

namespace Morvane.World.Tests;

public sealed class LedgerTests : IDisposable
{
    private readonly TestWorld _test = new();

    public void Dispose() => _test.Dispose();

    /// <summary>Coins that a new player has after these requests.</summary>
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
    [InlineData(50, "free_coins", "level_complete type=normal level=1 stars=1", "level_start type=normal level=2 timer_challenge=25",
        "level_complete type=normal level=1 stars=1", "level_complete type=normal level=2 stars=1 timer_challenge_reward_item=coins timer_challenge=50")]
    [InlineData(240, "iap_purchase item=pack_coins_240 external_id=a", "iap_purchase item=pack_coins_240 external_id=a")]
    [InlineData(6000, "iap_purchase item=holiday_christmas_xl_2026 external_id=b")]
    [InlineData(0, "iap_purchase item=3 external_id=c")]
    [InlineData(25, "level_start type=normal level=1", "settings_update username=Mira",
        "objectives_collect objective=change_your_username part=1 type=alltime", "objectives_collect objective=change_your_username part=1 type=alltime")]
    public void The_server_credits_and_charges_coins_for_what_the_game_reports(int coins, params string[] requests)
    {
        var client = _test.Connect();
        foreach (var request in requests)
            Assert.True(client.RequestLine(request).Exists);
        Assert.Equal(coins, client.Request("user_reload")["coins"].Int);
    }

    [Theory]
    [InlineData("complete_challenges", 1, "level_complete type=daily_challenge date=2026-12-20")]
    [InlineData("complete_levels", 1, "level_complete type=normal level=1 stars=3")]
    [InlineData("match_golden_tiles", 2, "golden_match")]
    [InlineData("daily_gift", 1, "daily_gift item=coins amount=250 multiplier=1")]
    [InlineData("zen_event", 1, "level_complete type=normal level=1 stars=3", "level_complete type=normal level=1 stars=3 zen_event_week=2026.52")]
    public void Reports_of_the_game_advance_the_matching_objectives(string objective, int progress, params string[] requests)
    {
        var client = _test.Connect();
        Assert.Equal(0, Progress());
        foreach (var request in requests)
            client.RequestLine(request);
        Assert.Equal(progress, Progress());

        int Progress() => client.Request("objectives")["alltime"].Single(row => row["objective"].Text == objective)["progress"].Int;
    }

    /// <summary>Objectives that a player at this level doesn't get within twenty weeks.</summary>
    [Theory]
    [InlineData(20, "club_help match_golden_tiles zen_event")]
    [InlineData(51, "match_golden_tiles zen_event")]
    [InlineData(61, "zen_event")]
    [InlineData(80, "")]
    public void Weekly_objectives_only_use_features_that_the_player_has_unlocked(int level, string never)
    {
        var client = _test.Connect();
        for (var won = 1; won < level; won++)
            client.Request("level_complete", ("type", "normal"), ("level", won), ("stars", 3));
        var asked = new HashSet<string>();
        for (var week = 0; week < 20; week++, _test.Now += TimeSpan.FromDays(7))
        {
            var weekly = client.Request("objectives")["weekly"].TakeLast(6).Select(static row => row["objective"].Text).ToList();
            Assert.Equal(6, weekly.Distinct().Count());
            asked.UnionWith(weekly);
        }
        Assert.Equal(never, string.Join(' ', new[] { "club_help", "match_golden_tiles", "zen_event" }.Except(asked)));
    }

    /// <summary>
    /// Objectives that players don't get within twenty weeks if they always return on this day. There is one gift per day, the zen event ends on Friday,
    /// and clubmates only ask for help two or three times a day.
    /// </summary>
    /// <param name="daysOffline">How many days before their return the players have won a level. The game was offline, and only reports it now.</param>
    [Theory]
    [InlineData(DayOfWeek.Wednesday, 0, "")]
    [InlineData(DayOfWeek.Thursday, 0, "daily_gift")]
    [InlineData(DayOfWeek.Friday, 0, "daily_gift zen_event")]
    [InlineData(DayOfWeek.Friday, 3, "daily_gift zen_event")]
    [InlineData(DayOfWeek.Sunday, 0, "club_help daily_gift zen_event")]
    public void Weekly_objectives_can_still_be_completed_by_players_who_return_late_in_the_week(DayOfWeek returnDay, int daysOffline, string never)
    {
        var client = _test.Connect();
        for (var level = 1; level <= 200; level++)
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        _test.Now += TimeSpan.FromDays(7 + (returnDay - _test.Now.DayOfWeek + 7) % 7);
        var asked = new HashSet<string>();
        for (var week = 0; week < 20; week++, _test.Now += TimeSpan.FromDays(7))
        {
            client = _test.Connect(@as: client);
            client.RequestTime = _test.Now.AddDays(-daysOffline);
            client.Request("level_complete", ("type", "normal"), ("level", 201 + week), ("stars", 3));
            client.RequestTime = null;
            asked.UnionWith(client.Request("objectives")["weekly"].Select(static row => row["objective"].Text));
        }
        Assert.Equal(never, string.Join(' ', new[] { "club_help", "daily_gift", "zen_event" }.Except(asked)));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(41)]
    [InlineData(201)]
    public void Weekly_objectives_that_require_boosters_pay_at_least_half_of_their_price(int level)
    {
        var client = _test.Connect();
        for (var won = 1; won < level; won++)
            client.Request("level_complete", ("type", "normal"), ("level", won), ("stars", 3));
        var boosters = Enum.GetValues<E_BoosterName>();
        var asked = new HashSet<E_BoosterName>();
        for (var week = 0; week < 20; week++, _test.Now += TimeSpan.FromDays(7))
            foreach (var row in client.Request("objectives")["weekly"])
                foreach (var booster in boosters.Where(booster => row["objective"].Text == $"use_{booster}s"))
                {
                    var paid = row["reward"]["coins"].Int + boosters.Sum(reward => row["reward"][$"booster_{reward}"].Int * Prices.GetPrice(reward));
                    Assert.InRange(paid, row["target"].Int * Prices.GetPrice(booster) / 2, int.MaxValue);
                    asked.Add(booster);
                }
        Assert.Equal([E_BoosterName.undo, E_BoosterName.magic_wand, E_BoosterName.shuffle], asked.Order());
    }

    [Fact]
    public void Rewards_of_completed_weekly_objectives_can_be_claimed_in_the_following_week()
    {
        var client = _test.Connect();
        var goal = client.Request("objectives")["weekly"].Single(static row => row["objective"].Text == "complete_levels");
        for (var level = 1; level <= goal["target"].Int; level++)
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        _test.Now += TimeSpan.FromDays(7);
        Assert.Contains(client.Request("objectives")["weekly"],
            row => (row["week"].Int, row["progress"].Int) == (goal["week"].Int, goal["target"].Int));
    }

    /// <param name="goesOn">Whether the player wins a level in the new week, before the game requests the objectives of that week.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_built_in_server_adopts_last_weeks_completed_objectives_from_the_game(bool goesOn)
    {
        using var builtInServer = new TestWorld(isBuiltInServer: true);
        var client = builtInServer.Connect(@as: _test.Connect());
        var week = client.Request("objectives")["weekly"].First()["week"].Int;
        var saveData = new PlayerSaveData
        {
            AllTimeObjectives = ObjectivesLocalDatabase.GetInitialAllTimeObjectives(),
            // The game counts progress, but leaves it to the server to mark objectives as completed.
            WeeklyObjectives = [new() { objectiveType = E_ObjectiveType.complete_levels, progress = 15, goal = 15, week = week }],
        };
        builtInServer.Now += TimeSpan.FromDays(7);
        if (goesOn)
            client.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        client.Send(Envelope.CreateMessage("user_reload", 900, [], default, TestClient.Salt), saveData);
        Assert.Contains(client.Request("objectives")["weekly"], row => row["week"].Int == week);
    }

    [Fact]
    public void The_server_accepts_rewards_that_an_offline_game_has_granted_for_a_past_week()
    {
        var client = _test.Connect();
        var goal = client.Request("objectives")["weekly"].Single(static row => row["objective"].Text == "complete_levels");
        Win(1, goal["target"].Int - 1);
        // An offline game can't request the objectives of a new week, and continues to count for the last one it knows.
        _test.Now += TimeSpan.FromDays(14);
        Win(goal["target"].Int, goal["target"].Int);
        var before = Coins();
        for (var times = 0; times < 2; times++)
            client.Request("objectives_collect", ("objective", "complete_levels"), ("part", 0), ("type", "weekly"), ("week", goal["week"].Int));
        Assert.Equal(before + goal["reward"]["coins"].Int, Coins());

        int Coins() => client.Request("user_reload")["coins"].Int;
        void Win(int first, int last)
        {
            for (var level = first; level <= last; level++)
                client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        }
    }

    [Fact]
    public void The_piggy_bank_is_for_sale_once_it_is_half_full_and_pays_its_whole_content()
    {
        var client = _test.Connect();
        for (var level = 1; level <= 24; level++)
        {
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
            Assert.Equal(level >= 23, client.Request("shop_items")["items"]
                .Any(static item => item["name"].Text.EndsWith("piggy_bank", StringComparison.Ordinal)));
        }
        var before = client.Request("user_reload");
        client.RequestLine("iap_purchase item=dynamic_piggy_bank external_id=a");
        var after = client.Request("user_reload");
        Assert.Equal((before["coins"].Int + before["piggy_bank"].Int, 0), (after["coins"].Int, after["piggy_bank"].Int));
    }

    /// <summary>An offline game reports the levels that were won after the payment first, and then the purchase.</summary>
    [Theory]
    [InlineData(775, 775, 25)]
    [InlineData(9999, 800, 0)]
    [InlineData(-1, 800, 0)]
    public void A_piggy_bank_that_is_granted_late_keeps_the_coins_won_after_the_payment(int reportedCoins, int boughtCoins, int remainingCoins)
    {
        var client = _test.Connect();
        for (var level = 1; level <= 24; level++)
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        var before = client.Request("user_reload");
        client.RequestLine($"iap_purchase item=dynamic_piggy_bank external_id=a coins={reportedCoins}");
        var after = client.Request("user_reload");
        Assert.Equal((before["coins"].Int + boughtCoins, remainingCoins), (after["coins"].Int, after["piggy_bank"].Int));
    }

    /// <summary>The game reports each purchase with this price to analytics.</summary>
    [Theory]
    [InlineData("4.99", 4.99)]
    [InlineData("0", 0)]
    [InlineData("4,99", 0)]
    [InlineData("-4.99", 0)]
    public void The_response_to_a_purchase_has_its_price_in_euros_only_the_first_time(string price, double priceInEuros)
    {
        var buyer = _test.Connect();
        var request = $"iap_purchase item=pack_remove_ads external_id=a user_currency=USD user_price={price}";
        var reported = buyer.RequestLine(request)["out_eur"];
        Assert.Equal((priceInEuros > 0, priceInEuros), (reported.Exists, reported.Double));
        var restored = buyer.RequestLine(request);
        Assert.Equal(("iap_purchase", false), (restored["response"].Text, restored["out_eur"].Exists));
    }

    [Fact]
    public void The_tournament_thunder_pack_is_only_for_sale_once_tournaments_are_unlocked()
    {
        var client = _test.Connect();
        // A Saturday.
        _test.Now += TimeSpan.FromDays(3);
        for (var level = 1; level <= 60; level++)
        {
            Assert.DoesNotContain(client.Request("shop_items")["items"], static item => item["name"].Text == "pack_tournament_thunder");
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        }
        Assert.Contains(client.Request("shop_items")["items"], static item => item["name"].Text == "pack_tournament_thunder");
    }

    /// <summary>Tournaments are at the weekend. A purchase can arrive late if the player was offline.</summary>
    [Theory]
    [InlineData("Saturday", false)]
    [InlineData("Tuesday", true)]
    public void The_tournament_thunder_pack_is_for_sale_once_per_tournament(string purchaseDay, bool isForSaleAtWeekend)
    {
        var client = _test.Connect();
        for (var level = 1; level <= 60; level++)
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
        MoveTo(purchaseDay);
        client.RequestLine("iap_purchase item=pack_tournament_thunder external_id=a");
        MoveTo("Saturday");
        Assert.Equal(isForSaleAtWeekend, IsForSale());
        _test.Now += TimeSpan.FromDays(7);
        Assert.True(IsForSale());

        void MoveTo(string day)
        {
            while ($"{_test.Now.DayOfWeek}" != day)
                _test.Now += TimeSpan.FromDays(1);
        }

        bool IsForSale() => client.Request("shop_items")["items"].Any(static item => item["name"].Text == "pack_tournament_thunder");
    }

    [Fact]
    public void Special_offers_are_pushed_after_levels_11_and_18()
    {
        var client = _test.Connect();
        for (var level = 1; level <= 20; level++)
        {
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
            Assert.Equal(level switch { < 11 => 0, < 18 => 1, _ => 2 }, client.PushMessages.Count);
        }
        Assert.Contains("dynamic_starter_pack", client.PushMessages[0]);
        Assert.Contains("dynamic_remove_ads", client.PushMessages[1]);
    }

    [Fact]
    public void The_invitation_page_offers_downloads_and_warns_only_if_there_is_one_for_Windows()
    {
        var page = $"invitation/{_test.Connect().Request("user_reload")["friend_code"].Text}";
        Directory.CreateDirectory(_test.DownloadFolder);
        foreach (var (file, warns) in new[] { ("Morvane-linux-x64.tar.gz", false), ("Morvane-win-x64.zip", true) })
        {
            File.WriteAllText(Path.Combine(_test.DownloadFolder, file), "");
            Assert.Contains($"/download/{file}", _test.World.RenderPage(page, "de"));
            Assert.Equal(warns, _test.World.RenderPage(page, "de")!.Contains("Smart App Control eingeschaltet"));
        }
    }

    [Fact]
    public void An_invited_friend_who_reaches_level_12_brings_the_inviter_one_reward()
    {
        var inviter = _test.Connect();
        var friend = _test.Connect();
        inviter.Request("settings_update", ("username", "<Mira>{text}"));
        var code = inviter.Request("user_reload")["friend_code"].Text;
        Assert.Contains("&lt;Mira&gt;{text}", _test.World.RenderPage($"invitation/{code}", "en"));
        Assert.Null(_test.World.RenderPage("invitation/<b>", "en"));
        Assert.Equal(["unknown", "unknown", "accepted", "already"], new[] { "NOBODY", friend.Request("user_reload")["friend_code"].Text, code, code }
            .Select(sent => friend.Request("friend_joined", ("friend_code", sent))["invitation"].Text));
        // After 11 wins, the friend has reached level 12.
        for (var level = 1; level <= 11; level++)
            friend.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 1));
        var reward = inviter.Request("user_reload")["friend_rewards"][0];
        Assert.Equal(friend.UserId, reward["friend_id"].Text);
        foreach (var _ in Enumerable.Range(0, 2))
            inviter.Request("friend_reward_claim", ("friend_id", friend.UserId), ("reward", reward["reward"].Text));
        var after = inviter.Request("user_reload");
        Assert.Equal((500, 0), (after["coins"].Int, after["friend_rewards"].Count));
    }

    /// <summary>An account is also deleted if its player returns to an earlier one.</summary>
    [Theory]
    [InlineData(10, 0)]
    [InlineData(11, 500)]
    public void Inviters_are_rewarded_for_a_friend_at_level_12_even_if_that_account_was_deleted(int wins, int coins)
    {
        var inviter = _test.Connect();
        var friend = _test.Connect();
        var own = _test.Connect();
        friend.Request("friend_joined", ("friend_code", inviter.Request("user_reload")["friend_code"].Text));
        own.Request("friend_joined", ("friend_code", friend.Request("user_reload")["friend_code"].Text));
        for (var level = 1; level <= wins; level++)
            friend.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 1));
        friend.Request("recoverable_account_used");
        foreach (var reward in inviter.Request("user_reload")["friend_rewards"])
            inviter.Request("friend_reward_claim", ("friend_id", reward["friend_id"].Text), ("reward", reward["reward"].Text));
        var after = inviter.Request("user_reload");
        Assert.Equal((coins, 0), (after["coins"].Int, after["friend_rewards"].Count));
        Assert.False(own.Request("user_reload")["can_be_invited"].Bool);
        using var file = new SqliteConnection($"Data Source={_test.File};Pooling=false");
        file.Open();
        Assert.Null(new SqliteCommand($"select 1 from friend where {friend.UserId} in (friend, inviter)", file).ExecuteScalar());
    }

    [Fact]
    public void Travelling_west_does_not_cost_a_holiday_gift()
    {
        var client = _test.Connect();
        var has = new HashSet<string> { Wallet() };
        foreach (var zone in (int[])[9, 0])
        {
            _test.Now = new DateTime(2026, 12, 23, 15, 30, 0, DateTimeKind.Utc).AddHours(zone == 0 ? 24 : 0);
            client.RequestTime = _test.Now.AddHours(zone);
            Assert.True(client.Request("holiday_season_gift")["gift"].Exists);
            Assert.True(has.Add(Wallet()));
            client.Request("holiday_season_gift");
            Assert.False(has.Add(Wallet()));
        }

        string Wallet() => client.Request("user_reload") is var all ? $"{all["coins"]} {all["zen_silver"]} {all["inventory"]}" : "";
    }

    [Theory]
    [InlineData(-6)]
    [InlineData(40)]
    public void The_starter_offer_survives_a_start_with_a_wrong_clock(int days)
    {
        using var builtInServer = new TestWorld(isBuiltInServer: true);
        var client = builtInServer.Connect(@as: _test.Connect());
        Assert.True(IsOffered());
        foreach (var off in (int[])[days, -days])
        {
            builtInServer.Now += TimeSpan.FromDays(off);
            builtInServer.Restart();
            client = builtInServer.Connect(client);
            Assert.Equal(off == -days || days < 0, IsOffered());
        }

        bool IsOffered() => client.Request("shop_items")["items"].Any(static item => item["name"].Text == "dynamic_starter_pack");
    }

    /// <summary>When gifts were opened: hours since the first one, and the UTC offset of the player's clock.</summary>
    [Theory]
    [InlineData("0 +9, 16 +0", 2)]
    [InlineData("0 +9, 16 +0, 31 +9", 3)]
    [InlineData("0 -8, 12 -8, 24 -8, 48 -8", 4)]
    [InlineData("0 +9, 1 -9, 2 +14, 3 +0", 1)]
    [InlineData("0 +0, 12 +14, 24 -12, 36 +14, 48 -12, 60 +14, 72 -12", 5)]
    public void Changing_time_zones_neither_loses_nor_adds_daily_gifts(string opened, int gifts)
    {
        var client = _test.Connect();
        client.Request("user_reload");
        // Half past midnight in Tokyo.
        var first = new DateTime(2026, 12, 24, 15, 30, 0, DateTimeKind.Utc);
        foreach (var gift in opened.Split(", ").Select(static gift => gift.Split(' ')))
        {
            _test.Now = first.AddHours(int.Parse(gift[0]));
            client.RequestTime = _test.Now.AddHours(int.Parse(gift[1], CultureInfo.InvariantCulture));
            client.RequestLine("daily_gift item=coins amount=50 multiplier=1");
        }
        Assert.Equal(50 * gifts, client.Request("user_reload")["coins"].Int);
    }

    [Fact]
    public void Players_on_the_same_computer_cannot_invite_each_other()
    {
        var inviter = _test.Connect();
        var code = inviter.Request("user_reload")["friend_code"].Text;
        var brother = new TestClient(_test.World, null, inviter.DeviceId);
        foreach (var player in (TestClient[])[inviter, brother])
            Assert.Equal(1, player.Request("friend_joined", ("friend_code", code))["own_computer"].Int);
        Assert.False(brother.Request("friend_joined", ("friend_code", "NOBODY"))["own_computer"].Exists);
    }

    [Fact]
    public void A_server_restored_from_a_backup_accepts_plausible_progress_made_since_then()
    {
        var client = _test.Connect();
        _test.Now += TimeSpan.FromHours(1);
        client.RequestLine("level_complete type=normal level=70 stars=3");
        Assert.False(client.Request("user_reload")["levels"].Exists);
        client.RequestLine("level_complete type=normal level=13 stars=3");
        client.RequestLine("level_complete type=normal level=15 stars=3");
        var known = client.Request("user_reload");
        Assert.Equal((13, 3, true), (known["levels"].Count, known["levels"][12]["stars"].Int, known["coins"].Int > 0));
    }

    [Fact]
    public void An_account_can_only_be_recovered_with_the_sign_in_that_it_is_linked_to()
    {
        using var builtInServer = new TestWorld(isBuiltInServer: true);
        var first = builtInServer.Connect();
        var second = builtInServer.Connect();
        first.Request("level_complete", ("type", "daily_challenge"), ("date", "2026-12-20"));
        var (id, token) = builtInServer.World.SignIn("google", "Mira")!.Value;
        Assert.Equal("connected", first.Request("account_connect", ("provider", "google"), ("id", id), ("token", token))["status"].Text);
        Assert.False(second.Request("account_recover", ("provider", "google"), ("id", id), ("token", "guessed"))["user_id"].Exists);
        Assert.Equal("duplicate", second.Request("account_connect", ("provider", "google"), ("id", id), ("token", token))["status"].Text);
        var found = second.Request("account_recover", ("provider", "google"), ("id", id), ("token", token));
        Assert.Equal((first.UserId, """["2026-12-20"]"""), (found["user_id"].Text, found["daily_challenges"].ToString()));
        // The token of the first game was revoked. The response says so, and that a sign-in can recover the account.
        var login = builtInServer.Connect(@as: first).LoginResponse;
        Assert.Equal(("authentication_failure", 1), (login["error"].Text, login["elsewhere"].Int));
    }
}
