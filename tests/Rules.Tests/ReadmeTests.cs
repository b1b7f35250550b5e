/*
 * Runs the README example from building a level to dealing and playing it. The player picks the
 * free tile with the lowest sequence index each time, and the queue must never fill up.
 */
using Morvane.Base;

namespace Morvane.Rules.Tests;

public class ReadmeTests
{
    /// <summary>The example from src/Rules/README.md.</summary>
    [Fact]
    public void The_README_example_clears_an_easy_level()
    {
        var level = new LevelStructure { layers = new Board(Boards.CreateBlock(4, 4, 3)).ToSavedLayers([]) };
        level.layers[2].stones.RemoveRange(0, 2);
        var random = new RandomSource(7);
        var board = new Board(level);
        var triples = new LevelIcons(level: 1, includeNewIcons: true, differentIcons: 4, random).GetSymbolPairsToUse(board.TileCount, goldenTriples: 0);
        new Dealer(board, DifficultySetting.VeryEasy, random).Deal(triples);

        List<Tile> queue = [];
        while (board.RemainingTiles.Count > 0)
        {
            var next = Enumerable.Range(0, board.TileCount).Where(board.RemainingTiles.IsFree).MinBy(tile => board[tile].sequenceIndex);
            board.RemainingTiles.Remove(next);
            // Enqueue only counts, so the finished triple is removed here, before the check that
            // the queue still has room.
            if (TileQueue.Enqueue(queue, new Tile(board, next)) == 3)
                queue.RemoveAll(tile => tile.Type == board[next].type);
            Assert.True(queue.Count < TileQueue.Capacity);
        }
        Assert.Empty(queue);
    }
}
