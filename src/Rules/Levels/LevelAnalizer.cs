using System.Globalization;
using System.Numerics;
using System.Text;

namespace Morvane.Rules;

/// <summary>Finds tiles that lie exactly above each other, with no other tile between them. Players can hardly see the lower tile.</summary>
public static class LevelAnalizer
{
    /// <returns>
    /// A report with one line for each position at which several layers have a tile. Null if there is no such position, or if any of these stacks seems
    /// to be intentional, i.e. if a tile on a layer between its two highest tiles overlaps both.
    /// </returns>
    public static string? GetTilesOnTheSamePosition(int level, LevelStructure structure)
    {
        var layersAt = new OrderedDictionary<Vector2, List<int>>();
        for (var layer = structure.layers.Count - 1; layer >= 0; layer--)
            foreach (var stone in structure.layers[layer].stones)
                if (layersAt.TryGetValue(stone, out var layers))
                    layers.Add(layer);
                else
                    layersAt.Add(stone, [layer]);
        var stacked = layersAt.Where(place => place.Value.Count > 1).ToList();
        if (stacked.Count == 0 || stacked.Exists(place => HasTileBetween(structure, place.Key, place.Value[0], place.Value[1])))
            return null;

        var report = new StringBuilder($"Level {level}. PosLayer List:\n\n");
        foreach (var (place, layers) in stacked)
        {
            report.Append(CultureInfo.InvariantCulture, $"({place.X:0.00}, {place.Y:0.00}): ");
            layers.ForEach(layer => report.Append(layer).Append(", "));
            report.Append('\n');
        }
        return report.Append('\n').ToString();
    }

    private static bool HasTileBetween(LevelStructure structure, Vector2 position, int upperLayer, int lowerLayer) =>
        structure.layers[(lowerLayer + 1)..upperLayer].Exists(layer => layer.stones.Exists(stone =>
            Math.Abs(stone.X - position.X) is 0 or 0.5f && Math.Abs(stone.Y - position.Y) is 0 or 0.5f));
}
