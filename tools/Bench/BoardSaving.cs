using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;

namespace Morvane.Bench;

/// <summary>Measures how long it takes to save the board, which the game does each time that the player picks a tile.</summary>
internal static class BoardSaving
{
    private const int RepetitionCount = 300;

    public static void Measure()
    {
        using var pilot = GamePilot.Start(GameStart.Options, disableAdsAndNews: true);
        pilot.Execute("wait for OK 20", "level 155", "wait for playing 20", "wait 2");
        var board = MorvaneBoardManager.Instance!;
        board.levelLoader.changesWereMade = true;
        var describe = MeasureMedian(board.SaveCurrentGameStatus);
        var text = SaveLoadManager.LoadFile(PlayerProgressSO.CURRENT_LEVEL_STATUS, "");

        // Write the file in another app without a pilot. A game that is controlled by a pilot waits until its files are written, but a player's game
        // doesn't.
        using var home = new TemporaryFolder();
        using var app = new App(new AppOptions { Name = "Picks", Home = home.Path });
        app.Scenes.Register("Empty", _ => { });
        app.Scenes.Load("Empty");
        var rest = MeasureMedian(() => app.Step(0.01f));
        var save = MeasureMedian(() =>
        {
            app.Files.Write(PlayerProgressSO.CURRENT_LEVEL_STATUS, text);
            app.Step(0.01f);
        });
        Report.WriteLine($"saving a board of {board.TileCount} tiles", $"{describe + save - rest:0.00} ms",
            "0.20 ms", "in the frame that takes the tile");
    }

    private static double MeasureMedian(Action action) =>
        Report.Median([.. Enumerable.Range(0, RepetitionCount).Select(_ => Report.MeasureTime(action))]);
}
