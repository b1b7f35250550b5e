using Morvane.Game.Tests.Board;
using Morvane.Rules;

namespace Morvane.Game.Tests.InGame;

public class ShuffleCatTests : BoardTest
{
    private static ShuffleCat Cat => MainGameUIController.Instance!.Object.GetBehavioursInTree<ShuffleCat>()[0];

    private void StartLevel(int shuffleCount = 2)
    {
        Progress.LastAvailableLevel = 20;
        Progress.CurrentlyPlayingLevel = 20;
        Inventory.SetBoosterAmount(E_BoosterName.shuffle, shuffleCount);
        LayTiles("ABCDEFABCDEFABCDEF");
    }

    [Fact]
    public void The_cat_appears_when_the_player_is_idle_and_at_most_twice_per_level()
    {
        StartLevel();
        Pilot.Wait(15);
        TapTiles(0);
        Pilot.Wait(15);
        Assert.False(Cat.IsVisible, "A tap restarts the idle time");
        Pilot.Wait(7);
        Assert.True(Cat.IsVisible);
        TapTiles(6, 12);
        Pilot.Wait(1);
        Assert.False(Cat.IsVisible, "A triple hides the cat");
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
        TapTiles(1, 7, 13);
        Pilot.Wait(60);
        Assert.False(Cat.IsVisible);
    }

    [Fact]
    public void The_cat_disappears_when_the_level_is_lost()
    {
        StartLevel();
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
        TapTiles(0, 1, 2, 3, 4, 5, 6);
        WaitFor(() => Gameplay.gameFailedQueueIsFull);
        Pilot.Wait(2);
        Assert.False(Cat.IsVisible);
    }

    [Fact]
    public void The_cat_does_not_appear_more_often_if_a_level_is_resumed()
    {
        StartLevel();
        Pilot.Wait(22);
        TapTiles(0, 6, 12);
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
        Board.SaveCurrentGameStatus();
        OpenLevel();
        Pilot.Wait(60);
        Assert.False(Cat.IsVisible);
    }

    [Fact]
    public void The_cat_can_appear_again_in_a_new_level()
    {
        StartLevel();
        Pilot.Wait(22);
        TapTiles(0, 6, 12);
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
        Progress.ClearCurrentLevelStatus();
        // Lightning saves the level before the player's first tap. The level still counts as new.
        Inventory.SetBoosterAmount(E_BoosterName.thunder, 9);
        OpenLevel();
        Assert.True(IsSaved);
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
    }

    [Fact]
    public void A_tap_on_the_cat_shuffles_the_tiles_and_hides_it_for_four_minutes()
    {
        StartLevel();
        Pilot.Wait(22);
        Pilot.Execute("tap cat_behind", "wait 2");
        Assert.Equal((1, false), (Inventory.GetBoosterAmount(E_BoosterName.shuffle), Cat.IsVisible));
        Pilot.Wait(230);
        Assert.False(Cat.IsVisible);
        Pilot.Wait(15);
        Assert.True(Cat.IsVisible);
    }

    [Theory]
    [InlineData("CatAd")]
    [InlineData("cat_behind")]
    public void The_cat_offers_a_shuffle_for_an_ad_if_the_player_has_none(string tapTarget)
    {
        StartLevel(shuffleCount: 0);
        AdsMediatorManager.Instance.StartManager();
        Pilot.Wait(23);
        var boardBefore = BoardLetters;
        // If the speech bubble has a button for an ad, the rest of the bubble doesn't react, even if the player could pay with coins.
        Inventory.IncreaseCoins(500, updateUI: true, save: false);
        Pilot.Execute("tap hint_bubble", "wait 1");
        Assert.Equal((500, boardBefore), (Inventory.Coins, BoardLetters));
        Pilot.Execute($"tap {tapTarget}");
        WaitFor(() => BoardLetters != boardBefore);
        Assert.Equal((500, 0), (Inventory.Coins, Inventory.GetBoosterAmount(E_BoosterName.shuffle)));
    }

    [Fact]
    public void The_cat_says_what_a_shuffle_costs_if_the_player_pays_with_coins()
    {
        StartLevel(shuffleCount: 0);
        Inventory.IncreaseCoins(200, updateUI: true, save: false);
        Pilot.Wait(23);
        Assert.NotNull(Pilot.Screen.Find("CatPrice"));
        Inventory.SetBoosterAmount(E_BoosterName.shuffle, 1);
        Assert.Null(Pilot.Screen.Find("CatPrice"));
    }

    [Fact]
    public void The_cat_does_not_ask_for_an_ad_any_more_once_the_player_has_shuffles()
    {
        StartLevel(shuffleCount: 0);
        AdsMediatorManager.Instance.StartManager();
        Pilot.Wait(23);
        Assert.NotNull(Pilot.Screen.Find("CatAd"));
        Inventory.SetBoosterAmount(E_BoosterName.shuffle, 3);
        Pilot.Execute("tap cat_behind", "wait 0.1");
        Assert.Equal((2, false), (Inventory.GetBoosterAmount(E_BoosterName.shuffle), AdsMediatorManager.Instance.IsAdBeingShown));
    }

    /// <summary>With the queue bar below the board, the cat looks over the lower edge of the window, where the ad is.</summary>
    [Fact]
    public void The_cat_looks_over_an_ad_below_the_board_even_after_the_window_is_resized()
    {
        StartLevel();
        Settings.ToggleQueueBarAtBottom();
        AdsMediatorManager.Instance.StartManager();
        Pilot.Wait(23);
        foreach (var size in new[] { "540x1170", "900x1170", "540x960" })
        {
            Pilot.Execute($"size {size}", "wait 0.1");
            Assert.True(AdsMediatorManager.Instance.bannersController.BannerIsActuallyDisplayed);
            var cat = ((UIRect)Pilot.Screen.Find("cat_behind")!).WorldBounds;
            var view = Pilot.App.Camera.ViewBounds;
            var ad = AdBanner.GetReservedHeight(Pilot.App) * view.Size.X / Pilot.App.Camera.CanvasSize.X;
            Assert.True(cat.Centre.Y > view.Min.Y + ad, size);
        }
    }

    [Fact]
    public void The_cat_does_not_appear_while_the_settings_are_open()
    {
        StartLevel();
        Pilot.App.Scenes.PersistentScene.AddObject("Screens").Add<ScreensManager>();
        Places.Enter(E_CurrentGameState.settings);
        Pilot.Wait(60);
        Assert.False(Cat.IsVisible);
    }
}
