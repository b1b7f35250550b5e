/*
 * Runs whole levels through a pilot that starts at home and obeys text commands, to see that hasty
 * or badly timed input breaks neither the flow between screens nor the payment of boosters. Do
 * plays a script up to a critical moment; the tests then look at static game state, or expect a
 * PilotException when a button must not be reachable. Several scripts end with further taps, which
 * prove that the game can still be continued afterwards.
 */
using Morvane.Rules;

namespace Morvane.Game.Tests.Board;

public class RoughLevelTests
{
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Rough_hands_in_levels_break_nothing(int seed)
    {
        using var pilot = Play.Home();
        pilot.Do("reach 60", "give coin 2000", "give thunder 20", "give undo 20");
        // Nothing is asserted afterwards; the test passes if 400 steps with this seed raise no
        // exception.
        RoughHands.Play(pilot, seed, 400, "PlayButton");
    }

    [Fact]
    public void No_button_leads_out_of_a_level_that_is_still_being_laid()
    {
        using var pilot = Play.Home();
        // The last wait is so short that the level is still being laid when the next line taps.
        pilot.Do("reach 60", "open ChapterOverview", "wait 1", "timed 60", "wait 0.1");
        Assert.Throws<PilotException>(() => pilot.Do("tap BackButton"));
        pilot.Do("wait 3", "tap Refuse", "wait for playing 5", "tap BackButton", "wait for dashboard 3");
    }

    [Fact]
    public void Who_looks_for_other_tiles_after_a_win_does_not_win_again()
    {
        using var pilot = Play.Home();
        pilot.Do("reach 22", "lay flame", "wait for playing 5", "wait 1", "tap L0__X0_Y0", "tap L0__X1_Y0", "tap L0__X2_Y0");
        // The win has already been counted when the settings open. After the way back, LevelButton
        // must start play and not end in another result.
        pilot.Do("wait 12", "tap SettingsButton", "wait 1", "tap Tilesets", "wait 2", "key escape", "wait 5", "tap BackButton", "wait 2", "tap LevelButton");
        Assert.Equal(E_CurrentGameState.game, GameManager.CurrentGameState);
    }

    [Fact]
    public void Nobody_gets_into_the_shop_while_a_win_is_celebrated()
    {
        using var pilot = Play.Home();
        pilot.Do("reach 22", "give shuffle 1", "lay flame", "wait for playing 5", "wait 1", "tap shuffle",
            "wait 0.6", "tap L0__X0_Y0", "tap L0__X1_Y0", "tap L0__X2_Y0", "wait 0.4");
        // The tap has to fail while the celebration runs; the line below shows that the way to the
        // next level opens later.
        Assert.Throws<PilotException>(() => pilot.Do("tap Coins"));
        pilot.Do("wait 12", "tap LevelButton");
    }

    [Fact]
    public void Lightning_brings_no_level_back_that_quick_hands_have_lost_before()
    {
        using var pilot = Play.Home();
        pilot.Do("reach 30", "give thunder 9", "level 30");
        Assert.True(pilot.WaitFor(() => Gameplay.Status == E_GameplayStatus.intro_animation, 5));
        var board = MorvaneBoardManager.Instance!;
        // One tile of each type, as many as the queue can hold, loses the level without a triple.
        // The array is made first because selecting a tile alters what the query would read.
        foreach (var tile in board.levelLoader.AllTiles.Where(static tile => tile.Active).DistinctBy(static tile => tile.Type).Take(board.MaxQueueSize).ToArray())
            board.TileSelected(tile);
        pilot.Do("wait 5");
        Assert.Equal((E_GameplayStatus.game_over_lose, E_ScreenName.NoMoreMoves), (Gameplay.Status, ScreensManager.Instance!.currentScreenName));
    }

    [Fact]
    public void Who_takes_the_next_tile_as_the_last_slot_fills_buys_no_second_chance_but_who_presses_again_does()
    {
        using var pilot = Play.Home();
        pilot.Do("ads none", "reach 30", "give coin 300", "level 30", "wait for playing 5", "lose", "wait for NoMoreMoves 5", "wait 0.5", "key escape");
        var button = (UIRect)ScreensManager.Instance!.CurrentScreen!.Object.Find("Revive")!;
        var (coins, revive) = (Inventory.Coins, pilot.App.Camera.WorldToScreen(button.WorldBounds.Centre));
        // The first press comes too soon and is free; the second, after 0.35 seconds, pays for the
        // revival. Both are compared with the balance from before the loop.
        foreach (var price in (int[])[0, Prices.Revive])
        {
            pilot.App.Pointer.Press(revive);
            pilot.App.Pointer.Release(revive);
            Assert.Equal(coins - price, Inventory.Coins);
            pilot.Wait(0.35f);
        }
    }

    /// <summary>The magic wand waits until the bar is still, and is paid then.</summary>
    [Fact]
    public void Two_boosters_at_once_cost_no_more_than_the_player_has()
    {
        using var pilot = Play.Home();
        pilot.Do("reach 22", "give coin 250", "lay flame bell rose", "wait for playing 5", "wait 1",
            "tap L0__X0_Y0", "tap magic_wand", "tap shuffle", "wait 3");
        // One wand for 200 leaves 50 of the 250 coins, too few for the wand to be charged again.
        Assert.Equal(50, Inventory.Coins);
    }

    [Fact]
    public void A_magic_wand_that_still_waits_wins_no_level_below_the_settings()
    {
        using var pilot = Play.Home();
        // The flames form the first triple and the wand is meant for the bells, but the settings
        // open before it acts.
        pilot.Do("reach 22", "give magic_wand 1", "lay flame bell", "wait for playing 5", "wait 1",
            "tap L0__X0_Y0", "tap L0__X1_Y0", "tap L0__X2_Y0", "tap magic_wand", "tap LevelSettingsButton", "wait 9");
        Assert.Equal(E_CurrentGameState.settings, GameManager.CurrentGameState);
        // Back in the level, the delayed wand may finish it, and LevelButton must then be within
        // reach.
        pilot.Do("tap BackButton", "wait 12", "tap LevelButton");
    }
}
