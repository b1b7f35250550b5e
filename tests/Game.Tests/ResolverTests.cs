namespace Morvane.Game.Tests;

public sealed class ResolverTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.Start();

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void The_auto_player_is_available_to_developers_and_hidden_from_players()
    {
        ABTests.developersPanelSO.ResolverEnabled = true;
        _pilot.Execute("level 2", "wait for playing 10");
        Assert.Null(_pilot.Screen.Find("Resolver"));

        GameManager.Instance.gameEnvironmentType = E_GameEnvironmentType.Development;
        _pilot.Execute("level 3", "wait for playing 10", "tap Resolver", "wait for game_result_final 60");
        Assert.True(Progress.FindLevelStatus(3)!.completed);
    }

    [Fact]
    public void The_colour_of_a_pressed_tile_is_shown_to_developers()
    {
        GameManager.Instance.gameEnvironmentType = E_GameEnvironmentType.Development;
        _pilot.Execute("level 3", "wait for playing 10");
        var tile = MorvaneBoardManager.Instance!.levelLoader.AllTiles.First(static tile => tile.IsUncovered);
        _pilot.Execute($"tap {tile.Object.Path}");
        var texts = MainGameUIController.Instance!.topDisplayer.Object.GetBehavioursInTree<Label>().Select(static label => label.Text);
        Assert.Contains(texts, static text => text.StartsWith("Different Icons: ", StringComparison.Ordinal) && text.EndsWith(" - #FFFFFF Desaturation: 0", StringComparison.Ordinal));
    }
}
