using Morvane.Game.Tests.Board;
using Morvane.Rules;

namespace Morvane.Game.Tests;

/// <summary>A is the flame, B the thunder, E the cherry.</summary>
public class SpecialMatchTests : BoardTest
{
    private static QueueBarVisualController QueueBar => MainGameUIController.Instance!.queueBarVisualController;
    private static bool Plays(string kind) => QueueBar.specialMatches!.Object.Find(kind) is not null;

    private void WaitFor(GameTask task) => WaitFor(() => !task.Running);

    [Fact]
    public void The_last_triple_of_a_kind_has_its_animation()
    {
        Lay("AAAAAAGGG");
        Tap(0, 1, 2);
        Pilot.Wait(0.7f);
        Assert.False(Plays("flame"));
        Tap(3, 4, 5);
        Pilot.Wait(0.7f);
        Assert.True(Plays("flame"));
        Pilot.Wait(4);
        Assert.False(Plays("flame"));
        Assert.Equal("", Bar);
    }

    [Fact]
    public void Nothing_burns_for_who_leaves_before_it_has_begun()
    {
        Lay("AAAGGG");
        Tap(0, 1, 2);
        MorvaneBoardManager.Instance!.HideBoard(p_saveState: true);
        Pilot.Wait(0.7f);
        Assert.Equal((false, false), (Plays("flame"), QueueBar.IsCelebrating));
    }

    [Theory]
    [InlineData(false, E_TilesetName.original)]
    [InlineData(true, E_TilesetName.animals)]
    public void It_needs_the_setting_and_the_pictures_that_it_is_made_for(bool animations, E_TilesetName tileset)
    {
        (Settings.tileAnimations, Settings.selectedTileset) = (animations, tileset);
        var packs = ContentPacksManager.Instance;
        WaitFor(Pilot.App.Tasks.Run(packs.C_DownloadTileset(tileset)));
        WaitFor(Pilot.App.Tasks.Run(packs.C_LoadSelectedTileset()));
        Lay("AAAGGG");
        Tap(0, 1, 2);
        Pilot.Wait(0.7f);
        Assert.False(Plays("flame"));
    }

    [Fact]
    public void Whoever_plays_on_meanwhile_is_not_held_up()
    {
        Inventory.SetBoosterAmount(E_BoosterName.undo, 1);
        Lay("EEEGHIJGHIJGHIJ");
        Tap(0, 1, 2);
        Pilot.Wait(0.6f);
        Assert.True(QueueBar.IsCelebrating);
        Tap(3, 4);
        Pilot.Wait(0.4f);
        Assert.Equal(("GH", "EEEGH"), (Queue, Bar));
        GameFunctionButtonManager.Press(E_BoosterName.undo, E_BoosterOrigin.inventory, 0);
        Pilot.Wait(0.2f);
        Assert.Equal("G", Queue);
        Pilot.Wait(2);
        Assert.Equal(("G", false), (Bar, QueueBar.IsCelebrating));
    }

    [Fact]
    public void A_won_level_waits_for_its_last_triple()
    {
        Lay("EEE");
        Tap(0, 1, 2);
        Pilot.Wait(1);
        Assert.False(Gameplay.BoardFinished);
        Pilot.Wait(2);
        Assert.True(Gameplay.BoardFinished);
    }

    /// <summary>Burnt stones, flown balloons and what ran over cherries come back as new.</summary>
    [Fact]
    public void Tiles_from_the_pool_show_all_they_have()
    {
        Lay("AAAEEEFFFGGG");
        Tap(0, 1, 2, 3, 4, 5, 6, 7, 8);
        Pilot.Wait(3);
        Lay("GGGHHHIIIJJJ", wait: 1);
        Assert.All(Tiles, tile => Assert.Equal((true, true, 0f), (tile.spritesContainer.ActiveInTree, tile.iconSprite.Enabled,
            tile.animableTile.spritesGroupTransform.LocalRotation)));
    }
}
