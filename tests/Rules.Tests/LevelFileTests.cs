/*
 * Pins the JSON form of a level and checks how saved games are read back or refused. The first
 * test compares exact text, so renaming or moving a key breaks it. The others start from
 * PlayAndSave, which takes two tiles off a small board and returns the matching save. One of them
 * sends that save through JSON into Board.Restore, and the other damages it in one place at a time
 * and asks IsSavedStateOf.
 */
using Morvane.Base;

namespace Morvane.Rules.Tests;

public class LevelFileTests
{
    [Fact]
    public void Level_files_keep_their_JSON_keys_and_the_order_of_keys()
    {
        var level = new LevelStructure { levelIndex = 7, tilesAmount = 1, layers = [new LayerStructure { stones = [new(0.5f, -1)] }] };
        level.layers[0].tilesDataList.Add(new TileData(true, false, E_TileType.letuce, 3));
        var text = Json.Write(level);
        // Tile types are written as numbers, here 20 for letuce, so renumbering E_TileType would
        // change the meaning of stored files.
        Assert.StartsWith("""{"levelIndex":7,"tilesAmount":1,"layers":[{"index":0,"stones":[{"x":0.5,"y":-1}],"tilesDataList":[{"active":true,"inQueue":false,"type":20,"sequenceIndex":3}]}],"elapsedTime":0,""", text);
        Assert.EndsWith("""
            "boardPosition":{"x":0,"y":0,"z":0},"queueTilesOrder":[],"queueTilesOriginPositions":[],"totalSeconds":0,"remainingSeconds":0,"coolWordShown":false,"artTripleDue":false,"secondChanceDue":false,"boostersDue":[]}
            """, text);
        // An unknown key is skipped, and a missing tilesDataList is read as an empty list rather
        // than null.
        Assert.True(Json.TryRead<LevelStructure>("""{"layers":[{"index":0,"stones":[{"x":1,"y":2}]}],"unknown":1}""", out var read));
        Assert.Equal(new System.Numerics.Vector2(1, 2), read.layers[0].stones[0]);
        Assert.Empty(read.layers[0].tilesDataList);
    }

    /// <summary>
    /// The block has two layers of six tiles. Tile 7 is thus the second tile of layer 1, with type
    /// 1 + 7 % 2 = 2 and sequence index 1 + 7 / 3 = 3. It leaves the game, while tile 0 goes into
    /// the queue.
    /// </summary>
    private static (Board Board, int[] Queue, LevelStructure Saved) PlayAndSave()
    {
        var board = new Board(Boards.CreateBlock(3, 2, 2));
        for (var tile = 0; tile < board.TileCount; tile++)
            board[tile] = new((E_TileType)(1 + tile % 2), 1 + tile / 3);
        board.RemainingTiles.Remove(7);
        board.RemainingTiles.Remove(0);
        return (board, [0], new LevelStructure
        {
            levelIndex = 3, tilesAmount = board.RemainingTiles.Count, layers = board.ToSavedLayers([0]),
            queueTilesOrder = [new(0, 0, 1)], queueTilesOriginPositions = [new()],
        });
    }

    [Fact]
    public void A_resumed_level_has_the_same_board_as_when_it_was_saved()
    {
        var (board, _, saved) = PlayAndSave();
        // A queued tile is saved with active false and inQueue true, a tile still on the board the
        // other way round, and a tile that is gone with both false.
        Assert.Equal([new(false, true, E_TileType.flame, 1), new(true, false, E_TileType.thunder, 1)], saved.layers[0].tilesDataList[..2]);
        Assert.Equal(new(false, false, E_TileType.thunder, 3), saved.layers[1].tilesDataList[1]);

        var resumed = Board.Restore(Json.Read<LevelStructure>(Json.Write(saved)));
        Assert.Equal((board.TileCount - 1, board.RemainingTiles.Count), (resumed.TileCount, resumed.RemainingTiles.Count));
        foreach (var tile in Enumerable.Range(0, resumed.TileCount))
        {
            Assert.Equal((board.Layout[tile], board[tile]), (resumed.Layout[tile], resumed[tile]));
            Assert.Equal((board.RemainingTiles.Contains(tile), board.RemainingTiles.IsFree(tile)),
                (resumed.RemainingTiles.Contains(tile), resumed.RemainingTiles.IsFree(tile)));
        }
    }

    [Fact]
    public void Saves_of_another_level_or_with_inconsistent_lists_are_not_resumed()
    {
        // The undamaged save has to be accepted first, or the refusals below would prove nothing.
        Assert.True(PlayAndSave().Saved.IsSavedStateOf(3));
        Assert.False(PlayAndSave().Saved.IsSavedStateOf(4));
        Action<LevelStructure>[] damages =
        [
            saved => saved.tilesAmount = 0,
            saved => saved.layers[0].tilesDataList.RemoveAt(0),
            saved => saved.layers[1].stones.Add(new(9, 9)),
            saved => saved.layers[1].stones[0] = new(1e9f, 0),
            saved => saved.layers[1].index = int.MaxValue,
            saved => saved.queueTilesOrder.Clear(),
        ];
        Assert.All(damages, damage =>
        {
            // A fresh save for each damage keeps earlier damage from causing the refusal.
            var saved = PlayAndSave().Saved;
            damage(saved);
            Assert.False(saved.IsSavedStateOf(3));
        });
    }
}
