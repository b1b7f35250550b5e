using Morvane.Base;

namespace Morvane.Rules.Tests;

public class LevelFileTests
{
    [Fact]
    public void A_saved_level_keeps_its_keys_and_their_order()
    {
        var level = new LevelStructure { levelIndex = 7, tilesAmount = 1, layers = [new LayerStructure { stones = [new(0.5f, -1)] }] };
        level.layers[0].tilesDataList.Add(new TileData(true, false, E_TileType.letuce, 3));
        var text = Json.Write(level);
        Assert.StartsWith("""{"levelIndex":7,"tilesAmount":1,"layers":[{"index":0,"stones":[{"x":0.5,"y":-1}],"tilesDataList":[{"active":true,"inQueue":false,"type":20,"sequenceIndex":3}]}],"elapsedTime":0,""", text);
        Assert.EndsWith("""
            "boardPosition":{"x":0,"y":0,"z":0},"queueTilesOrder":[],"queueTilesOriginPositions":[],"totalSeconds":0,"remainingSeconds":0,"coolWordShown":false}
            """, text);
        Assert.True(Json.TryRead<LevelStructure>("""{"layers":[{"index":0,"stones":[{"x":1,"y":2}]}],"unknown":1}""", out var read));
        Assert.Equal(new System.Numerics.Vector2(1, 2), read.layers[0].stones[0]);
        Assert.Empty(read.layers[0].tilesDataList);
    }
}
