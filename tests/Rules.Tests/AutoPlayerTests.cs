/*
 * Tests the automatic player on small hand-made boards and in whole games. The boards are built
 * from a short text and pin down which rule wins when several apply. The games run the real chain
 * of level generator, icon choice, dealer, player and queue, and count the wins, so a change in
 * any of these can move the result. Seeds are fixed, which makes a failure repeatable.
 */
using Morvane.Base;
using Morvane.Rules.Making;

namespace Morvane.Rules.Tests;

public class AutoPlayerTests
{
    /// <summary>
    /// Each letter is a tile, * a golden one. In A/B, tile B covers one corner of tile A; in A=B, it covers all of it. The expected value
    /// is the index of a tile, counting every letter from the left. The rightmost tile was dealt first.
    /// </summary>
    [Theory]
    [InlineData("AA", "B A *", 2, "takes golden tiles first")]
    [InlineData("BAAC", "C C A", 2, "completes a triple before a pair")]
    [InlineData("BA", "C A A", 1, "makes a pair if the third tile is free, too")]
    [InlineData("BA", "C A D", 2, "makes no pair if the third tile is missing")]
    [InlineData("AA", "C D A/B E", 3, "takes the tile that covers the third one of a triple")]
    [InlineData("A", "C D A/A E", 3, "takes the upper one of two tiles that complete a triple")]
    [InlineData("AA", "C D A=B E", 4, "ignores tiles that are completely covered")]
    [InlineData("ABCD", "E F F F", 1, "starts a triple of free tiles while the queue has room")]
    [InlineData("ABCDG", "E F F F", 3, "starts no triple if the queue is nearly full")]
    [InlineData("A", "B B B/B C", 0, "starts a triple of free tiles before it uncovers others")]
    [InlineData("A", "D B B B/C", 4, "takes the tile that covers the third one of three on the board")]
    [InlineData("", "B D C", 2, "takes the tile that was dealt first if no other rule applies")]
    public void The_auto_player_chooses_the_next_tile_by_priority(string queue, string row, int expected, string why)
    {
        List<(TilePosition Place, char Name)> tiles = [];
        foreach (var (i, place) in row.Split(' ').Index())
        {
            // Positions count half tiles and a tile is two wide, so columns 6 apart never touch.
            // In "C D A/B E", A gets index 2 at (12, 0) and B index 3 at (13, 1) one layer higher.
            tiles.Add((new TilePosition(0, 6 * i, 0), place[0]));
            if (place.Length > 1)
                tiles.Add((new TilePosition(1, 6 * i + (place[1] == '/' ? 1 : 0), place[1] == '/' ? 1 : 0), place[2]));
        }
        var board = new Board(new BoardLayout(tiles.Select(tile => tile.Place)));
        // The second value is the place in the dealing order: with five tiles, index 0 gets 5 and
        // index 4 gets 1.
        for (var i = 0; i < tiles.Count; i++)
            board[i] = new(TypeOf(tiles[i].Name), tiles.Count - i);
        Assert.True(expected == new AutoPlayer(board).ChooseTile([.. queue.Select(TypeOf)]), why);
    }

    private static E_TileType TypeOf(char name) => name == '*' ? E_TileType.golden_stone : (E_TileType)(name - 'A' + 1);

    [Fact]
    public void The_auto_player_wins_nearly_all_first_levels_and_some_later_ones()
    {
        // Levels 1 to 5 are played 20 times each, with a new seed every time.
        Assert.InRange(Enumerable.Range(1, 100).Count(game => Wins(game % 5 + 1, game)), 90, 100);
        // Even levels from 2 to 200. The upper limit makes the test fail as well if later levels
        // become too easy.
        Assert.InRange(Enumerable.Range(1, 100).Count(game => Wins(game * 2, game)), 20, 95);
    }

    private static bool Wins(int level, int seed)
    {
        // The icons and the dealer draw from this one source in turn, so swapping these steps
        // would change the games.
        var random = new RandomSource(seed);
        var board = new Board(LevelGenerator.GenerateLevel(level));
        var icons = new LevelIcons(level, true, 8, random).GetSymbolPairsToUse(board.TileCount, 0);
        new Dealer(board, DifficultySetting.Get(E_GameDifficulty.Easy), random).Deal(icons, level == 1);
        List<Tile> queue = [];
        var player = new AutoPlayer(board);
        // Ends with an empty board or a full queue. A triple leaves the queue at once, so only
        // unfinished ones use up its capacity.
        while (board.RemainingTiles.Count > 0 && queue.Count < TileQueue.Capacity)
        {
            var tile = new Tile(board, player.ChooseTile([.. queue.Select(waiting => waiting.Type)]));
            board.RemainingTiles.Remove(tile.Index);
            if (TileQueue.Enqueue(queue, tile) == 3)
                queue.RemoveAll(waiting => waiting.Type == tile.Type);
        }
        // A full queue is a loss, even if the board is empty.
        return queue.Count < TileQueue.Capacity;
    }
}
