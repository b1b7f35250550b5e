using System.Numerics;
using Morvane.Engine;

namespace Morvane.Game.DevTools;

/// <summary>The garden at first light, always as wide as the window and standing on its foot.</summary>
public sealed class StageGarden : Behaviour
{
    /// <summary>The sheet that its layers are drawn on.</summary>
    private static readonly Vector2 Sheet = new(1242, 2688);
    private UIRect _ground = null!;

    protected override void OnCreated()
    {
        Rect.AddPicture(Picture.sky).Fill();
        _ground = Rect.AddRect("Ground");
        _ground.AnchorMin = _ground.AnchorMax = _ground.Pivot = new Vector2(0.5f, 0);
        _ground.Size = Sheet;
        Add(Picture.cloud_3, 40, 520);
        Add(Picture.cloud_1, 930, 640);
        foreach (var layer in (Picture[])[Picture.mountains, Picture.trees, Picture.grass_1, Picture.grass_2, Picture.grass_3, Picture.grass_4])
            Add(layer, 0, Sheet.Y - layer.Height);
        Add(Picture.plant_left, -40, 1948);
        Add(Picture.plant_right, 862, 1948);
    }

    private void Add(Picture picture, float x, float y) => _ground.AddPicture(picture).At(x, y);

    protected override void OnEnabled()
    {
        App.Camera.Changed += Fit;
        Fit();
    }

    protected override void OnDisabled() => App.Camera.Changed -= Fit;

    private void Fit()
    {
        var scale = Rect.Size.X / Sheet.X;
        _ground.LocalScale = new Vector2(scale);
        // A low window looks into the middle of the garden, not at its grass.
        _ground.AnchoredPosition = new Vector2(0, MathF.Min(0, (Rect.Size.Y - scale * Sheet.Y) / 2));
    }
}
