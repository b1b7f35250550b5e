/*
 * Plays levels from the dashboard by text commands and checks that input at awkward moments, such
 * as during loading, an intro, a win or a loss, corrupts neither the level nor the coin balance.
 * Each test starts its own pilot, which is disposed at the end, and a script of commands and waits
 * brings the game to the moment in question. The assertions then read static state such as
 * Gameplay, Inventory, Settings and GameManager. Where a button must be out of reach, the test
 * expects the tap to throw a PilotException. The waits are part of the scenario: a changed one can
 * miss the moment under test.
 */
using Morvane.Rules;

namespace Morvane.Game.Tests.Board;

public class LevelRobustnessTests
{
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void The_dashboard_can_be_reached_after_random_input_in_levels(int seed)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 60", "give coin 2000", "give thunder 20", "give undo 20");
        // No assertion follows, so only an exception from the commands or from the run itself can
        // fail this test.
        MonkeyTest.Run(pilot, seed, 400, "PlayButton");
    }

    [Fact]
    public void The_back_button_is_blocked_while_a_level_is_loading()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 60", "open ChapterOverview", "wait 1", "timed 60", "wait 0.1");
        Assert.Throws<PilotException>(() => pilot.Execute("tap BackButton"));
        // The same button must work once the level is being played, which shows that the block is
        // temporary.
        pilot.Execute("wait 3", "tap Refuse", "wait for playing 5", "tap BackButton", "wait for dashboard 3");
    }

    [Fact]
    public void Opening_the_tilesets_after_a_win_does_not_win_the_level_again()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 22", "lay flame", "wait for playing 5", "wait 1", "tap L0__X0_Y0", "tap L0__X1_Y0", "tap L0__X2_Y0");
        // The trip through the settings comes back to a level that is already won. LevelButton
        // then has to lead into play, and a second win would leave another state than game.
        pilot.Execute("wait 12", "tap SettingsButton", "wait 1", "tap Tilesets", "wait 2", "key escape", "wait 5", "tap BackButton", "wait 2",
            "tap LevelButton");
        Assert.Equal(E_CurrentGameState.game, GameManager.CurrentGameState);
    }

    [Fact]
    public void The_shop_cannot_be_opened_during_the_celebration_of_a_win()
    {
        using var pilot = TestGame.StartOnDashboard();
        // The final 0.4 seconds end while the win is still being celebrated; a longer wait could
        // miss that moment.
        pilot.Execute("reach 22", "give shuffle 1", "lay flame", "wait for playing 5", "wait 1", "tap shuffle",
            "wait 0.6", "tap L0__X0_Y0", "tap L0__X1_Y0", "tap L0__X2_Y0", "wait 0.4");
        Assert.Throws<PilotException>(() => pilot.Execute("tap Coins"));
        pilot.Execute("wait 12", "tap LevelButton");
    }

    [Fact]
    public void A_daily_challenge_does_not_change_the_difficulty_of_regular_levels_while_it_loads()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 60");
        Settings.gameDifficulty = E_GameDifficulty.VeryHard;
        pilot.Execute("daily 2026-01-31");
        // WaitFor reports a timeout as false, so the assertion stops the test if the intro never
        // starts.
        Assert.True(pilot.WaitFor(() => Gameplay.Status == E_GameplayStatus.intro_animation, 10));
        Assert.Equal(E_GameDifficulty.VeryHard, Settings.gameDifficulty);
    }

    [Fact]
    public void A_level_lost_during_its_intro_stays_lost_when_lightning_strikes()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 30", "give thunder 9", "level 30");
        Assert.True(pilot.WaitFor(() => Gameplay.Status == E_GameplayStatus.intro_animation, 5));
        var board = MorvaneBoardManager.Instance!;
        // Different types cannot form a triple, so MaxQueueSize of them fill the queue and lose
        // the level. ToArray fixes the choice before TileSelected starts to change the tiles that
        // the lazy query reads.
        foreach (var tile in board.levelLoader.AllTiles.Where(static tile => tile.Active).DistinctBy(static tile => tile.Type)
            .Take(board.MaxQueueSize).ToArray())
            board.TileSelected(tile);
        pilot.Execute("wait 5");
        Assert.Equal((E_GameplayStatus.game_over_lose, E_ScreenName.NoMoreMoves), (Gameplay.Status, ScreensManager.Instance!.currentScreenName));
    }

    [Fact]
    public void The_no_more_moves_screen_ignores_presses_just_after_opening_but_accepts_later_ones()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("ads none", "reach 30", "give coin 300", "level 30", "wait for playing 5", "lose", "wait for NoMoreMoves 5", "wait 0.5", "key escape");
        var button = (UIRect)ScreensManager.Instance!.CurrentScreen!.Object.Find("Revive")!;
        var coins = Inventory.Coins;
        var revive = pilot.App.Camera.WorldToScreen(button.WorldBounds.Centre);
        // The first press must cost nothing and the second, 0.35 seconds later, the price of a
        // revival. The starting balance can serve both rounds because the first one leaves it
        // unchanged.
        foreach (var price in (int[])[0, Prices.Revive])
        {
            pilot.App.Pointer.Press(revive);
            pilot.App.Pointer.Release(revive);
            Assert.Equal(coins - price, Inventory.Coins);
            pilot.Wait(0.35f);
        }
    }

    [Fact]
    public void A_booster_needs_confirmation_in_the_first_second_of_a_level()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 30", "give coin 200", "level 30", "wait for playing 10", "tap magic_wand", "wait 1");
        Assert.Equal((E_SimpleDialogType.confirm_booster_purchase, true, 200),
            (PopUpsManager.Instance!.simpleDialog.CurrentDialogType, PopUpsManager.Instance.simpleDialog.isScreenOpen, Inventory.Coins));
        // After the refusal, a later tap buys without asking: the wand costs 200, so 200 coins
        // become 0.
        pilot.Execute("tap No", "wait 1", "tap magic_wand", "wait 2");
        Assert.Equal(0, Inventory.Coins);
    }

    /// <summary>The magic wand waits until the queue bar's animations have ended. The player only pays for it then.</summary>
    [Fact]
    public void Two_boosters_in_quick_succession_cannot_cost_more_coins_than_the_player_has()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 22", "give coin 250", "lay flame bell rose", "wait for playing 5", "wait 1",
            "tap L0__X0_Y0", "tap magic_wand", "tap shuffle", "wait 3");
        // The wand takes 200 of the 250 coins. The shuffle, tapped while the wand still waits,
        // must not be paid from the same money.
        Assert.Equal(50, Inventory.Coins);
    }

    [Fact]
    public void A_waiting_magic_wand_does_not_win_the_level_while_the_settings_are_open()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 22", "give magic_wand 1", "lay flame bell", "wait for playing 5", "wait 1",
            "tap L0__X0_Y0", "tap L0__X1_Y0", "tap L0__X2_Y0", "tap magic_wand", "tap LevelSettingsButton", "wait 9");
        // The three flames are gone and the wand would clear the bells, the last tiles. Nine
        // seconds later the win must still be held back by the open settings.
        Assert.Equal(E_CurrentGameState.settings, GameManager.CurrentGameState);
        pilot.Execute("tap BackButton", "wait 12", "tap LevelButton");
    }
}
