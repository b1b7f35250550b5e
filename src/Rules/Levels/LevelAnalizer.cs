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
        var stacks = GetLayersByPosition(structure).Where(entry => entry.Value.Count > 1).ToList();
        var isAnyStackIntentional = stacks.Exists(stack => HasTileBetween(structure, stack.Key, upperLayer: stack.Value[0], lowerLayer: stack.Value[1]));
        if (stacks.Count == 0 || isAnyStackIntentional)
            return null;

        var report = new StringBuilder($"Level {level}. PosLayer List:\n\n");
        foreach (var (position, layers) in stacks)
        {
            report.Append(CultureInfo.InvariantCulture, $"({position.X:0.00}, {position.Y:0.00}): ");
            foreach (var layer in layers)
                report.Append(layer).Append(", ");
            report.Append('\n');
        }
        return report.Append('\n').ToString();
    }

    /// <summary>Returns the layers that have a tile at each position, from the top down.</summary>
    private static OrderedDictionary<Vector2, List<int>> GetLayersByPosition(LevelStructure structure)
    {
        OrderedDictionary<Vector2, List<int>> layersByPosition = [];
        for (var layer = structure.layers.Count - 1; layer >= 0; layer--)
            foreach (var position in structure.layers[layer].stones)
            {
                layersByPosition.TryAdd(position, []);
                layersByPosition[position].Add(layer);
            }
        return layersByPosition;
    }

    private static bool HasTileBetween(LevelStructure structure, Vector2 position, int upperLayer, int lowerLayer)
    {
        var layersBetween = structure.layers[(lowerLayer + 1)..upperLayer];
        return layersBetween.Exists(layer => layer.stones.Exists(OverlapsPosition));

        bool OverlapsPosition(Vector2 other) => Math.Abs(other.X - position.X) is 0 or 0.5f && Math.Abs(other.Y - position.Y) is 0 or 0.5f;
    }
}
