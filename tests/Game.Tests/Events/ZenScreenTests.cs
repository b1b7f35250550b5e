using Morvane.Rules;

namespace Morvane.Game.Tests.Events;

/// <summary>A week of the zen event by taps, at home and alone with the world there.</summary>
public sealed class ZenScreenTests : IDisposable
{
    private readonly Pilot _pilot = Veterans.Start(128, "2026-12-22 12:00");

    public void Dispose() => _pilot.Dispose();

    private void Open() => _pilot.Do("tap zenEvent", "wait for ZenEvent 3", "wait 1");

    private void Win(int levels)
    {
        for (; levels > 0; levels--)
            _pilot.WinLevel();
        _pilot.GoHome();
    }

    [Fact]
    public void Tiers_open_before_the_player_s_eyes_and_their_last_reward_ends_the_week()
    {
        Open();
        Assert.True(ZenEvent.PlayerIsParticipating);
        var shuffles = Inventory.GetBoosterAmount(E_BoosterName.shuffle);
        _pilot.Do("tap CLAIM", "wait 0.5");
        Assert.Equal((shuffles + 1, false), (Inventory.GetBoosterAmount(E_BoosterName.shuffle), ZenEvent.HasPendingRewards));
        _pilot.Do("tap BackButton", "wait 1");
        Win(2);
        Open();
        Assert.Equal((1, true, true), (ZenEvent.GetMaxReachedTierWithCurrentProgress(), ZenEvent.HasPendingRewards, ZenEvent.TiersData[0].claimedFree));
        // The week ends on Friday at ten, while the player looks at what he has won.
        _pilot.Do("clock 2026-12-25 09:59:58", "wait 4");
        Assert.Equal((true, false), (ScreensManager.Instance!.currentScreenName == E_ScreenName.ZenEvent, ZenEvent.IsActive));
        Assert.NotNull(_pilot.Sight.Find("COMPLETED"));
        // Killed now, the reward still waits, and is paid once.
        _pilot.ComeBack();
        Open();
        var coins = Inventory.Coins;
        _pilot.Do("tap CLAIM", "wait 3");
        Assert.Equal((coins + 20, E_CurrentGameState.dashboard), (Inventory.Coins, GameManager.CurrentGameState));
        _pilot.ComeBack();
        Assert.Equal((coins + 20, false), (Inventory.Coins, ZenEvent.HasPendingRewards));
        Assert.Equal([E_SocialEvent.goldenTileTournament], SocialEventsManager.Instance.SocialEventsDisplayed);
    }

    [Fact]
    public void What_was_paid_offline_is_seen_to_arrive_also_by_who_has_the_pass_and_looks_at_its_ladder()
    {
        Open();
        _pilot.Do("tap GET THE PASS", "wait 1", "tap Buy", "wait 1", "tap BUY", "wait 1", "tap OK", "wait 5", "tap BackButton", "wait 1",
            "tap Coins", "wait 1.5", "server off", "tap $4.99", "wait 0.8", "tap BUY", "wait for OK 10", "wait 1", "tap OK", "wait 1", "home", "server on");
        var coins = Inventory.Coins;
        Open();
        _pilot.Do("wait for OK 10", "wait 1", "tap OK", "wait 2", "tap BackButton", "wait 2");
        Assert.True(Inventory.Coins > coins);
        Assert.NotNull(_pilot.Sight.Find(Notation.SpacedNumber(Inventory.Coins)));
    }

    [Fact]
    public void Rewards_won_on_another_computer_wait_until_the_server_has_shown_them()
    {
        Open();
        _pilot.Do("home", "clock 2026-12-26 12:00", "wait 1");
        // Nothing of the week is known here.
        ZenEvent.Reset();
        ZenEvent.SaveZenEventData();
        _pilot.ComeBack();
        _pilot.Do("server off", "tap zenEvent", "wait for OK 5", "wait 1", "tap OK", "wait 1");
        // The line may also break on the way there.
        Places.Enter(E_CurrentGameState.zenEvent);
        _pilot.Do("wait 5");
        Assert.Equal((true, E_CurrentGameState.dashboard), (ZenEvent.HasPendingRewards, GameManager.CurrentGameState));
        _pilot.Do("server on");
        Open();
        _pilot.Do("tap CLAIM", "wait 3");
        _pilot.ComeBack();
        Assert.False(ZenEvent.HasPendingRewards);
    }

    [Fact]
    public void Rewards_taken_after_the_end_are_those_of_the_week_that_is_seen()
    {
        Open();
        var week = ZenEvent.CurrentWeekAndYear;
        _pilot.Do("clock 2026-12-25 09:59:58", "wait 4");
        // The server speaks of the next week by now.
        APIManager.CloseConnection();
        APIManager.InternetChecker();
        _pilot.Do("wait 2", "server frames", "tap CLAIM", "wait 1");
        Assert.NotEqual(week, ZenEvent.CurrentWeekAndYear);
        Assert.Contains($"zen_event_claim zen_event_week={week} tier=0 type=free", Requests.Sent);
    }

    [Theory]
    [InlineData("tap OK")]
    [InlineData("key escape")]
    public void The_pass_opens_its_rewards_up_to_the_tier_that_is_reached(string thanks)
    {
        Open();
        var coins = Inventory.Coins;
        _pilot.Do("tap GET THE PASS", "wait 1", "tap Buy", "wait 1", "tap BUY", "wait 1");
        Assert.Equal((true, coins + 500), (ZenEvent.PlayerPurchasedZenPass, Inventory.Coins));
        _pilot.Do(thanks, "wait 4");
        Assert.Equal(E_ScreenName.ZenEvent, ScreensManager.Instance!.currentScreenName);
        Assert.NotNull(_pilot.Sight.Find("PASS ACTIVE"));
        Assert.Equal(2, ZenEvent.OpenRewards);
    }
}
