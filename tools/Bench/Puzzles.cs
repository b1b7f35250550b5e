using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Bench;

/// <summary>What happens to a board before a player sees it.</summary>
internal static class Puzzles
{
    private const int Tiles = 144, Rounds = 2000;

    /// <summary>Eight columns and ten rows in four layers, each higher one smaller and half a tile off.</summary>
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
        Report.Line("cover links of 144 tiles", $"{Each(() => _ = new Pile(new BoardPlan(_places))):0.000} ms", "0.100 ms", "");
        var random = new RandomSource(1);
        Report.Line("dealing 144 tiles", $"{Each(() =>
        {
            var triples = new LevelIcons(300, true, 12, random).GetSymbolPairsToUse(Tiles, 3);
            new Dealer(new Board(plan), DifficultySetting.Easy, random).Deal(triples);
        }):0.000} ms", "0.200 ms", "with the choice of icons");
        var board = new Board(plan);
        new Dealer(board, DifficultySetting.Easy, random).Deal(new LevelIcons(300, true, 12, random).GetSymbolPairsToUse(Tiles, 0));
        Report.Line("a solver's game on 144 tiles", $"{Each(() => new CarefulPlayer(board, random).Play()):0.000} ms", "1.000 ms", "");
        Report.Line("the first chapter made in a process", $"{Report.Time(() => LevelMaker.MakeChapter(3)) / 1000:0.00} s",
            "2.00 s", "80 levels, with the plan of all 10,000");
        Report.Line("a chapter", $"{Enumerable.Range(4, 20).Average(chapter => Report.Time(() => LevelMaker.MakeChapter(chapter))) / 1000:0.00} s",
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
