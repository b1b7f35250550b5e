using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Paper border around the sprite of the same object, for transitions. When the sprite fills the window, the border is outside and thus invisible.
/// </summary>
public sealed class PaperFrame : Behaviour
{
    /// <summary>
    /// Total width of the left and right border, and total height of the upper and lower border, as fractions of the background's height.
    /// </summary>
    private static readonly Vector2 _relativeBorderSize = new(0.0323f, 0.034f);

    private SpriteView _background = null!, _paper = null!;

    protected override void OnCreated()
    {
        _background = Object.GetBehaviour<SpriteView>()!;
        _paper = Object.AddChild("Paper")
            .Add(new SpriteView { SortingLayer = _background.SortingLayer, SortingOrder = _background.SortingOrder - 1 }).Show(Picture.panel);
        SetVisible(false);
    }

    /// <summary>Fades out the border. The next call of <see cref="SetVisible"/> makes the border opaque again.</summary>
    public Tween FadeOut(float seconds) => _paper.FadeTo(0, seconds);

    public void SetVisible(bool isVisible)
    {
        _paper.Color = Color.White;
        _paper.Object.Active = isVisible;
        var size = _background.Bounds.Size;
        _paper.Size = size + size.Y * _relativeBorderSize;
        _paper.BorderScale = size.Y / App.Options.DesignSize.Height;
    }
}
