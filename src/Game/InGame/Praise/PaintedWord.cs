using System.Numerics;

namespace Morvane.Game;

/// <summary>Word of praise in large, painted letters. It is on a single line, and scaled down if it is too wide.</summary>
public sealed class PaintedWord(ComboStyle style, float maxWidth = 1130) : Behaviour
{
    /// <summary>Resolution of the painted word, relative to that of the window. It is above 1, because words are enlarged for a moment.</summary>
    private const float ResolutionFactor = 1.25f;

    private Image _image = null!;

    /// <summary>Text and resolution of the current image.</summary>
    private (string Text, float PixelsPerUnit) _lastPainted;

    public ComboStyle Style => style;

    /// <summary>Size of the word without its outlines.</summary>
    public Vector2 Size { get; private set; }

    protected override void OnCreated()
    {
        _image = Object.Add(new Image { HidesWithoutSprite = true });
        Rect.Centred();
    }

    protected override void OnDestroyed() => _image.Sprite?.Texture.Dispose();

    /// <summary>
    /// Sets the text, and paints it again if the text or the size of the window has changed. Painting is slow, so call this before showing the word.
    /// </summary>
    public void SetText(string text)
    {
        var pixelsPerUnit = ResolutionFactor * App.Camera.ScreenSize.Y / App.Camera.CanvasSize.Y;
        if (_lastPainted == (text, pixelsPerUnit))
            return;
        _lastPainted = (text, pixelsPerUnit);
        _image.Sprite?.Texture.Dispose();
        var letters = new TextStyle { FontSize = style.FontSize, Weight = FontWeight.Black, LetterSpacing = 0.02f };
        var scale = MathF.Min(1, maxWidth / App.Fonts.Measure(text, letters).X);
        var sprite = App.Fonts.RenderText(text, letters, pixelsPerUnit, style.CreateTextLayers());
        _image.Sprite = sprite;
        Size = scale * sprite.Size;
        Rect.Size = Size;
    }
}
