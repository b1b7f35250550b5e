using System.Numerics;

namespace Morvane.Game;

/// <summary>A paper edge around the picture beside it, for when that floats. At full size it lies outside of the window.</summary>
public sealed class PaperFrame : Behaviour
{
    private static readonly Vector2 _width = new(1.07f, 1.034f);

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
        (_paper.Size, _paper.BorderScale) = (size * _width, size.X / App.Options.Design.Width);
    }
}
