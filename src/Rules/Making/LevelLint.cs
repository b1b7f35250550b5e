using System.Numerics;

namespace Morvane.Rules.Making;

/// <summary>Checks whether a level follows the rules for all level files of the game.</summary>
public static class LevelLint
{
    internal const int MaxTilesPerPosition = 3;

    /// <summary>Returns the minimum number of free tiles at the start of a level, which ensures that players have a choice.</summary>
    public static int GetMinFreeTileCount(int tileCount) => Math.Min(15, tileCount / 5);

    /// <summary>Returns how many tiles may be hidden by one tile at the same position on a higher layer.</summary>
    public static int GetAllowedExactlyStackedTileCount(int tileCount) => tileCount / 20;

    /// <returns>Descriptions of all faults. Empty if the level follows the rules.</returns>
    public static IEnumerable<string> FindFaults(LevelStructure level, LevelLimits limits)
    {
        var faultsInCounts = FindFaultsInCounts(level, limits);
        if (CountTiles(level) == 0)
            return faultsInCounts;
        return [.. faultsInCounts, .. FindFaultsInShape(level, limits), .. FindFaultsInLayers(level.layers), .. FindFaultsInVisibility(level)];
    }

    private static IEnumerable<string> FindFaultsInCounts(LevelStructure level, LevelLimits limits)
    {
        var layers = level.layers;
        var tileCount = CountTiles(level);
        if (layers.Count < limits.MinLayers || layers.Count > limits.MaxLayers)
            yield return $"{layers.Count} layers are not {limits.MinLayers} to {limits.MaxLayers}";
        if (tileCount % 3 != 0 || tileCount < limits.MinTiles || tileCount > limits.MaxTiles)
            yield return $"{tileCount} tiles are not {limits.MinTiles} to {limits.MaxTiles}, in threes";
        if (layers.Exists(layer => layer.stones.Count == 0))
            yield return "a layer is empty";
    }

    private static IEnumerable<string> FindFaultsInShape(LevelStructure level, LevelLimits limits)
    {
        var positions = level.layers.SelectMany(layer => layer.stones).ToList();
        if (positions.Exists(position => !float.IsInteger(position.X * 2) || !float.IsInteger(position.Y * 2)))
            yield return "a tile is off the grid of half tiles";

        var upperLeft = positions.Aggregate(Vector2.Min);
        var lowerRight = positions.Aggregate(Vector2.Max);
        var size = lowerRight - upperLeft + Vector2.One;
        if (size.X > limits.MaxColumns || size.Y > limits.MaxRows)
            yield return $"{size.X} x {size.Y} tiles don't fit into {limits.MaxColumns} x {limits.MaxRows}";
        if (upperLeft + lowerRight != Vector2.Zero)
            yield return "it is not in the middle";
        if (positions.Count > MaxTilesPerPosition * size.X * size.Y)
            yield return "it is too deep for its size";
    }

    private static IEnumerable<string> FindFaultsInLayers(List<LayerStructure> layers)
    {
        for (var i = 0; i < layers.Count; i++)
        {
            var positions = layers[i].stones;
            if (layers[i].index != i)
                yield return $"layer {i} calls itself {layers[i].index}";
            if (!positions.SequenceEqual(positions.OrderBy(position => position.Y).ThenBy(position => position.X)))
                yield return $"layer {i} is not in order";
            if (positions.Where((position, index) => positions.Take(index).Any(other => Overlap(position, other))).Any())
                yield return $"tiles overlap in layer {i}";
            if (i > 0 && positions.Exists(position => !layers[i - 1].stones.Exists(below => Overlap(position, below))))
                yield return $"a tile of layer {i} rests on nothing";
        }
    }

    private static bool Overlap(Vector2 a, Vector2 b) => Math.Abs(a.X - b.X) <= 0.5f && Math.Abs(a.Y - b.Y) <= 0.5f;

    private static IEnumerable<string> FindFaultsInVisibility(LevelStructure level)
    {
        var tileCount = CountTiles(level);
        List<int> free = [];
        new RemainingTiles(new BoardLayout(level)).AddFreeTilesTo(free);
        if (free.Count < GetMinFreeTileCount(tileCount))
            yield return $"only {free.Count} tiles are free at the start";
        var stackedTileCount = CountExactlyStackedTiles(level);
        if (stackedTileCount > GetAllowedExactlyStackedTileCount(tileCount))
            yield return $"{stackedTileCount} tiles lie exactly under another";
    }

    private static int CountTiles(LevelStructure level) => level.layers.Sum(layer => layer.stones.Count);

    /// <summary>Counts the tiles that are hidden by one tile at the same position on a higher layer.</summary>
    public static int CountExactlyStackedTiles(LevelStructure level)
    {
        return TileLayerExtensions.CountExactlyStackedTiles([.. level.layers.Select(ToTileLayer)]);

        static TileLayer ToTileLayer(LayerStructure layer) =>
            TileLayer.Create(layer.stones.Select(centre => TilePosition.Create(layer.index, centre)).Select(position => (position.X, position.Y)));
    }

    /// <summary>Returns a string that identifies the layout of a level. A level and its mirror image have the same fingerprint.</summary>
    public static string GetFingerprint(LevelStructure level)
    {
        var original = FormatPositions(level, directionOfX: 1);
        var mirrored = FormatPositions(level, directionOfX: -1);
        return string.CompareOrdinal(original, mirrored) < 0 ? original : mirrored;
    }

    private static string FormatPositions(LevelStructure level, int directionOfX)
    {
        return string.Join('/', level.layers.Select(FormatLayer));

        string FormatLayer(LayerStructure layer)
        {
            // Use the integers of TilePosition. As a floating-point number, a mirrored 0 would become "-0".
            var positions = layer.stones
                .Select(centre => TilePosition.Create(layer.index, centre))
                .Select(position => (X: directionOfX * position.X, position.Y))
                .OrderBy(position => position.Y).ThenBy(position => position.X);
            return string.Join(' ', positions.Select(position => $"{position.X},{position.Y}"));
        }
    }
}
