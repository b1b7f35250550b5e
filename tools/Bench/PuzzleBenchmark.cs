using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Bench;

/// <summary>Measures how long it takes to create levels, deal tiles and simulate a game.</summary>
internal static class PuzzleBenchmark
{
    private const int TileCount = 144, MeasurementCount = 2000;

    /// <summary>
    /// The lowest 144 places of a pyramid: a layer of 8 x 10 tiles, a layer of 7 x 9 tiles that is shifted by half a tile, and one tile of the third
    /// layer.
    /// </summary>
    private static readonly TilePosition[] _tilePositions =
    [
        .. (from layer in Enumerable.Range(0, 4)
            from y in Enumerable.Range(0, 10 - layer)
            from x in Enumerable.Range(0, 8 - layer)
            select new TilePosition(layer, x * 2 + layer, y * 2 + layer)).Take(TileCount),
    ];

    public static void MeasureGenerationTimes()
    {
        var layoutMilliseconds = MeasureMedianMilliseconds(() => _ = new RemainingTiles(new BoardLayout(_tilePositions)));
        Report.WriteLine("finding which of 144 tiles cover others", $"{layoutMilliseconds:0.000} ms", "0.100 ms");

        var layout = new BoardLayout(_tilePositions);
        var random = new RandomSource(1);
        var dealMilliseconds = MeasureMedianMilliseconds(() => DealTiles(new Board(layout), random, goldenTriples: 3));
        Report.WriteLine("dealing 144 tiles", $"{dealMilliseconds:0.000} ms", "0.200 ms", "including the choice of icons");

        var board = new Board(layout);
        DealTiles(board, random, goldenTriples: 0);
        var gameMilliseconds = MeasureMedianMilliseconds(() => new CarefulPlayer(board, random).TryClearBoard());
        Report.WriteLine("a solver's game on 144 tiles", $"{gameMilliseconds:0.000} ms", "1.000 ms");

        var firstChapterMilliseconds = Report.MeasureMilliseconds(() => LevelGenerator.GenerateChapter(3));
        Report.WriteLine("creating the first chapter", $"{firstChapterMilliseconds / 1000:0.00} s", "2.00 s", "80 levels, including the plan of all 10,000");
        var laterChapterMilliseconds = Enumerable.Range(4, 20)
            .Average(chapter => Report.MeasureMilliseconds(() => LevelGenerator.GenerateChapter(chapter)));
        Report.WriteLine("each later chapter", $"{laterChapterMilliseconds / 1000:0.00} s", "2.00 s");
    }

    private static void DealTiles(Board board, RandomSource random, int goldenTriples)
    {
        var triples = new LevelIcons(300, true, 12, random).GetSymbolPairsToUse(TileCount, goldenTriples);
        new Dealer(board, DifficultySetting.Easy, random).Deal(triples);
    }

    private static double MeasureMedianMilliseconds(Action action)
    {
        List<double> times = [];
        for (var i = 0; i < MeasurementCount; i++)
            times.Add(Report.MeasureMilliseconds(action));
        // Ignore the first half, in which the runtime still optimises the code.
        return Report.GetMedian(times[(MeasurementCount / 2)..]);
    }
}
