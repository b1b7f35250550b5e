using System.Numerics;
using Morvane.Base;

namespace Morvane.Rules;

/// <summary>Stores which levels hide some icons under question marks, and where. A level keeps its question marks until it is won.</summary>
public sealed class QuestionMarkTilesLevelsRegistry
{
    public int lastLevelWithQuestionMarks;
    public List<QuestionMarkTilesLevelRegistry> questionMarkTilesLevelRegistry = [];

    public QuestionMarkTilesLevelRegistry? Find(int level) => questionMarkTilesLevelRegistry.Find(entry => entry.level == level);

    /// <summary>Whether a level may get question marks. They first appear in level 40, and at most in every third level.</summary>
    public bool CanHaveQuestionMarks(int level, bool ignoreLevelSpacing = false) =>
        level >= 40 && (ignoreLevelSpacing || level >= lastLevelWithQuestionMarks + 3);

    /// <summary>Hides up to <paramref name="maxCount"/> random tiles of a level under question marks.</summary>
    public QuestionMarkTilesLevelRegistry AddQuestionMarks(int level, LevelStructure structure, int maxCount, RandomSource random)
    {
        List<QuestionMarkTile> tiles = [.. structure.layers.SelectMany(layer => layer.stones.Select(centre => new QuestionMarkTile(layer.index, centre)))];
        var selectedTiles = random.PickDistinct(maxCount, 0, tiles.Count).Select(index => tiles[index]);
        var entry = new QuestionMarkTilesLevelRegistry { level = level, selectedTiles = [.. selectedTiles] };
        questionMarkTilesLevelRegistry.Add(entry);
        lastLevelWithQuestionMarks = level;
        return entry;
    }
}

/// <summary>The tiles of one level that hide their icons under question marks.</summary>
public sealed class QuestionMarkTilesLevelRegistry
{
    public int level;
    public List<QuestionMarkTile> selectedTiles = [];

    public bool Contains(int layer, Vector2 position) => selectedTiles.Exists(tile => tile.IsAt(layer, position));

    /// <returns>False if there was no question mark at this position.</returns>
    public bool Remove(int layer, Vector2 position)
    {
        var index = selectedTiles.FindIndex(tile => tile.IsAt(layer, position));
        if (index >= 0)
            selectedTiles.RemoveAt(index);
        return index >= 0;
    }

    /// <summary>Called when the board is shuffled. Moves the question marks to random tiles.</summary>
    public void NewRaffleOnShuffle(IReadOnlyList<QuestionMarkTile> tilesOnBoard, RandomSource random)
    {
        var markCount = 0;
        foreach (var tile in tilesOnBoard)
            if (Remove(tile.layer, tile.position))
                markCount++;
        selectedTiles.AddRange(random.PickDistinct(markCount, 0, tilesOnBoard.Count).Select(index => tilesOnBoard[index]));
    }
}

/// <summary>Layer and position of a tile, as in level files.</summary>
public record struct QuestionMarkTile(int layer, Vector2 position)
{
    /// <summary>Tolerance for rounding errors.</summary>
    private const float MaxSquaredDistance = 9.9999994e-11f;

    internal readonly bool IsAt(int otherLayer, Vector2 otherPosition) =>
        layer == otherLayer && Vector2.DistanceSquared(position, otherPosition) < MaxSquaredDistance;
}
