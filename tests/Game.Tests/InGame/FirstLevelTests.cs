using Morvane.Rules;

namespace Morvane.Game.Tests.InGame;

public class FirstLevelTests
{
    /// <summary>Runs the complete game, and controls it only by taps.</summary>
    [Fact]
    public void A_new_player_gets_a_tutorial_and_can_win_the_first_level()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("wait for OK 10", "tap OK", "wait 0.5");
        var board = MorvaneBoardManager.Instance!;
        var queue = Gameplay.tilesCachedQueue;
        Assert.Equal(2, queue.Count);
        Assert.NotNull(board.Object.Find("TutorialHand"));
        Assert.Null(Progress.LoadCurrentLevelState());
        while (board.TileCount > 0)
        {
            var tileIndex = new AutoPlayer(board.levelLoader.Board).ChooseTile([.. queue.Select(tile => tile.Type)]);
            var pixel = pilot.App.Camera.WorldToScreen(board.levelLoader.AllTiles[tileIndex].tileSprite.Object.Position);
            pilot.App.Pointer.Press(pixel);
            pilot.RunFrame();
            pilot.App.Pointer.Release(pixel);
            pilot.Wait(0.5f);
            Assert.Null(board.Object.Find("TutorialHand"));
        }
        pilot.Execute("wait for game_result 5");
        Assert.Equal(2, Progress.LastAvailableLevel);
    }
}
