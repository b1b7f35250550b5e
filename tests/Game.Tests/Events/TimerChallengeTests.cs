/*
 * Tests levels with an optional time limit, from the offer to the reward, with a simulated game
 * that is started on the dashboard for each case. AnswerOffer brings a test to the point where
 * play begins, and the two static properties read the limit and the remaining seconds from the
 * running game. Coins reveal what happened: accepting costs 25, and winning in time pays 50. Tests
 * that leave the level or restart check that the limit survives.
 */
namespace Morvane.Game.Tests.Events;

public sealed class TimerChallengeTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartOnDashboard();

    /// <summary>
    /// The field initialiser has already started the game when this body runs, so the marks are set
    /// in that game.
    /// </summary>
    public TimerChallengeTests()
    {
        // An event may be running on the simulated date, and its tutorial would open on the dashboard.
        TutorialSO.MarkSeen(TutorialSO.ZenEvent);
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
    }

    private static bool HasTimeLimit => Progress.IsCurrentLevelTimerChallenge;
    /// <summary>
    /// Read anew on each access, so tests must copy the value before they let time pass.
    /// </summary>
    private static int RemainingSeconds => Gameplay.currentLevel.remainingSeconds;

    public void Dispose() => _pilot.Dispose();

    /// <summary>
    /// Gives coins, opens the offer and answers it with the command, then waits until play begins.
    /// With the default of 100 coins, 75 remain after accepting.
    /// </summary>
    private void AnswerOffer(string command, int coins = 100) =>
        _pilot.Execute($"give coin {coins}", "timed 90", "wait for TimerChallenge 10", "wait 0.8", command, "wait for playing 10");

    /// <summary>
    /// Limits come in steps of 30 seconds and don't grow in proportion to the tiles: 36 and 48 both
    /// give 90.
    /// </summary>
    [Theory]
    [InlineData(36, 90)]
    [InlineData(60, 120)]
    [InlineData(72, 150)]
    [InlineData(6, 30)]
    [InlineData(48, 90)]
    public void The_time_limit_depends_on_the_number_of_tiles(int tiles, int seconds) => Assert.Equal(seconds, TimerChallengeSO.GetTimeLimitSeconds(tiles));

    [Theory]
    [InlineData("tap Accept", true, 75)]
    [InlineData("tap Refuse", false, 100)]
    [InlineData("key escape", false, 100)]
    public void A_time_limit_can_be_accepted_or_refused(string command, bool accepted, int coins)
    {
        AnswerOffer(command);
        Assert.Equal((accepted, coins), (HasTimeLimit, Inventory.Coins));
        Assert.True(ButtonLock.IsOpen);
    }

    [Fact]
    public void Keeping_the_time_limit_earns_coins_once_however_the_window_is_closed()
    {
        foreach (var exit in new[] { "tap Collect", "key escape" })
        {
            var before = Inventory.Coins;
            AnswerOffer("tap Accept", coins: 25);
            _pilot.Execute("wait 2", "win", "wait for TimerChallenge 8");
            // The 25 coins given pay for the offer, so the balance is back at its earlier value
            // before the win adds 50. The reward is credited when the window opens, and closing it
            // must not add it again.
            Assert.Equal(before + 50, Inventory.Coins);
            _pilot.Execute("wait 0.8", exit, "wait for game_result_final 15", "wait 1");
            Assert.Equal((before + 50, false), (Inventory.Coins, TimerChallenge.TimerScreenWinActive));
        }
    }

    [Fact]
    public void The_result_after_a_time_limit_can_be_skipped_like_any_other()
    {
        AnswerOffer("tap Accept");
        _pilot.Execute("wait 2", "win", "wait for TimerChallenge 8", "wait 0.8", "tap Collect", "wait 1.1", "tap 621,300", "wait 0.1");
        // Checked right after the tap instead of waiting for the state, since the result would
        // also end by itself later.
        Assert.Equal(E_CurrentGameState.game_result_final, GameManager.CurrentGameState);
    }

    [Fact]
    public void The_remaining_time_stops_during_pauses_and_is_kept_when_the_game_is_restarted()
    {
        _pilot.Execute("reach 90");
        AnswerOffer("tap Accept");
        _pilot.Wait(3);
        var previousSeconds = RemainingSeconds;
        _pilot.Execute("tap LevelSettingsButton", "wait 5", "tap BackButton", "wait 1");
        // The game was paused for most of the time. Had the clock kept running, more than 5
        // seconds would be missing. The lower bound of 0 makes sure that no time is gained either.
        Assert.InRange(previousSeconds - RemainingSeconds, 0, 2);
        previousSeconds = RemainingSeconds;
        // Stops the clock in another way than the settings do: the app is running but unattended.
        _pilot.App.SetUnattended(true);
        _pilot.Execute("wait 5");
        _pilot.App.SetUnattended(false);
        Assert.InRange(previousSeconds - RemainingSeconds, 0, 1);
        _pilot.Execute("wait 10", "tap BackButton", "wait for dashboard 5", "wait 1");
        previousSeconds = RemainingSeconds;
        _pilot.Restart();
        _pilot.Execute("wait for dashboard 5");
        Assert.True(HasTimeLimit, "The level button doesn't mark the time limit");
        _pilot.Execute("next");
        // The balance is still 75, so continuing the level doesn't charge the 25 coins again.
        Assert.Equal((true, 75), (HasTimeLimit, Inventory.Coins));
        Assert.InRange(previousSeconds - RemainingSeconds, 0, 1);
    }

    [Fact]
    public void The_level_button_still_shows_the_clock_after_a_visit_to_a_daily_challenge()
    {
        AnswerOffer("tap Accept");
        _pilot.Execute("wait 3", "tap BackButton", "wait for dashboard 5", "wait 1");
        _pilot.Execute("daily 2026-01-31", "wait for playing 10", "wait 1", "tap BackButton", "wait for dashboard 5", "wait 1");
        var levelButton = SidebarCenterController.Instance!.dashboardLevelButton;
        // The daily challenge has no time limit of its own, so returning from it must not hide the
        // clock of the pending level.
        Assert.True(levelButton.Object.Find("clock")!.ActiveInTree);
    }

    [Theory]
    [InlineData("daily 2026-01-31")]
    [InlineData("level 20")]
    public void The_next_level_keeps_its_time_limit_if_the_player_loses_another_level(string command)
    {
        _pilot.Execute("reach 90");
        // Sets the time limit directly, without an offer or a payment, before another level is
        // started and lost.
        Progress.ResumeTimerChallenge();
        _pilot.Execute(command, "wait for playing 10", "wait 1", "lose", "wait for NoMoreMoves 10", "wait 1", "tap Home", "wait for dashboard 5", "wait 1");
        Assert.Equal((90, true), (Progress.CurrentlyPlayingLevel, Progress.IsNextLevelTimerChallenge));
    }

    [Fact]
    public void When_time_is_up_the_level_continues_without_a_reward()
    {
        AnswerOffer("tap Accept");
        // Waits one second longer than the time left at this moment, so the limit has certainly
        // run out.
        _pilot.Wait(RemainingSeconds + 1);
        Assert.Equal((false, true), (HasTimeLimit, Gameplay.playerIsInGameplay));
        // Killing the game must not restore any time.
        Assert.Equal(0, Progress.LoadCurrentLevelState()!.remainingSeconds);
        _pilot.Execute("win", "wait for game_result_final 15");
        // The 25 coins for the offer stay spent, and the 50 for winning in time are not paid.
        Assert.Equal(75, Inventory.Coins);
    }
}
