using SkiaSharp;

namespace Morvane.Game;

/// <summary>
/// The blurred garden in the light of an hour, as the ground of a page. It covers its rectangle, whatever its shape. Light and
/// garden are laid together once: to do it in each frame takes longer than all that stands on the page.
/// </summary>
public sealed class Backdrop(Gradient light) : SpriteVisual
{
    public static readonly Gradient Dusk = new(Color.Hex("#4B3563").WithAlpha(0.78f), Color.Hex("#3A2552").WithAlpha(0.86f)),
        Mist = new(Color.Hex("#DDF0EC").WithAlpha(0.3f), Color.Hex("#F6EBD8").WithAlpha(0.4f));

    private Sprite? _lit;

    public override Box Bounds => Rect.Bounds;

    protected override void OnCreated() => this.Show(Picture.garden_soft);

    protected override void OnDestroyed() => _lit?.Texture.Dispose();

    protected override void Draw(Painter painter)
    {
        if (_lit is null && Sprite is { } garden)
            _lit = Light(garden);
        if (_lit is not { Size: var size })
            return;
        var scale = MathF.Max(Bounds.Size.X / size.X, Bounds.Size.Y / size.Y);
        DrawSprite(painter, _lit, Box.Around(Bounds.Centre, scale * size).Drawn);
    }

    private Sprite Light(Sprite garden)
    {
        var info = new SKImageInfo((int)garden.Source.Width, (int)garden.Source.Height);
        using var surface = SKSurface.Create(info);
        surface.Canvas.DrawImage(garden.Image, garden.Source, info.Rect, SKSamplingOptions.Default);
        using var shader = SKShader.CreateLinearGradient(new SKPoint(0, 0), new SKPoint(0, info.Height),
            [(SKColor)light.Top.Skia, (SKColor)light.Bottom.Skia], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsDither = true };
        surface.Canvas.DrawPaint(paint);
        return Sprite.Of(nameof(Backdrop), surface.Snapshot());
    }
}
