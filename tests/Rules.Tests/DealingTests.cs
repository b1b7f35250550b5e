using Morvane.Base;

namespace Morvane.Rules.Tests;

public class DealingTests
{
    private static List<TripleSetupConfiguration> Triples(int tiles, int icons) =>
        [.. Enumerable.Range(0, tiles / 3).Select(k => new TripleSetupConfiguration((E_TileType)(1 + k % icons), tiles / 3 - k))];

    [Fact]
    public void Every_tile_gets_an_icon_in_threes_on_any_board()
    {
        for (var seed = 0; seed < 3000; seed++)
        {
            var random = new RandomSource(seed);
            var board = new Board(Boards.Strewn(random));
            new Dealer(board, DifficultySetting.Of((E_GameDifficulty)(seed % 5)), random).Deal(Triples(board.Count, 10), seed % 7 == 0);
            var triples = Enumerable.Range(0, board.Count).GroupBy(tile => board[tile]).ToList();
            Assert.Equal(board.Count / 3, triples.Count);
            Assert.All(triples, triple => Assert.Equal(3, triple.Count()));
        }
    }
}
