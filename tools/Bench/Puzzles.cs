using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Bench;

/// <summary>Measures the creation of levels, the dealing of tiles, and a simulated game.</summary>
internal static class Puzzles
{
    private const int Tiles = 144, Rounds = 2000;

    /// <summary>A layer of 8 x 10 tiles, a smaller one on top that is shifted by half a tile, and a single tile above them.</summary>
    private static readonly Place[] _places =
    [
        .. (from layer in Enumerable.Range(0, 4)
            from y in Enumerable.Range(0, 10 - layer)
            from x in Enumerable.Range(0, 8 - layer)
            select new Place(layer, x * 2 + layer, y * 2 + layer)).Take(Tiles),
    ];

    public static void Measure()
    {
        var plan = new BoardPlan(_places);
        Report.Line("finding which of 144 tiles cover others", $"{Each(() => _ = new Pile(new BoardPlan(_places))):0.000} ms", "0.100 ms", "");
        var random = new RandomSource(1);
        Report.Line("dealing 144 tiles", $"{Each(() =>
        {
            var triples = new LevelIcons(300, true, 12, random).GetSymbolPairsToUse(Tiles, 3);
            new Dealer(new Board(plan), DifficultySetting.Easy, random).Deal(triples);
        }):0.000} ms", "0.200 ms", "including the choice of icons");
        var board = new Board(plan);
        new Dealer(board, DifficultySetting.Easy, random).Deal(new LevelIcons(300, true, 12, random).GetSymbolPairsToUse(Tiles, 0));
        Report.Line("a solver's game on 144 tiles", $"{Each(() => new CarefulPlayer(board, random).Play()):0.000} ms", "1.000 ms", "");
        Report.Line("creating the first chapter", $"{Report.Time(() => LevelMaker.MakeChapter(3)) / 1000:0.00} s",
            "2.00 s", "80 levels, including the plan of all 10,000");
        Report.Line("each later chapter", $"{Enumerable.Range(4, 20).Average(chapter => Report.Time(() => LevelMaker.MakeChapter(chapter))) / 1000:0.00} s",
            "2.00 s", "");
    }

    private static double Each(Action action)
    {
        List<double> times = [];
        for (var i = 0; i < Rounds; i++)
            times.Add(Report.Time(action));
        return Report.Median(times[(Rounds / 2)..]);
    }
}
