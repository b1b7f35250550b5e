using System.Numerics;

namespace Morvane.Rules;

/// <summary>A level as it is delivered, and a level in progress as it is saved. Field names and order are those of the files.</summary>
public sealed class LevelStructure
{
    public int levelIndex;
    public int tilesAmount;
    public List<LayerStructure> layers = [];
    public int elapsedTime;
    public int currentScore;
    public bool progressStarted;
    public float barProgress;
    public int goldenTileCounter;
    public int timeLimitFor3Stars;
    public int currentStarsWon;
    public int currentLevelTotalTiles;
    public bool outOfThunderOnThislevel;
    public bool levelAlreadyParticipatingForTournament;
    public bool reviveUsed;
    public float boardSizeMulti;
    public Vector3 boardPosition;

    /// <summary>For each tile in the queue bar, in order: its place on the grid, and its drawing order as z.</summary>
    public List<Vector3> queueTilesOrder = [];

    /// <summary>Where each of them began its flight.</summary>
    public List<Vector3> queueTilesOriginPositions = [];
    public int totalSeconds;
    public int remainingSeconds;
    public bool coolWordShown;

    /// <summary>An art triple is still to fetch another one.</summary>
    public bool artTripleDue;

    /// <summary>The queue is full, and the player has paid to go on: what that brings is still to come.</summary>
    public bool secondChanceDue;

    /// <summary>Ads were watched for them, and they are still to work.</summary>
    public List<E_BoosterName> boostersDue = [];

    /// <summary>Whether this, read from a file, can go on as the given level. What was cut short or changed by hand can't.</summary>
    public bool IsSavedStateOf(int level) => levelIndex == level && tilesAmount > 0
        && layers.Index().All(layer => layer.Item.index == layer.Index)
        && layers.TrueForAll(layer => layer.stones.Count == layer.tilesDataList.Count && layer.stones.TrueForAll(Place.IsSane))
        && queueTilesOrder.Count == queueTilesOriginPositions.Count
        && layers.Sum(layer => layer.tilesDataList.Count(tile => tile.inQueue)) <= queueTilesOrder.Count;
}

/// <summary>One storey of a board, 0 at the bottom.</summary>
public sealed class LayerStructure
{
    public int index;

    /// <summary>Places in tiles: x to the right, y downwards, in steps of a half.</summary>
    public List<Vector2> stones = [];

    /// <summary>Only in a saved level: one for each stone, in the same order.</summary>
    public List<TileData> tilesDataList = [];
}

/// <summary>What a saved level knows of one tile. A cleared tile is neither active nor in the queue.</summary>
public record struct TileData(bool active, bool inQueue, E_TileType type, int sequenceIndex);
