using Morvane.Rules;

namespace Morvane.Game.Tests.Board;

/// <summary>Tests levels in the complete game, from the dashboard and back.</summary>
public class WholeLevelTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.Start();

    private static List<MorvaneTile> Tiles => MorvaneBoardManager.Instance!.levelLoader.AllTiles;

    /// <summary>Type and place of each tile, the queue, and the elapsed time.</summary>
    private static string State => string.Join(' ', Tiles.Where(tile => tile.Active).Select(tile => $"{tile.Object.Name}:{tile.Type}"))
        + $" | {string.Join(' ', Gameplay.GetQueuedTiles().Select(tile => $"{tile.Object.Name}:{tile.Type}"))} | {Gameplay.ElapsedTime}";

    public void Dispose()
    {
        _pilot.Dispose();
        GC.SuppressFinalize(this);
    }

    private void PickTiles(int count)
    {
        for (; count > 0; count--)
            _pilot.Execute($"tap {Tiles.Where(tile => tile.IsUncovered).MinBy(tile => tile.SequenceIndex)!.Object.Name}", "wait 0.1");
    }

    [Theory]
    [InlineData("level 20", "tap PlayButton")]
    [InlineData("daily 2026-01-31", "daily 2026-01-31")]
    public void A_level_left_after_a_booster_and_a_resize_is_resumed_unchanged_after_a_restart(string play, string playAgain)
    {
        _pilot.Execute(play, "wait for playing 5", "wait 0.5", "give shuffle 1");
        PickTiles(4);
        _pilot.Execute("wait 2");
        GameFunctionButtonManager.TriggerBooster(E_BoosterName.shuffle, E_BoosterOrigin.inventory, 0);
        _pilot.Execute("wait 1", "size 900x700");
        PickTiles(1);
        _pilot.Execute("wait 0.2", "size 500x1100", "wait 2");
        var stateBefore = State;
        _pilot.Execute("tap BackButton", "wait for dashboard 2", "wait 1", "restart", "wait for dashboard 5", "wait 0.5", playAgain, "wait for playing 5");
        Assert.Equal(stateBefore, State);
        Assert.True(Gameplay.tilesCachedQueue.Count > 0);
    }

    [Fact]
    public void The_first_tutorial_is_repeated_until_the_player_has_taken_a_tile()
    {
        _pilot.Execute("wait for OK 5", "tap OK", "restart", "wait for dashboard 5", "wait 0.5", "tap PlayButton", "wait for OK 5", "tap OK", "wait 0.5");
        PickTiles(1);
        _pilot.Execute("wait 1", "tap BackButton", "wait for dashboard 2", "wait 1", "tap PlayButton", "wait for playing 5", "wait 1");
        Assert.True(ScreensManager.Instance!.AreAllScreensClosed);
    }

    [Fact]
    public void A_level_that_cannot_be_loaded_leads_back_to_the_dashboard_with_a_message()
    {
        _pilot.Execute("wait for OK 5", "tap OK", "wait 0.3", "tap BackButton", "wait for dashboard 2", "wait 1");
        foreach (var folder in _pilot.App.Content.Folders.ToArray())
            _pilot.App.Content.Folders.Remove(folder);
        _pilot.Execute("level 3", "wait for dashboard 3", "wait 1");
        Assert.Equal(E_SimpleDialogType.no_internet_connection, PopUpsManager.Instance!.simpleDialog.CurrentDialogType);
        Assert.True(ButtonLock.IsOpen);
    }
}
