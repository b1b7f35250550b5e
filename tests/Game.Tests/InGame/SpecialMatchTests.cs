using Morvane.Game.Tests.Board;
using Morvane.Rules;

namespace Morvane.Game.Tests.InGame;

/// <summary>Tests the animations of special triples. Tile A is the flame, and E the cherry.</summary>
public class SpecialMatchTests : BoardTest
{
    private static QueueBarVisualController QueueBar => MainGameUIController.Instance!.queueBarVisualController;
    private static bool IsPlaying(string animation) => QueueBar.uniqueMatchAnimations!.Object.Find(animation) is not null;

    private void WaitFor(GameTask task) => WaitFor(() => !task.IsRunning);

    [Fact]
    public void The_last_triple_of_a_type_plays_its_special_animation()
    {
        LayTiles("AAAAAAGGG");
        TapTiles(0, 1, 2);
        Pilot.Wait(0.7f);
        Assert.False(IsPlaying("flame"));
        TapTiles(3, 4, 5);
        Pilot.Wait(0.7f);
        Assert.True(IsPlaying("flame"));
        Pilot.Wait(4);
        Assert.False(IsPlaying("flame"));
        Assert.Equal("", BarLetters);
    }

    [Fact]
    public void No_special_animation_starts_after_the_player_has_left_the_level()
    {
        LayTiles("AAAGGG");
        TapTiles(0, 1, 2);
        MorvaneBoardManager.Instance!.HideBoard(p_saveState: true);
        Pilot.Wait(0.7f);
        Assert.Equal((false, false), (IsPlaying("flame"), QueueBar.IsMatchAnimationPlaying));
    }

    [Theory]
    [InlineData(false, E_TilesetName.original)]
    [InlineData(true, E_TilesetName.animals)]
    public void Special_animations_need_their_setting_and_a_tileset_that_supports_them(bool areAnimationsOn, E_TilesetName tileset)
    {
        Settings.tileAnimations = areAnimationsOn;
        Settings.selectedTileset = tileset;
        var packs = ContentPacksManager.Instance;
        WaitFor(Pilot.App.Tasks.Run(packs.C_DownloadTileset(tileset)));
        WaitFor(Pilot.App.Tasks.Run(packs.C_LoadSelectedTileset()));
        LayTiles("AAAGGG");
        TapTiles(0, 1, 2);
        Pilot.Wait(0.7f);
        Assert.False(IsPlaying("flame"));
    }

    [Fact]
    public void Tiles_can_be_taken_and_undone_during_a_special_animation()
    {
        Inventory.SetBoosterAmount(E_BoosterName.undo, 1);
        LayTiles("EEEGHIJGHIJGHIJ");
        TapTiles(0, 1, 2);
        Pilot.Wait(0.6f);
        Assert.True(QueueBar.IsMatchAnimationPlaying);
        TapTiles(3, 4);
        Pilot.Wait(0.4f);
        Assert.Equal(("GH", "EEEGH"), (QueueLetters, BarLetters));
        GameFunctionButtonManager.TriggerBooster(E_BoosterName.undo, E_BoosterOrigin.inventory, 0);
        Pilot.Wait(0.2f);
        Assert.Equal("G", QueueLetters);
        Pilot.Wait(2);
        Assert.Equal(("G", false), (BarLetters, QueueBar.IsMatchAnimationPlaying));
    }

    [Fact]
    public void The_end_of_a_won_level_waits_for_its_last_special_animation()
    {
        LayTiles("EEE");
        TapTiles(0, 1, 2);
        Pilot.Wait(1);
        Assert.False(Gameplay.BoardFinished);
        Pilot.Wait(2);
        Assert.True(Gameplay.BoardFinished);
    }

    [Theory]
    [InlineData("540x1170", true)]
    [InlineData("540x1170", false)]
    [InlineData("1600x900", true)]
    public void Rain_falls_over_the_whole_window_wherever_the_queue_bar_is(string windowSize, bool isBarOnTop)
    {
        Pilot.Execute($"size {windowSize}");
        LayTiles("CCCGGG");
        if (!isBarOnTop)
            Settings.ToggleQueueBarAtBottom();
        TapTiles(0, 1, 2);
        WaitFor(() => IsPlaying("Rain"));
        var rain = QueueBar.uniqueMatchAnimations!.Object.Find("Rain")!;
        var cloudSize = rain.GetBehaviour<Particles>()!.Settings.AreaSize!.Value * rain.Scale;
        var view = Pilot.App.Camera.ViewBounds;
        Assert.True(rain.Position.Y + cloudSize.Y / 2 > view.Max.Y);
        Assert.True(cloudSize.X > view.Size.X);
    }

    [Fact]
    public void Tiles_from_the_pool_show_no_traces_of_earlier_special_animations()
    {
        LayTiles("AAAEEEFFFGGG");
        TapTiles(0, 1, 2, 3, 4, 5, 6, 7, 8);
        Pilot.Wait(3);
        LayTiles("GGGHHHIIIJJJ", waitSeconds: 1);
        Assert.All(Tiles, tile => Assert.Equal((true, true, 0f), (tile.spritesContainer.ActiveInTree, tile.iconSprite.Enabled,
            tile.animableTile.spritesGroupTransform.LocalRotation)));
    }
}
