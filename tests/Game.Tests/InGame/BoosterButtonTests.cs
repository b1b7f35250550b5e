/*
 * Tests when the buttons for boosters can be used and how a booster is paid for. StartLevel sets
 * the level, lays the tiles and records each use that the game announces as a line of text in a
 * list. The tests then press buttons and compare this list, so StartLevel has to come before the
 * first press.
 */
using System.Numerics;
using Morvane.Game.Tests.Board;
using Morvane.Rules;

namespace Morvane.Game.Tests.InGame;

public class BoosterButtonTests : BoardTest
{
    /// <summary>
    /// One entry per use with booster, origin and cost, such as "undo coins 100".
    /// </summary>
    private readonly List<string> _used = [];

    /// <summary>
    /// The object in the scene must have exactly the name of the enum value, such as magic_wand.
    /// </summary>
    private GameFunctionButtonManager GetButton(E_BoosterName booster) =>
        Pilot.App.Scenes.Active!.Root.Find($"{booster}")!.GetBehaviour<GameFunctionButtonManager>()!;

    private void Press(E_BoosterName booster) => GetButton(booster).Object.GetBehaviour<Button>()!.Tap();

    private void StartLevel(int level, string tiles = "ABABCC")
    {
        Progress.LastAvailableLevel = level;
        Progress.CurrentlyPlayingLevel = level;
        LayTiles(tiles);
        GameFunctionButtonManager.BoosterButtonPressed.Add(use => _used.Add($"{use.Booster} {use.Origin} {use.Cost}"));
    }

    /// <summary>
    /// The expected names are in the order of the presses, not of the unlocking: shuffle comes at
    /// level 3 and magic_wand at level 4, but magic_wand is pressed first.
    /// </summary>
    [Theory]
    [InlineData(1, "")]
    [InlineData(2, "undo")]
    [InlineData(3, "undo shuffle")]
    [InlineData(4, "undo magic_wand shuffle")]
    public void Each_booster_is_unlocked_at_its_level(int level, string unlocked)
    {
        E_BoosterName[] all = [E_BoosterName.undo, E_BoosterName.magic_wand, E_BoosterName.shuffle];
        foreach (var booster in all)
            Inventory.SetBoosterAmount(booster, 1);
        StartLevel(level);
        foreach (var booster in all)
            Press(booster);
        Assert.Equal(unlocked, string.Join(' ', _used.Select(use => use.Split(' ')[0])));
    }

    /// <summary>
    /// The pairs of amounts mark the limits: 100 coins pay for an undo, while 99 lead to an ad,
    /// which costs no coins.
    /// </summary>
    [Theory]
    [InlineData(E_BoosterName.undo, 1, 0, "undo inventory 0")]
    [InlineData(E_BoosterName.undo, 0, 100, "undo coins 100")]
    [InlineData(E_BoosterName.undo, 0, 99, "undo ad 0")]
    [InlineData(E_BoosterName.magic_wand, 0, 200, "magic_wand coins 200")]
    [InlineData(E_BoosterName.magic_wand, 0, 199, "magic_wand ad 0")]
    [InlineData(E_BoosterName.shuffle, 0, 150, "shuffle coins 150")]
    [InlineData(E_BoosterName.shuffle, 0, 149, "shuffle ad 0")]
    public void A_booster_is_paid_for_from_stock_then_with_coins_then_by_an_ad(E_BoosterName booster, int stock, int coins, string used)
    {
        StartLevel(5);
        // Puts a tile in the queue, without which an undo isn't possible.
        TapTiles(0);
        Pilot.Wait(1);
        Inventory.SetBoosterAmount(booster, stock);
        // Empties the balance, so that the player has exactly the coins of the test case.
        Inventory.ReduceCoins(int.MaxValue);
        Inventory.IncreaseCoins(coins, true, true);
        if (used.Contains("ad 0"))
        {
            // Without stock, enough coins or a loaded ad, the button must be off and a press must
            // have no effect.
            Assert.False(GetButton(booster).InternalInteractable, "There is no ad yet");
            Press(booster);
            Assert.Empty(_used);
            AdsMediatorManager.Instance.StartManager();
            Pilot.Wait(1.1f);
        }
        Assert.True(GetButton(booster).InternalInteractable);
        Press(booster);
        WaitFor(() => _used.Count > 0);
        Pilot.Wait(1.5f);
        // The wait before this line gives a second, unwanted use time to show up.
        Assert.Equal([used], _used);
        // Coins are used up only if they were the payment, as the cases with coins provide the
        // exact price.
        Assert.Equal((0, used.Contains("coins") ? 0 : coins), (Inventory.GetBoosterAmount(booster), Inventory.Coins));
    }

    [Fact]
    public void The_whole_price_below_a_booster_can_be_pressed()
    {
        Inventory.IncreaseCoins(1000, true, true);
        StartLevel(5);
        Pilot.Wait(1);
        var screen = Pilot.Screen;
        var price = screen.GetBounds(screen.Find("booster_magic_wand/pill")!);
        // A point in the middle of the width and a fifth of the height above the lower edge. For a
        // pill of 100 by 40 at the origin, that is (50, 8).
        var belowText = Pilot.App.Camera.WorldToScreen(price.Min + price.Size * new Vector2(0.5f, 0.2f));
        Pilot.App.Pointer.Press(belowText);
        Pilot.Wait(0.1f);
        Pilot.App.Pointer.Release(belowText);
        WaitFor(() => _used.Count > 0);
        Assert.Equal(["magic_wand coins 200"], _used);
    }

    [Fact]
    public void An_undo_needs_a_tile_in_the_queue()
    {
        Inventory.SetBoosterAmount(E_BoosterName.undo, 3);
        StartLevel(5, "AAABCC");
        Assert.False(GetButton(E_BoosterName.undo).InternalInteractable);
        // Two tiles of type A stay in the queue and can be taken back. The third completes the
        // triple and empties the queue, so the button goes off again, though three undos are in
        // stock.
        TapTiles(0, 1);
        Assert.True(GetButton(E_BoosterName.undo).InternalInteractable);
        TapTiles(2);
        Assert.False(GetButton(E_BoosterName.undo).InternalInteractable);
    }
}
