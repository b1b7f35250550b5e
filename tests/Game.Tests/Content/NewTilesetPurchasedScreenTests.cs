namespace Morvane.Game.Tests.GameContent;

public class NewTilesetPurchasedScreenTests
{
    [Theory]
    [InlineData("540x1170")]
    [InlineData("500x1200")]
    [InlineData("1600x900")]
    public void Confetti_for_a_new_tileset_falls_from_the_upper_edge_over_the_whole_width_of_the_window(string windowSize)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute($"size {windowSize}", "open NewTilesetPurchased", "wait 1");
        var screen = ScreensManager.Instance!.FindOrCreate(E_ScreenName.NewTilesetPurchased)!;
        var confetti = screen.Rect.GetBehavioursInTree<Particles>().Single(static effect => effect.Object.Name == "Confetti");
        var camera = pilot.App.Camera;
        var bounds = confetti.Rect.WorldBounds;
        var lowerLeft = camera.WorldToView(bounds.Min);
        var upperRight = camera.WorldToView(bounds.Max);
        Assert.True(lowerLeft.X <= 0 && upperRight.X >= 1);
        Assert.Equal(1, lowerLeft.Y, 0.02f);
    }

    [Fact]
    public void Enter_closes_the_page_with_a_new_tileset_without_pressing_a_button_below()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("open NewTilesetPurchased", "wait 2", "key enter", "wait 1");
        Assert.Equal((E_CurrentGameState.dashboard, true), (GameManager.CurrentGameState, ScreensManager.Instance!.AreAllScreensClosed));
    }
}
