namespace Morvane.Game.Tests;

public sealed class TimerChallengeTests : IDisposable
{
    private readonly Pilot _pilot = Play.Home();

    public TimerChallengeTests()
    {
        // Whichever event runs today, it has been explained.
        TutorialSO.MarkSeen(TutorialSO.ZenEvent);
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
    }

    private static bool IsChallenge => Progress.IsCurrentLevelTimerChallenge;
    private static int TimeLeft => Gameplay.currentLevel.remainingSeconds;

    public void Dispose() => _pilot.Dispose();

    private void Offer(string answer, int coins = 100) =>
        _pilot.Do($"give coin {coins}", "timed 90", "wait for TimerChallenge 10", "wait 0.8", answer, "wait for playing 10");

    [Theory]
    [InlineData(36, 90)]
    [InlineData(60, 120)]
    [InlineData(72, 150)]
    [InlineData(6, 30)]
    [InlineData(48, 90)]
    public void A_board_is_given_time_for_its_tiles(int tiles, int seconds) => Assert.Equal(seconds, TimerChallengeSO.TimeFor(tiles));

    [Theory]
    [InlineData("tap Accept", true, 75)]
    [InlineData("tap Refuse", false, 100)]
    [InlineData("key escape", false, 100)]
    public void The_offer_can_be_taken_or_refused(string answer, bool taken, int coins)
    {
        Offer(answer);
        Assert.Equal((taken, coins), (IsChallenge, Inventory.Coins));
        Assert.True(Gate.IsOpen);
    }

    [Fact]
    public void Who_keeps_the_limit_gets_the_coins_however_the_window_is_left()
    {
        foreach (var deed in new[] { "tap Collect", "key escape" })
        {
            var before = Inventory.Coins;
            Offer("tap Accept", coins: 25);
            _pilot.Do("wait 2", "win", "wait for TimerChallenge 8");
            Assert.Equal(before + 50, Inventory.Coins);
            _pilot.Do("wait 0.8", deed, "wait for game_result_final 15", "wait 1");
            Assert.Equal((before + 50, false), (Inventory.Coins, TimerChallenge.TimerScreenWinActive));
        }
    }

    [Fact]
    public void A_result_that_has_waited_for_the_coins_can_be_skipped_like_any_other()
    {
        Offer("tap Accept");
        _pilot.Do("wait 2", "win", "wait for TimerChallenge 8", "wait 0.8", "tap Collect", "wait 1.1", "tap 621,300", "wait 0.1");
        Assert.Equal(E_CurrentGameState.game_result_final, GameManager.CurrentGameState);
    }

    [Fact]
    public void The_clock_rests_with_the_player_and_goes_on_where_a_level_was_left()
    {
        Offer("tap Accept");
        _pilot.Wait(3);
        var left = TimeLeft;
        _pilot.Do("tap LevelSettingsButton", "wait 5", "tap BackButton", "wait 1");
        Assert.InRange(left - TimeLeft, 0, 2);
        left = TimeLeft;
        _pilot.App.SetUnattended(true);
        _pilot.Do("wait 5");
        _pilot.App.SetUnattended(false);
        Assert.InRange(left - TimeLeft, 0, 1);
        _pilot.Do("wait 10", "tap BackButton", "wait for dashboard 5", "wait 1");
        left = TimeLeft;
        // As after a new start of the program.
        Progress.RemoveTimerChallengeFromLevel();
        _pilot.Do("next");
        Assert.Equal((true, 75), (IsChallenge, Inventory.Coins));
        Assert.InRange(left - TimeLeft, 0, 1);
    }

    [Fact]
    public void When_time_has_run_out_the_level_goes_on_without_a_reward()
    {
        Offer("tap Accept");
        _pilot.Wait(TimeLeft + 1);
        Assert.Equal((false, true), (IsChallenge, Gameplay.playerIsInGameplay));
        // Nor has a game that is killed now some of it again.
        Assert.Equal(0, Progress.LoadCurrentLevelState()!.remainingSeconds);
        _pilot.Do("win", "wait for game_result_final 15");
        Assert.Equal(75, Inventory.Coins);
    }
}
