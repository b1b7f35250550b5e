/*
 * Checks the order of picked tiles in the queue and which tiles the boosters take or show. Letter
 * stands in for real tiles, so that queues and boards can be written as short strings and results
 * compared as text. TileQueue works on a plain list, whereas MatchableTilesControl asks a function
 * for the tiles on the board.
 */
namespace Morvane.Rules.Tests;

public class QueueTests
{
    /// <summary>A tile whose type is written as a letter.</summary>
    private sealed record Letter(char Name, int SequenceIndex = 0, bool IsUncovered = true) : ITile
    {
        /// <summary>
        /// 'A' becomes type 1, and '@', the character before it, becomes type 0.
        /// </summary>
        public E_TileType Type => (E_TileType)(Name - 'A' + 1);
    }

    private static List<Letter> Letters(string names) => [.. names.Select(name => new Letter(name))];

    /// <summary>
    /// Enqueue changes the list and returns how many tiles of the type it now holds. A completed
    /// triple stays in the queue, so the caller has to remove it.
    /// </summary>
    [Theory]
    [InlineData("", 'A', "A", 1)]
    [InlineData("AB", 'A', "AAB", 2)]
    [InlineData("AAB", 'A', "AAAB", 3)]
    [InlineData("ABC", 'D', "ABCD", 1)]
    [InlineData("ABBC", 'B', "ABBBC", 3)]
    public void A_picked_tile_is_queued_behind_the_last_tile_of_its_type(string before, char tile, string after, int ofType)
    {
        var queue = Letters(before);
        Assert.Equal(ofType, TileQueue.Enqueue(queue, new Letter(tile)));
        Assert.Equal(after, string.Concat(queue.Select(letter => letter.Name)));
    }

    /// <summary>
    /// In BAACC, the pair of A precedes the pair of C and wins over the single B in front.
    /// </summary>
    [Theory]
    [InlineData("", 3, E_TileType.empty_stone)]
    [InlineData("AB", 2, (E_TileType)1)]
    [InlineData("AAB", 1, (E_TileType)1)]
    [InlineData("BAACC", 1, (E_TileType)1)]
    public void The_magic_wand_completes_a_pair_or_else_the_first_type_in_the_queue(string queue, int amount, E_TileType type) =>
        Assert.Equal((amount, type), TileQueue.GetMagicWandTarget(Letters(queue)));

    /// <summary>Tiles are written as type and sequence index, covered ones with a lowercase letter.</summary>
    private static MatchableTilesControl<Letter> Board(string tiles) => new(() => tiles.Split(' ', StringSplitOptions.RemoveEmptyEntries)
        .Select(tile => new Letter(char.ToUpperInvariant(tile[0]), int.Parse(tile[1..]), char.IsUpper(tile[0]))));

    private static string Text(IEnumerable<Letter> tiles) =>
        string.Join(' ', tiles.Select(tile => $"{(tile.IsUncovered ? tile.Name : char.ToLowerInvariant(tile.Name))}{tile.SequenceIndex}"));

    /// <summary>
    /// Tiles are taken by ascending sequence index, covered or not. If three are wanted but the
    /// type has fewer, a type with three tiles is used instead. A smaller request has no such
    /// substitute and may return fewer tiles.
    /// </summary>
    [Theory]
    [InlineData("", 3, 'A', "")]
    [InlineData("A9 B2 a1", 1, 'A', "a1")]
    [InlineData("A9 B2 a1", 2, 'A', "a1 A9")]
    [InlineData("B2 a1", 2, 'A', "a1")]
    [InlineData("B2 a1", 1, 'C', "")]
    [InlineData("A1 A1 b2 B2 b4 A8", 3, 'C', "A1 A1 A8")]
    [InlineData("A1 b2 B2 b4", 3, 'A', "b2 B2 b4")]
    [InlineData("A1 A1", 3, 'A', "")]
    public void The_magic_wand_takes_the_topmost_tiles_of_a_type_including_covered_ones(string board, int amount, char type, string taken) =>
        Assert.Equal(taken, Text(Board(board).GetMagicWandTiles(amount, new Letter(type).Type)));

    /// <summary>
    /// The type with more tiles wins: C3 and C4 are taken although b2 has a lower index.
    /// </summary>
    [Theory]
    [InlineData("A1 A1 A1 b2 B2 b4", "b2 B2 b4")]
    [InlineData("A1 A1 A1 b2 C3 C4", "C3 C4")]
    [InlineData("A1 A1 A1", "")]
    public void An_art_triple_also_removes_tiles_of_another_type(string board, string taken) =>
        Assert.Equal(taken, Text(Board(board).GetUpToATripleExcept(new Letter('A').Type)));

    /// <summary>
    /// Only A1 and A5 are uncovered, so a hint for three tiles turns to B and shows its three
    /// lowest indexes.
    /// </summary>
    [Theory]
    [InlineData(3, 'A', "B2 B3 B4")]
    [InlineData(2, 'A', "A1 A5")]
    [InlineData(1, 'A', "A1")]
    [InlineData(1, 'C', "")]
    [InlineData(1, '@', "")]
    public void Hints_show_only_tiles_that_can_be_picked(int amount, char type, string shown)
    {
        var board = Board("B2 A1 a1 B3 c1 A5 B4 B6");
        Assert.Equal(shown, Text(board.GetAutoHintTiles(board.GetCurrentSelectableTilesDict(), amount, new Letter(type).Type)));
        Assert.True(board.ThereIsAnyCoveredTile());
        Assert.False(board.IsThereAnyTileOfType(new Letter('D').Type));
    }
}
