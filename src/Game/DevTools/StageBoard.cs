using System.Numerics;
using Morvane.Engine;

namespace Morvane.Game.DevTools;

/// <summary>150 tiles in five layers, always as large as the room between two points of the interface allows.</summary>
public sealed class StageBoard(StageArt art, UIRect room) : Behaviour
{
    /// <summary>Columns, rows, and how many steps each corner is cut by.</summary>
    private static readonly (int Columns, int Rows, int Cut)[] Layers = [(8, 9, 2), (7, 8, 2), (6, 7, 2), (5, 2, 0), (2, 3, 0)];

    protected override void OnCreated()
    {
        for (var layer = 0; layer < Layers.Length; layer++)
        {
            var (columns, rows, cut) = Layers[layer];
            for (var row = 0; row < rows; row++)
                for (var column = 0; column < columns; column++)
                    if (Math.Min(column, columns - 1 - column) + Math.Min(row, rows - 1 - row) >= cut)
                        AddTile(layer, new Vector2(column - (columns - 1) / 2f, (rows - 1) / 2f - row) * StageArt.TileStep);
        }
    }

    private void AddTile(int layer, Vector2 place)
    {
        var kind = App.Random.Range(0, art.Tiles.Length);
        var tile = Object.AddChild(art.Tiles[kind].Name);
        tile.LocalPosition = place;
        var shadow = tile.AddChild("Shadow");
        shadow.LocalPosition = new Vector2(0, -0.1f);
        shadow.Add(new SpriteView { Sprite = art.Shadow, Layer = "Stones", Order = 2 * layer });
        tile.Add(new SpriteView { Sprite = art.Tiles[kind], Layer = "Stones", Order = 2 * layer + 1, TakesTouch = true });
    }

    protected override void OnEnabled()
    {
        App.Camera.Changed += Fit;
        Fit();
    }

    protected override void OnDisabled() => App.Camera.Changed -= Fit;

    private void Fit()
    {
        var box = room.WorldBounds;
        var full = new Vector2(8, 9.15f) * StageArt.TileStep;
        var scale = Math.Min(box.Size.X / full.X, box.Size.Y / full.Y);
        Object.LocalScale = new Vector2(scale);
        Object.Position = box.Centre;
    }
}
