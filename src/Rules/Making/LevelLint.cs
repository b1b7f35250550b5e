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
        var layers = level.layers;
        var stones = layers.SelectMany(layer => layer.stones).ToList();
        if (layers.Count < limits.MinLayers || layers.Count > limits.MaxLayers)
            yield return $"{layers.Count} layers are not {limits.MinLayers} to {limits.MaxLayers}";
        if (stones.Count % 3 != 0 || stones.Count < limits.MinTiles || stones.Count > limits.MaxTiles)
            yield return $"{stones.Count} tiles are not {limits.MinTiles} to {limits.MaxTiles}, in threes";
        if (layers.Exists(layer => layer.stones.Count == 0))
            yield return "a layer is empty";
        if (stones.Count == 0)
            yield break;
        if (stones.Exists(stone => !float.IsInteger(stone.X * 2) || !float.IsInteger(stone.Y * 2)))
            yield return "a tile is off the grid of half tiles";

        var least = stones.Aggregate(Vector2.Min);
        var most = stones.Aggregate(Vector2.Max);
        var size = most - least + Vector2.One;
        if (size.X > limits.MaxColumns || size.Y > limits.MaxRows)
            yield return $"{size.X} x {size.Y} tiles don't fit into {limits.MaxColumns} x {limits.MaxRows}";
        if (least + most != Vector2.Zero)
            yield return "it is not in the middle";
        if (stones.Count > MaxTilesPerPosition * size.X * size.Y)
            yield return "it is too deep for its size";

        for (var i = 0; i < layers.Count; i++)
        {
            var layer = layers[i].stones;
            if (layers[i].index != i)
                yield return $"layer {i} calls itself {layers[i].index}";
            if (!layer.SequenceEqual(layer.OrderBy(stone => stone.Y).ThenBy(stone => stone.X)))
                yield return $"layer {i} is not in order";
            if (layer.Where((stone, at) => layer.Take(at).Any(other => AreNear(stone, other, 0.5f))).Any())
                yield return $"tiles overlap in layer {i}";
            if (i > 0 && layer.Exists(stone => !layers[i - 1].stones.Exists(under => AreNear(stone, under, 0.5f))))
                yield return $"a tile of layer {i} rests on nothing";
        }

        var free = new List<int>();
        new RemainingTiles(new BoardLayout(level)).AddFreeTilesTo(free);
        if (free.Count < GetMinFreeTileCount(stones.Count))
            yield return $"only {free.Count} tiles are free at the start";
        if (CountExactlyStackedTiles(level) is var covered && covered > GetAllowedExactlyStackedTileCount(stones.Count))
            yield return $"{covered} tiles lie exactly under another";
    }

    /// <summary>Counts the tiles that are hidden by one tile at the same position on a higher layer.</summary>
    public static int CountExactlyStackedTiles(LevelStructure level) => TileLayerExtensions.CountExactlyStackedTiles(
        [.. level.layers.Select(layer => TileLayer.Create(
            layer.stones.Select(stone => TilePosition.Create(layer.index, stone)).Select(place => (place.X, place.Y))))]);

    private static bool AreNear(Vector2 a, Vector2 b, float maxDistance) => Math.Abs(a.X - b.X) <= maxDistance && Math.Abs(a.Y - b.Y) <= maxDistance;

    /// <summary>Returns a string that identifies the layout of a level. A level and its mirror image have the same fingerprint.</summary>
    public static string GetFingerprint(LevelStructure level)
    {
        string Format(int side) => string.Join('/', level.layers.Select(layer => string.Join(' ',
            layer.stones.Select(stone => (X: side * stone.X, stone.Y)).OrderBy(stone => stone.Y).ThenBy(stone => stone.X)
                .Select(stone => $"{stone.X},{stone.Y}"))));
        var seen = Format(1);
        var mirrored = Format(-1);
        return string.CompareOrdinal(seen, mirrored) < 0 ? seen : mirrored;
    }
}
