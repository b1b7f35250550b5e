using Morvane.Rules;

namespace Morvane.Game.Tests.Events;

/// <summary>Plays a week of the zen event by taps, on the built-in server.</summary>
public sealed class ZenScreenTests : IDisposable
{
    private readonly Pilot _pilot = Veterans.Start(128, "2026-12-22 12:00");

    public void Dispose() => _pilot.Dispose();

    private void OpenZenEvent() => _pilot.Execute("tap zenEvent", "wait for ZenEvent 3", "wait 1");

    private void WinLevels(int levelCount)
    {
        for (; levelCount > 0; levelCount--)
            _pilot.WinLevel();
        _pilot.GoHome();
    }

    [Fact]
    public void Zen_rewards_can_be_claimed_after_the_week_and_the_last_one_ends_the_event()
    {
        OpenZenEvent();
        Assert.True(ZenEvent.PlayerIsParticipating);
        var shuffles = Inventory.GetBoosterAmount(E_BoosterName.shuffle);
        _pilot.Execute("tap CLAIM", "wait 0.5");
        Assert.Equal((shuffles + 1, false), (Inventory.GetBoosterAmount(E_BoosterName.shuffle), ZenEvent.HasPendingRewards));
        _pilot.Execute("tap BackButton", "wait 1");
        WinLevels(2);
        OpenZenEvent();
        Assert.Equal((1, true, true), (ZenEvent.GetMaxReachedTierWithCurrentProgress(), ZenEvent.HasPendingRewards, ZenEvent.TiersData[0].claimedFree));
        // The week ends on Friday at ten, while the screen is open.
        _pilot.Execute("clock 2026-12-25 09:59:58", "wait 4");
        Assert.Equal((true, false), (ScreensManager.Instance!.currentScreenName == E_ScreenName.ZenEvent, ZenEvent.IsActive));
        Assert.NotNull(_pilot.Screen.Find("COMPLETED"));
        // The reward can still be claimed after a restart, but only once.
        _pilot.RestartToDashboard();
        OpenZenEvent();
        var coins = Inventory.Coins;
        _pilot.Execute("tap CLAIM", "wait 0.1");
        // The player may return to the dashboard at once.
        Assert.Equal([E_SocialEvent.goldenTileTournament], SocialEventsManager.Instance.SocialEventsDisplayed);
        _pilot.Wait(3);
        Assert.Equal((coins + 20, E_CurrentGameState.dashboard), (Inventory.Coins, GameManager.CurrentGameState));
        _pilot.RestartToDashboard();
        Assert.Equal((coins + 20, false), (Inventory.Coins, ZenEvent.HasPendingRewards));
        Assert.Equal([E_SocialEvent.goldenTileTournament], SocialEventsManager.Instance.SocialEventsDisplayed);
    }

    [Fact]
    public void Zen_rewards_can_be_claimed_while_the_list_shows_the_new_tiers()
    {
        OpenZenEvent();
        _pilot.Execute("home");
        WinLevels(2);
        // The list scrolls to the new tier.
        _pilot.Execute("tap zenEvent", "wait for CLAIM 3", "tap CLAIM");
        Assert.Equal(1, ZenEvent.ClaimableRewardCount);
        // The lock of the new tier drops.
        _pilot.Execute("wait for CLAIM 3", "wait 0.2", "tap CLAIM");
        Assert.Equal(0, ZenEvent.ClaimableRewardCount);
    }

    [Fact]
    public void The_list_shows_the_last_new_tier_until_its_reward_is_unlocked()
    {
        OpenZenEvent();
        _pilot.Execute("home", "size 1600x900");
        WinLevels(10);
        _pilot.Execute("tap zenEvent", "wait for ZenEvent 3");
        Assert.True(_pilot.WaitFor(IsLastReachedTierSparkling, 6));

        static bool IsLastReachedTierSparkling()
        {
            var tiers = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ZenEventUITier>();
            var lastTier = tiers.Find(static tier => tier.Object.Active && tier.CellIndex == ZenEvent.GetMaxReachedTierWithCurrentProgress());
            return lastTier is not null && lastTier.Object.GetBehavioursInTree<Particles>().Exists(static effect => effect.IsPlaying);
        }
    }

    [Theory]
    [InlineData("drag 621,600 to 621,1400")]
    [InlineData("key pagedown")]
    public void The_list_stays_where_the_player_has_scrolled_it_while_new_tiers_are_unlocked(string scrollingCommand)
    {
        OpenZenEvent();
        _pilot.Execute("home");
        WinLevels(2);
        _pilot.Execute("tap zenEvent", "wait for ZenEvent 3", "wait 0.5", scrollingCommand, "wait 3");
        var list = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ListView>().Single();
        Assert.InRange(list.Offset, 500, list.MaxOffset);
    }

    [Fact]
    public void Locked_zen_rewards_do_not_sparkle_while_the_player_scrolls()
    {
        OpenZenEvent();
        _pilot.Execute("wait 2");
        var tiers = ScreensManager.Instance!.CurrentScreen!.Object;
        Assert.Equal(1, CountSparklingRewards());
        _pilot.Execute("drag 621,600 to 621,2000", "wait 0.1");
        Assert.Null(_pilot.Screen.Find("CLAIM"));
        Assert.Equal(0, CountSparklingRewards());

        int CountSparklingRewards() => tiers.GetBehavioursInTree<Particles>().Count(static effect => effect.IsActiveAndEnabled && effect.Count > 0);
    }

    [Fact]
    public void A_new_week_starts_without_the_tiers_of_the_last_one()
    {
        OpenZenEvent();
        _pilot.Execute("tap CLAIM", "wait 0.5", "tap BackButton", "wait 1");
        WinLevels(2);
        OpenZenEvent();
        _pilot.Execute("wait 3", "tap CLAIM", "wait 0.5", "tap BackButton", "wait 1");
        Assert.False(ZenEvent.HasPendingRewards);
        // The game keeps running until the next event has begun.
        _pilot.Execute("clock 2026-12-28 12:00", "wait 10");
        OpenZenEvent();
        _pilot.Wait(2);
        Assert.Equal((0, 1), (ZenEvent.CurrentEventProgress, ZenEvent.ClaimableRewardCount));
        Assert.Single(_pilot.Screen.FindAll("CLAIM"));
    }

    [Fact]
    public void The_current_week_stays_open_if_it_is_opened_right_after_the_last_reward_of_a_past_week()
    {
        OpenZenEvent();
        _pilot.Execute("home", "clock 2026-12-28 12:00", "wait 10");
        OpenZenEvent();
        Assert.True(ZenEvent.displayingAPastEvent);
        _pilot.Execute("tap CLAIM", "wait 0.1", "tap BackButton", "wait 0.5");
        Places.Enter(E_CurrentGameState.zenEvent);
        _pilot.Execute("wait 2");
        Assert.Equal((false, E_CurrentGameState.zenEvent), (ZenEvent.displayingAPastEvent, GameManager.CurrentGameState));
    }

    [Fact]
    public void Coins_bought_offline_are_shown_even_if_they_arrive_on_the_screen_of_the_zen_event()
    {
        OpenZenEvent();
        _pilot.Execute("tap GET THE PASS", "wait 1", "tap Buy", "wait 1", "tap BUY", "wait 1", "tap OK", "wait 5", "tap BackButton", "wait 1",
            "tap Coins", "wait 1.5", "server off", "tap $4.99", "wait 0.8", "tap BUY", "wait for OK 10", "wait 1", "tap OK", "wait 1", "home", "server on");
        var coins = Inventory.Coins;
        OpenZenEvent();
        _pilot.Execute("wait for OK 10", "wait 1", "tap OK", "wait 2", "tap BackButton", "wait 2");
        Assert.True(Inventory.Coins > coins);
        Assert.NotNull(_pilot.Screen.Find(Notation.SpacedNumber(Inventory.Coins)));
    }

    [Fact]
    public void Zen_rewards_from_another_computer_stay_pending_until_the_server_can_be_reached()
    {
        OpenZenEvent();
        _pilot.Execute("home", "clock 2026-12-26 12:00", "wait 1");
        // Simulate another computer, which has no data of the week.
        ZenEvent.Reset();
        ZenEvent.SaveZenEventData();
        _pilot.RestartToDashboard();
        _pilot.Execute("server off", "tap zenEvent", "wait for OK 5", "wait 1", "tap OK", "wait 1");
        // The connection may also be lost while the screen opens.
        Places.Enter(E_CurrentGameState.zenEvent);
        _pilot.Execute("wait 5");
        Assert.Equal((true, E_CurrentGameState.dashboard), (ZenEvent.HasPendingRewards, GameManager.CurrentGameState));
        _pilot.Execute("server on");
        OpenZenEvent();
        _pilot.Execute("tap CLAIM", "wait 3");
        _pilot.RestartToDashboard();
        Assert.False(ZenEvent.HasPendingRewards);
    }

    [Fact]
    public void Zen_rewards_claimed_after_the_end_belong_to_the_week_that_is_shown()
    {
        OpenZenEvent();
        var week = ZenEvent.CurrentWeekAndYear;
        _pilot.Execute("clock 2026-12-25 09:59:58", "wait 4");
        // After a new login, the game has the data of the next week.
        APIManager.CloseConnection();
        APIManager.InternetChecker();
        _pilot.Execute("wait 2", "server frames", "tap CLAIM", "wait 1");
        Assert.NotEqual(week, ZenEvent.CurrentWeekAndYear);
        Assert.Contains($"zen_event_claim zen_event_week={week} tier=0 type=free", Requests.Sent);
    }

    [Fact]
    public void The_screen_of_an_old_week_closes_after_its_last_reward_even_if_the_next_week_has_begun()
    {
        OpenZenEvent();
        _pilot.Execute("clock 2026-12-25 09:59:58", "wait 4", "clock 2026-12-28 10:05");
        APIManager.CloseConnection();
        APIManager.InternetChecker();
        _pilot.Execute("wait 3");
        Assert.True(ZenEvent.IsActive);
        Assert.NotNull(_pilot.Screen.Find("COMPLETED"));
        _pilot.Execute("tap CLAIM", "wait 3");
        Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
    }

    [Fact]
    public void The_payment_for_the_zen_pass_is_cancelled_when_the_week_ends()
    {
        OpenZenEvent();
        _pilot.Execute("tap CLAIM", "wait 0.5", "tap GET THE PASS", "wait 1", "tap Buy", "wait 1", "clock 2026-12-25 09:59:58");
        Assert.True(IAPManager.Instance.IsPurchaseBeingProcessed);
        _pilot.Execute("wait 4");
        Assert.Equal((false, E_CurrentGameState.dashboard), (IAPManager.Instance.IsPurchaseBeingProcessed, GameManager.CurrentGameState));
        Assert.Null(_pilot.Screen.Find("BUY"));
    }

    [Fact]
    public void The_zen_event_closes_if_the_week_has_ended_while_the_window_was_minimised()
    {
        OpenZenEvent();
        _pilot.Execute("tap CLAIM", "wait 0.5", "tap GET THE PASS", "wait 1", "clock 2026-12-25 09:55", "wait 2", "minimise", "wait 1", "clock +10m", "restore",
            "wait 4");
        Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
        Assert.Null(_pilot.Screen.Find("ZEN PASS"));
    }

    [Fact]
    public void A_zen_pass_that_arrives_after_its_window_was_closed_unlocks_its_rewards()
    {
        OpenZenEvent();
        _pilot.Execute("tap GET THE PASS", "wait 1", "server silent", "tap Buy", "wait 1", "tap BUY", "wait for OK 15", "wait 1", "tap OK", "wait 1",
            "key escape", "wait 1", "server on", "wait for OK 20", "wait 1", "tap OK", "wait 3");
        Assert.NotNull(_pilot.Screen.Find("PASS ACTIVE"));
        Assert.Equal(2, _pilot.Screen.FindAll("CLAIM").Count());
    }

    [Fact]
    public void The_rewards_of_a_zen_pass_can_be_claimed_if_the_week_ends_before_the_player_has_seen_them()
    {
        OpenZenEvent();
        _pilot.Execute("tap CLAIM", "wait 0.5", "tap GET THE PASS", "wait 1", "tap Buy", "wait 1", "tap BUY", "wait 1",
            "clock 2026-12-25 09:59:58", "wait 4", "tap OK", "wait 3");
        var coins = Inventory.Coins;
        OpenZenEvent();
        _pilot.Execute("tap CLAIM", "wait 3");
        Assert.Equal(coins + 400, Inventory.Coins);
    }

    [Fact]
    public void A_zen_reward_stays_claimed_if_the_tiers_arrive_after_the_claim()
    {
        OpenZenEvent();
        _pilot.Execute("server slow 1");
        APIManager.ZenEventAPI.ZenEvent();
        _pilot.Execute("tap CLAIM", "wait 1.5");
        Assert.Null(_pilot.Screen.Find("CLAIM"));
    }

    [Fact]
    public void The_zen_event_shows_a_loading_animation_until_the_server_responds()
    {
        _pilot.Execute("server slow 0.9", "tap zenEvent");
        Assert.True(_pilot.WaitFor(static () => GameManager.CurrentGameState == E_CurrentGameState.zenEvent, 3));
        _pilot.Wait(0.7f);
        var loader = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<LoaderController>().Single();
        Assert.Contains(loader.Rect.Children, static part => part.Active);
        _pilot.Wait(1);
        Assert.DoesNotContain(loader.Rect.Children, static part => part.Active);
    }

    /// <summary>Buys the zen pass, and waits until the window that sells it has closed.</summary>
    private void BuyZenPass()
    {
        _pilot.Execute("tap GET THE PASS", "wait 1", "tap Buy", "wait 1", "tap BUY", "wait 1", "tap OK");
        Assert.True(_pilot.WaitFor(static () => ScreensManager.Instance!.currentScreenName == E_ScreenName.ZenEvent, 3));
    }

    [Fact]
    public void After_the_last_tier_players_are_only_asked_to_collect_gifts_while_there_are_any()
    {
        OpenZenEvent();
        _pilot.Execute("home");
        WinLevels(28);
        OpenZenEvent();
        Assert.True(IsAskedToCollectGifts());
        // Wait until all tiers are unlocked.
        _pilot.Wait(9);
        var list = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ListView>().Single();
        for (var claimCount = 0; claimCount < ZenEvent.TiersData.Count; claimCount++)
        {
            list.ScrollToCell(ZenEvent.TiersData.FindIndex(static tier => !tier.claimedFree));
            _pilot.Execute("wait 0.1", "tap CLAIM", "wait 0.1");
        }
        Assert.Equal((0, false), (ZenEvent.ClaimableRewardCount, IsAskedToCollectGifts()));
        _pilot.Execute("tap BackButton", "wait 1");
        OpenZenEvent();
        Assert.False(IsAskedToCollectGifts());
        BuyZenPass();
        Assert.True(IsAskedToCollectGifts());

        bool IsAskedToCollectGifts() => _pilot.Screen.Find("This week is complete. Collect your gifts.") is not null;
    }

    [Fact]
    public void The_ticket_of_the_zen_pass_appears_after_the_window_that_sells_it_has_closed()
    {
        OpenZenEvent();
        BuyZenPass();
        var ticket = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<Image>().Single(static image => image.Object.Name == "zen_pass");
        Assert.InRange(ticket.Color.A, 0, 0.1f);
        _pilot.Wait(0.5f);
        Assert.InRange(ticket.Color.A, 0.9f, 1);
    }

    [Fact]
    public void The_zen_pass_is_not_offered_again_while_its_ticket_is_flying()
    {
        OpenZenEvent();
        BuyZenPass();
        _pilot.Execute("wait 0.4", "tap GET THE PASS", "wait 0.2");
        Assert.Equal(E_ScreenName.ZenEvent, ScreensManager.Instance!.currentScreenName);
    }

    [Theory]
    [InlineData("tap OK")]
    [InlineData("key escape")]
    public void The_zen_pass_unlocks_its_rewards_up_to_the_reached_tier(string closingCommand)
    {
        OpenZenEvent();
        var coins = Inventory.Coins;
        _pilot.Execute("tap GET THE PASS", "wait 1", "tap Buy", "wait 1", "tap BUY", "wait 1");
        Assert.Equal((true, coins + 500), (ZenEvent.PlayerPurchasedZenPass, Inventory.Coins));
        _pilot.Execute(closingCommand, "wait 4");
        Assert.Equal(E_ScreenName.ZenEvent, ScreensManager.Instance!.currentScreenName);
        Assert.NotNull(_pilot.Screen.Find("PASS ACTIVE"));
        Assert.Equal(2, ZenEvent.ClaimableRewardCount);
    }
}
