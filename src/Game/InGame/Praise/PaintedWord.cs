using System.Numerics;

namespace Morvane.Game;

/// <summary>A word in the large painted letters of praise, on one line and not wider than given.</summary>
public sealed class PaintedWord(ComboStyle style, float widest = 1130) : Behaviour
{
    /// <summary>Finer than the window: it is shown larger for a moment.</summary>
    private const float Detail = 1.25f;

    private Image _image = null!;
    private (string Text, float Pixels) _painted;

    public ComboStyle Style => style;

    /// <summary>The word's own size, without its rim.</summary>
    public Vector2 Size { get; private set; }

    protected override void OnCreated()
    {
        _image = Object.Add(new Image { SpriteOnly = true });
        Rect.Centred();
    }

    protected override void OnDestroyed() => _image.Sprite?.Texture.Dispose();

    /// <summary>Paints it now if it is new. That takes a moment: better before it is shown.</summary>
    public void Write(string text)
    {
        var pixels = Detail * App.Camera.Screen.Y / App.Camera.CanvasSize.Y;
        if (_painted == (text, pixels))
            return;
        _painted = (text, pixels);
        _image.Sprite?.Texture.Dispose();
        var letters = new TextStyle { Size = style.Size, Weight = Weight.Black, LetterSpacing = 0.02f };
        var scale = MathF.Min(1, widest / App.Fonts.Measure(text, letters).X);
        var sprite = App.Fonts.Paint(text, letters, pixels, style.Coats);
        _image.Sprite = sprite;
        Size = scale * sprite.Size;
        Rect.Size = Size;
    }
}
