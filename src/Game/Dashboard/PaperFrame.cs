using System.Numerics;

namespace Morvane.Game;

/// <summary>Paper border around the sprite of the same object, for transitions. At full size it lies outside of the window.</summary>
public sealed class PaperFrame : Behaviour
{
    /// <summary>
    /// Total width of the left and right border, and total height of the upper and lower border, as fractions of the background's height.
    /// </summary>
    private static readonly Vector2 _edges = new(0.0323f, 0.034f);

    private SpriteView _picture = null!, _paper = null!;

    protected override void OnCreated()
    {
        _picture = Object.Get<SpriteView>()!;
        _paper = Object.AddChild("Paper").Add(new SpriteView { Layer = _picture.Layer, Order = _picture.Order - 1 }).Show(Picture.panel);
        Show(false);
    }

    public void Show(bool shown)
    {
        _paper.Object.Active = shown;
        var size = _picture.Bounds.Size;
        (_paper.Size, _paper.BorderScale) = (size + size.Y * _edges, size.Y / App.Options.Design.Height);
    }
}
