using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;

namespace Morvane.Bench;

/// <summary>Measures how long it takes to save the board, which the game does each time that the player picks a tile.</summary>
internal static class BoardSavingBenchmark
{
    private const int MeasurementCount = 300;

    public static void MeasureSavingTime()
    {
        using var pilot = GamePilot.Start(GameStart.Options, disableAdsAndNews: true);
        pilot.Execute("wait for OK 20", "level 155", "wait for playing 20", "wait 2");
        var board = MorvaneBoardManager.Instance!;
        board.levelLoader.changesWereMade = true;
        var captureMilliseconds = MeasureMedianMilliseconds(board.SaveCurrentGameStatus);
        var savedLevel = SaveLoadManager.LoadFile(PlayerProgressSO.CURRENT_LEVEL_STATUS, "");

        // Write the file in an app that isn't controlled by a pilot, like a player's game. With a pilot, the game would wait until its files are
        // written.
        using var home = new TemporaryFolder();
        using var app = new App(new AppOptions { Name = "Picks", Home = home.Path });
        app.Scenes.Register("Empty", _ => { });
        app.Scenes.Load("Empty");
        var emptyFrameMilliseconds = MeasureMedianMilliseconds(() => app.Step(0.01f));
        var savingFrameMilliseconds = MeasureMedianMilliseconds(() =>
        {
            app.Files.Write(PlayerProgressSO.CURRENT_LEVEL_STATUS, savedLevel);
            app.Step(0.01f);
        });
        var savingMilliseconds = captureMilliseconds + savingFrameMilliseconds - emptyFrameMilliseconds;
        Report.WriteLine($"saving a board of {board.TileCount} tiles", $"{savingMilliseconds:0.00} ms", "0.20 ms", "in the frame that takes the tile");
    }

    private static double MeasureMedianMilliseconds(Action action) =>
        Report.GetMedian([.. Enumerable.Range(0, MeasurementCount).Select(_ => Report.MeasureMilliseconds(action))]);
}
