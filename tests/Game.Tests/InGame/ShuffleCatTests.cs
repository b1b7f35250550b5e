using Morvane.Game.Tests.Board;
using Morvane.Rules;

namespace Morvane.Game.Tests;

public class ShuffleCatTests : BoardTest
{
    private static ShuffleCat Cat => MainGameUIController.Instance!.Object.GetAll<ShuffleCat>()[0];

    private void Begin(int shuffles = 2)
    {
        (Progress.LastAvailableLevel, Progress.CurrentlyPlayingLevel) = (20, 20);
        Inventory.SetBoosterAmount(E_BoosterName.shuffle, shuffles);
        Lay("ABCDEFABCDEFABCDEF");
    }

    [Fact]
    public void It_comes_when_nothing_happens_and_twice_at_most()
    {
        Begin();
        Pilot.Wait(15);
        Tap(0);
        Pilot.Wait(15);
        Assert.False(Cat.IsVisible, "A tap begins the count anew");
        Pilot.Wait(7);
        Assert.True(Cat.IsVisible);
        Tap(6, 12);
        Pilot.Wait(1);
        Assert.False(Cat.IsVisible, "A triple sends it away");
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
        Tap(1, 7, 13);
        Pilot.Wait(60);
        Assert.False(Cat.IsVisible);
    }

    [Fact]
    public void A_lost_level_sends_it_away()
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
    public void Who_leaves_and_comes_back_is_not_asked_more_often()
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
    public void Each_new_level_counts_anew()
    {
        Begin();
        Pilot.Wait(22);
        Tap(0, 6, 12);
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
        Progress.ClearCurrentLevelStatus();
        // A level that lightning has struck is saved before the player begins.
        Inventory.SetBoosterAmount(E_BoosterName.thunder, 9);
        Open();
        Assert.True(IsSaved);
        Pilot.Wait(22);
        Assert.True(Cat.IsVisible);
    }

    [Fact]
    public void A_tap_on_it_shuffles_and_then_it_rests_for_four_minutes()
    {
        Begin();
        Pilot.Wait(22);
        Pilot.Do("tap cat_behind", "wait 2");
        Assert.Equal((1, false), (Inventory.GetBoosterAmount(E_BoosterName.shuffle), Cat.IsVisible));
        Pilot.Wait(230);
        Assert.False(Cat.IsVisible);
        Pilot.Wait(15);
        Assert.True(Cat.IsVisible);
    }

    [Theory]
    [InlineData("CatAd")]
    [InlineData("cat_behind")]
    public void Without_a_shuffle_it_offers_one_for_an_ad(string place)
    {
        Begin(shuffles: 0);
        AdsMediatorManager.Instance.StartManager();
        Pilot.Wait(23);
        var before = OnBoard;
        // Beside its free button the bubble does nothing, whatever the player could pay.
        Inventory.IncreaseCoins(500, updateUI: true, save: false);
        Pilot.Do("tap hint_bubble", "wait 1");
        Assert.Equal((500, before), (Inventory.Coins, OnBoard));
        Pilot.Do($"tap {place}");
        WaitFor(() => OnBoard != before);
        Assert.Equal((500, 0), (Inventory.Coins, Inventory.GetBoosterAmount(E_BoosterName.shuffle)));
    }

    /// <summary>With the bar below the board it looks over the lower edge, and an ad lies there.</summary>
    [Fact]
    public void Its_eyes_are_above_an_ad_also_when_the_window_changes()
    {
        Begin();
        Settings.ToggleQueueBarAtBottom();
        AdsMediatorManager.Instance.StartManager();
        Pilot.Wait(23);
        foreach (var size in new[] { "540x1170", "900x1170", "540x960" })
        {
            Pilot.Do($"size {size}", "wait 0.1");
            Assert.True(AdsMediatorManager.Instance.bannersController.BannerIsActuallyDisplayed);
            var (cat, view) = (((UIRect)Pilot.Sight.Find("cat_behind")!).WorldBounds, Pilot.App.Camera.View);
            var ad = AdBanner.Offset(Pilot.App) * view.Size.X / Pilot.App.Camera.CanvasSize.X;
            Assert.True(cat.Centre.Y > view.Min.Y + ad, size);
        }
    }

    [Fact]
    public void Whoever_is_elsewhere_is_not_asked()
    {
        Begin();
        Pilot.App.Scenes.Lasting.Add("Screens").Add<ScreensManager>();
        Places.Enter(E_CurrentGameState.settings);
        Pilot.Wait(60);
        Assert.False(Cat.IsVisible);
    }
}
