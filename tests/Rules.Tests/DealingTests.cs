/*
 * Checks what the dealer promises for any board, mostly over hundreds of seeded random layouts. A
 * test prepares a list of triples, lets the dealer spread them over the board and then reads type
 * and sequence index of each tile. Sequence index 1 marks the triple meant to be taken first. Art
 * triples and shuffles change a board that has been dealt, so Deal comes before them, and the
 * triples must still be complete afterwards.
 */
using Morvane.Base;

namespace Morvane.Rules.Tests;

public class DealingTests
{
    /// <summary>
    /// Builds the triples from the highest sequence index down and puts the golden ones last, so
    /// they get the lowest indexes. With 12 tiles, 4 icons and 2 golden triples, the types are 1,
    /// 2, golden, golden and the indexes 4, 3, 2, 1.
    /// </summary>
    private static List<TripleSetupConfiguration> CreateTriples(int tiles, int icons, int golden = 0) => [.. Enumerable.Range(0, tiles / 3).Select(k =>
        new TripleSetupConfiguration(k < tiles / 3 - golden ? (E_TileType)(1 + k % icons) : E_TileType.golden_stone, tiles / 3 - k))];

    /// <summary>
    /// Layout and dealer share one random source, which is returned so that a test can give it to a
    /// second dealer. A seed thus fixes the whole course of a test.
    /// </summary>
    private static (Board Board, Dealer Dealer, RandomSource Random) CreateScatteredBoard(int seed, E_GameDifficulty difficulty)
    {
        var random = new RandomSource(seed);
        var board = new Board(Boards.CreateScattered(random));
        return (board, new Dealer(board, DifficultySetting.Get(difficulty), random), random);
    }

    /// <summary>
    /// Groups by type and sequence index together: if one tile of a triple had another type, its
    /// index would appear in two groups and the first check would fail. An empty board passes.
    /// </summary>
    private static void AssertCompleteTriples(Board board)
    {
        var triples = Enumerable.Range(0, board.TileCount).GroupBy(tile => board[tile]).ToList();
        Assert.Equal(Enumerable.Range(1, board.TileCount / 3), triples.Select(triple => triple.Key.sequenceIndex).Order());
        Assert.All(triples, triple => Assert.Equal(3, triple.Count()));
    }

    [Fact]
    public void Every_tile_of_any_board_is_dealt_as_part_of_a_triple()
    {
        for (var seed = 0; seed < 3000; seed++)
        {
            var (board, dealer, _) = CreateScatteredBoard(seed, (E_GameDifficulty)(seed % 5));
            // The remainders mix all five difficulties with 0 to 3 golden triples, limited by the
            // size of the board, and with a free first triple for every seventh seed.
            dealer.Deal(CreateTriples(board.TileCount, 10, Math.Min(seed % 4, board.TileCount / 3)), seed % 7 == 0);
            AssertCompleteTriples(board);
        }
    }

    [Fact]
    public void A_very_easy_deal_can_be_cleared_one_triple_after_another()
    {
        for (var seed = 0; seed < 300; seed++)
        {
            var (board, dealer, _) = CreateScatteredBoard(seed, E_GameDifficulty.VeryEasy);
            dealer.Deal(CreateTriples(board.TileCount, 10));
            foreach (var triple in Enumerable.Range(0, board.TileCount).GroupBy(tile => board[tile].sequenceIndex).OrderBy(triple => triple.Key))
            {
                var left = triple.ToList();
                // Tiles of a triple may cover each other, so a free one is searched again after
                // each removal.
                while (left.Count > 0)
                {
                    var free = left.Find(board.RemainingTiles.IsFree);
                    Assert.True(left.Remove(free));
                    board.RemainingTiles.Remove(free);
                }
            }
        }
    }

    [Fact]
    public void The_first_triple_of_level_1_can_be_picked_at_once()
    {
        for (var seed = 0; seed < 300; seed++)
        {
            var board = new Board(Boards.CreateBlock(4, 3, 2));
            // Uses the hardest setting to show that the free triple doesn't depend on an easy
            // deal.
            new Dealer(board, DifficultySetting.VeryHard, new RandomSource(seed)).Deal(CreateTriples(board.TileCount, 4), startWithFreeTriple: true);
            Assert.All(Enumerable.Range(0, board.TileCount).Where(tile => board[tile].sequenceIndex == 1),
                tile => Assert.True(board.RemainingTiles.IsFree(tile)));
        }
    }

    [Fact]
    public void Golden_tiles_are_dealt_even_if_every_tile_has_a_question_mark()
    {
        // Layers 1 and 3 would have one row less than 1 and stay empty, so the board has 6 tiles.
        // Both triples are golden, which leaves the dealer no tile without a question mark.
        var board = new Board(Boards.CreateBlock(3, 1, 4));
        new Dealer(board, DifficultySetting.Easy, new RandomSource(1)) { TileHasQuestionMark = _ => true }.Deal(CreateTriples(board.TileCount, 4, 2));
        Assert.Equal(6, Enumerable.Range(0, board.TileCount).Count(tile => board[tile].type == E_TileType.golden_stone));
    }

    [Fact]
    public void At_most_two_triples_become_art_and_none_with_golden_tiles_or_question_marks()
    {
        var most = 0;
        for (var seed = 0; seed < 300; seed++)
        {
            var (board, dealer, random) = CreateScatteredBoard(seed, E_GameDifficulty.Easy);
            // Replaces the dealer by one that sees question marks on tiles 0 to 3.
            dealer = new Dealer(board, DifficultySetting.Easy, random) { TileHasQuestionMark = tile => tile < 4 };
            dealer.Deal(CreateTriples(board.TileCount, 10, 1));
            dealer.AddArtTriples();
            var art = Enumerable.Range(0, board.TileCount).Where(tile => board[tile].type == E_TileType.ai_art).ToList();
            // Index 1 is the golden triple, and the last triple must stay as it is, too.
            Assert.All(art, tile => Assert.True(tile >= 4 && board[tile].sequenceIndex > 1 && board[tile].sequenceIndex < board.TileCount / 3));
            most = Math.Max(most, art.Count);
            AssertCompleteTriples(board);
        }
        // Six tiles are two triples: the limit is reached for some seed and exceeded for none.
        Assert.Equal(6, most);
        var tiny = new Board(Boards.CreateBlock(3, 1, 1));
        // A board with a single triple has none to convert; the call just must not throw.
        new Dealer(tiny, DifficultySetting.Easy, new RandomSource(1)).AddArtTriples();
    }

    [Fact]
    public void A_shuffle_leaves_the_queue_unchanged_and_all_triples_complete()
    {
        for (var seed = 0; seed < 1000; seed++)
        {
            var (board, dealer, random) = CreateScatteredBoard(seed, (E_GameDifficulty)(seed % 5));
            dealer.Deal(CreateTriples(board.TileCount, 10));
            List<int> queue = [];
            for (var i = 0; i < Math.Min(6, board.TileCount / 2); i++)
            {
                // The queue holds board indexes, not types. Some tile is always free, because
                // nothing covers the highest layer.
                var tile = Enumerable.Range(0, board.TileCount).First(board.RemainingTiles.IsFree);
                board.RemainingTiles.Remove(tile);
                queue.Add(tile);
            }
            // ToList takes a snapshot; a lazy query would read the board only after the shuffle
            // and compare it with itself.
            var before = Enumerable.Range(0, board.TileCount).Select(tile => board[tile].type).Order().ToList();
            var inQueue = queue.Select(tile => board[tile].type).ToList();
            new Dealer(board, DifficultySetting.Get((E_GameDifficulty)(seed % 5)), random).Shuffle(queue, board.TileCount / 3);
            Assert.Equal(before, Enumerable.Range(0, board.TileCount).Select(tile => board[tile].type).Order());
            // Compares types in queue order. Sequence indexes of queued tiles may change, as long
            // as the triples stay complete.
            Assert.Equal(inQueue, queue.Select(tile => board[tile].type));
            AssertCompleteTriples(board);
        }
    }
}
