using Morvane.Game.Tests.Board;
using Morvane.Rules;

namespace Morvane.Game.Tests;

public class ShuffleCatTests : BoardTest
{
    private static ShuffleCat Cat => MainGameUIController.Instance!.Object.GetBehavioursInTree<ShuffleCat>()[0];

    private void Begin(int shuffles = 2)
    {
        (Progress.LastAvailableLevel, Progress.CurrentlyPlayingLevel) = (20, 20);
        Inventory.SetBoosterAmount(E_BoosterName.shuffle, shuffles);
        Lay("ABCDEFABCDEFABCDEF");
    }

    [Fact]
    public void The_cat_appears_when_the_player_is_idle_and_at_most_twice_per_level()
    {
        Begin();
        Pilot.Wait(15);
        Tap(0);
        Pilot.Wait(15);
        Assert.False(Cat.IsVisible, "A tap restarts the idle time");
        Pilot.Wait(7);
        Assert.True(Cat.IsVisible);
        Tap(6, 12);
        Pilot.Wait(1);
        Assert.False(Cat.IsVisible, "A triple hides the cat");
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
        Tap(1, 7, 13);
        Pilot.Wait(60);
        Assert.False(Cat.IsVisible);
    }

    [Fact]
    public void The_cat_disappears_when_the_level_is_lost()
    {
        Begin();
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
        Tap(0, 1, 2, 3, 4, 5, 6);
        WaitFor(() => Gameplay.gameFailedQueueIsFull);
        Pilot.Wait(2);
        Assert.False(Cat.IsVisible);
    }

    [Fact]
    public void The_cat_does_not_appear_more_often_if_a_level_is_resumed()
    {
        Begin();
        Pilot.Wait(22);
        Tap(0, 6, 12);
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
        Board.SaveCurrentGameStatus();
        Open();
        Pilot.Wait(60);
        Assert.False(Cat.IsVisible);
    }

    [Fact]
    public void The_cat_can_appear_again_in_a_new_level()
    {
        Begin();
        Pilot.Wait(22);
        Tap(0, 6, 12);
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
        Progress.ClearCurrentLevelStatus();
        // Lightning saves the level before the player's first tap. The level still counts as new.
        Inventory.SetBoosterAmount(E_BoosterName.thunder, 9);
        Open();
        Assert.True(IsSaved);
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
    }

    [Fact]
    public void A_tap_on_the_cat_shuffles_the_tiles_and_hides_it_for_four_minutes()
    {
        Begin();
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
    public void The_cat_offers_a_shuffle_for_an_ad_if_the_player_has_none(string place)
    {
        Begin(shuffles: 0);
        AdsMediatorManager.Instance.StartManager();
        Pilot.Wait(23);
        var before = OnBoard;
        // If the speech bubble has a button for an ad, the rest of the bubble doesn't react, even if the player could pay with coins.
        Inventory.IncreaseCoins(500, updateUI: true, save: false);
        Pilot.Execute("tap hint_bubble", "wait 1");
        Assert.Equal((500, before), (Inventory.Coins, OnBoard));
        Pilot.Execute($"tap {place}");
        WaitFor(() => OnBoard != before);
        Assert.Equal((500, 0), (Inventory.Coins, Inventory.GetBoosterAmount(E_BoosterName.shuffle)));
    }

    /// <summary>With the queue bar below the board, the cat looks over the lower edge of the window, where the ad is.</summary>
    [Fact]
    public void The_cat_looks_over_an_ad_below_the_board_even_after_the_window_is_resized()
    {
        Begin();
        Settings.ToggleQueueBarAtBottom();
        AdsMediatorManager.Instance.StartManager();
        Pilot.Wait(23);
        foreach (var size in new[] { "540x1170", "900x1170", "540x960" })
        {
            Pilot.Execute($"size {size}", "wait 0.1");
            Assert.True(AdsMediatorManager.Instance.bannersController.BannerIsActuallyDisplayed);
            var (cat, view) = (((UIRect)Pilot.Screen.Find("cat_behind")!).WorldBounds, Pilot.App.Camera.ViewBounds);
            var ad = AdBanner.GetReservedHeight(Pilot.App) * view.Size.X / Pilot.App.Camera.CanvasSize.X;
            Assert.True(cat.Centre.Y > view.Min.Y + ad, size);
        }
    }

    [Fact]
    public void The_cat_does_not_appear_while_the_settings_are_open()
    {
        Begin();
        Pilot.App.Scenes.PersistentScene.AddObject("Screens").Add<ScreensManager>();
        Places.Enter(E_CurrentGameState.settings);
        Pilot.Wait(60);
        Assert.False(Cat.IsVisible);
    }
}
