using SkiaSharp;

namespace Morvane.Game;

/// <summary>
/// Background of a page: the blurred picture of the garden, tinted by a gradient. The tinted picture is cached and shared by all pages, because
/// tinting it in each frame would take longer than drawing the rest of a page.
/// </summary>
/// <param name="tint">
/// Gradient that tints the garden. A translucent gradient covers the picture like mist. An opaque gradient is multiplied with the picture, like evening light.
/// </param>
public sealed class Backdrop(Gradient tint) : SpriteVisual
{
    public static readonly Gradient Dusk = new(Color.FromHex("#6E569F"), Color.FromHex("#5F6BA0"));
    public static readonly Gradient Mist = new(Color.FromHex("#DDF0EC").WithAlpha(0.3f), Color.FromHex("#F6EBD8").WithAlpha(0.4f));

    private static readonly Dictionary<Gradient, Sprite> _tintedSprites = [];

    public override Box Bounds => Rect.Bounds;

    protected override void OnCreated() => this.Show(Picture.garden_soft);

    protected override void Draw(Painter painter)
    {
        if (Sprite is null)
            return;
        if (!_tintedSprites.TryGetValue(tint, out var tinted))
        {
            tinted = CreateTintedSprite(Sprite, tint);
            _tintedSprites[tint] = tinted;
        }
        var size = tinted.Size;
        var scale = MathF.Max(Bounds.Size.X / size.X, Bounds.Size.Y / size.Y);
        DrawSprite(painter, tinted, Box.FromCentre(Bounds.Centre, scale * size).SkiaRect);
    }

    /// <summary>
    /// Tints the garden at half its resolution. This takes only a quarter of the time and memory, and makes no visible difference in a blurred
    /// picture.
    /// </summary>
    private static Sprite CreateTintedSprite(Sprite garden, Gradient tint)
    {
        var info = new SKImageInfo((int)garden.Source.Width / 2, (int)garden.Source.Height / 2);
        using var surface = SKSurface.Create(info);
        surface.Canvas.DrawImage(garden.Image, garden.Source, info.Rect, Painter.SmoothSampling);
        using var shader = SKShader.CreateLinearGradient(new SKPoint(0, 0), new SKPoint(0, info.Height),
            [(SKColor)tint.Top.SkiaColor, (SKColor)tint.Bottom.SkiaColor], SKShaderTileMode.Clamp);
        var isOpaque = tint.Top.A == 1;
        using var paint = new SKPaint { Shader = shader, IsDither = true, BlendMode = isOpaque ? SKBlendMode.Multiply : SKBlendMode.SrcOver };
        surface.Canvas.DrawPaint(paint);
        return Sprite.Create(nameof(Backdrop), surface.Snapshot());
    }
}
