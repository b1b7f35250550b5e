using System.Numerics;

namespace Morvane.Rules;

/// <summary>
/// Content of a level file, or of a file with the saved state of a level. The names and the order of the fields are part of the file format.
/// </summary>
public sealed class LevelStructure
{
    public int levelIndex;

    /// <summary>Number of tiles that are still on the board, without those in the queue bar.</summary>
    public int tilesAmount;
    public List<LayerStructure> layers = [];

    /// <summary>Seconds that the player has played in this level.</summary>
    public int elapsedTime;
    public int currentScore;

    /// <summary>True as soon as the player has completed a triple. This also starts the clock.</summary>
    public bool progressStarted;

    /// <summary>Width of the filled part of the stars bar, in design units. Screens are designed for a width of 1242 units.</summary>
    public float barProgress;
    public int goldenTileCounter;

    /// <summary>Time limit for three stars, in seconds. 0 for new players, who always win three stars.</summary>
    public int timeLimitFor3Stars;
    public int currentStarsWon;

    /// <summary>Number of tiles at the start of the level.</summary>
    public int currentLevelTotalTiles;
    public bool outOfThunderOnThislevel;
    public bool levelAlreadyParticipatingForTournament;
    public bool reviveUsed;
    public float boardSizeMulti;
    public Vector3 boardPosition;

    /// <summary>
    /// For each tile in the queue bar, in order: x and y are its position on the board, as in <see cref="LayerStructure.stones"/>, and z is its sort
    /// order for drawing.
    /// </summary>
    public List<Vector3> queueTilesOrder = [];

    /// <summary>For each tile in the queue bar, in the same order: its original position on the board, in world coordinates.</summary>
    public List<Vector3> queueTilesOriginPositions = [];

    /// <summary>Time limit in seconds if the player has bought one for this level; otherwise 0.</summary>
    public int totalSeconds;

    /// <summary>Seconds left until the time limit.</summary>
    public int remainingSeconds;

    /// <summary>True if the player was already praised for two quick triples. This happens only once per level.</summary>
    public bool coolWordShown;

    /// <summary>
    /// True if the player has completed a triple of art tiles, but hasn't received the bonus for it yet. As the bonus, the game clears another triple.
    /// </summary>
    public bool artTripleDue;

    /// <summary>True if the player has paid for a second chance after filling the queue bar, but hasn't received it yet.</summary>
    public bool secondChanceDue;

    /// <summary>Boosters for which the player has watched an ad, but which haven't taken effect yet.</summary>
    public List<E_BoosterName> boostersDue = [];

    /// <summary>
    /// Whether this is a valid saved state of the given level. False for files that were truncated, or edited incorrectly by hand.
    /// </summary>
    public bool IsSavedStateOf(int level)
    {
        if (levelIndex != level || tilesAmount <= 0)
            return false;
        for (var i = 0; i < layers.Count; i++)
            if (layers[i].index != i || !layers[i].IsSavedState)
                return false;
        var queuedTileCount = layers.Sum(layer => layer.tilesDataList.Count(tile => tile.inQueue));
        return queuedTileCount <= queueTilesOrder.Count && queueTilesOrder.Count == queueTilesOriginPositions.Count;
    }
}

/// <summary>One layer of a board. Index 0 is the bottom.</summary>
public sealed class LayerStructure
{
    public int index;

    /// <summary>Centres of the tiles. One unit is the size of a tile, and all coordinates are multiples of 0.5. x points right, y points down.</summary>
    public List<Vector2> stones = [];

    /// <summary>State of each tile in <see cref="stones"/>, in the same order. Only used in saved levels.</summary>
    public List<TileData> tilesDataList = [];

    /// <summary>Whether the layer has a plausible position and a state for each tile.</summary>
    internal bool IsSavedState => stones.Count == tilesDataList.Count && stones.TrueForAll(TilePosition.IsPlausibleTileCentre);
}

/// <summary>State of a tile in a saved level. A tile that was cleared is neither active nor in the queue bar.</summary>
public record struct TileData(bool active, bool inQueue, E_TileType type, int sequenceIndex);
