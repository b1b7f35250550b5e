using SkiaSharp;

namespace Morvane.Game;

/// <summary>
/// Background of a page: the blurred picture of the garden, tinted by a gradient. The tinted picture is created once and shared by all pages.
/// Tinting it in each frame would take longer than drawing the rest of a page.
/// </summary>
/// <param name="light">
/// Gradient that tints the garden. A translucent one is drawn over the picture, like mist. An opaque one is multiplied with it, like evening light.
/// </param>
public sealed class Backdrop(Gradient light) : SpriteVisual
{
    public static readonly Gradient Dusk = new(Color.Hex("#6E569F"), Color.Hex("#5F6BA0")),
        Mist = new(Color.Hex("#DDF0EC").WithAlpha(0.3f), Color.Hex("#F6EBD8").WithAlpha(0.4f));

    private static readonly Dictionary<Gradient, Sprite> _lit = [];

    public override Box Bounds => Rect.Bounds;

    protected override void OnCreated() => this.Show(Picture.garden_soft);

    protected override void Draw(Painter painter)
    {
        if (Sprite is null)
            return;
        if (!_lit.TryGetValue(light, out var lit))
            _lit[light] = lit = Light(Sprite, light);
        var size = lit.Size;
        var scale = MathF.Max(Bounds.Size.X / size.X, Bounds.Size.Y / size.Y);
        DrawSprite(painter, lit, Box.Around(Bounds.Centre, scale * size).Drawn);
    }

    /// <summary>
    /// Tints the garden at half its resolution. The difference isn't visible in a blurred picture, and it takes only a quarter of the time and
    /// memory.
    /// </summary>
    private static Sprite Light(Sprite garden, Gradient light)
    {
        var info = new SKImageInfo((int)garden.Source.Width / 2, (int)garden.Source.Height / 2);
        using var surface = SKSurface.Create(info);
        surface.Canvas.DrawImage(garden.Image, garden.Source, info.Rect, Painter.Smooth);
        using var shader = SKShader.CreateLinearGradient(new SKPoint(0, 0), new SKPoint(0, info.Height),
            [(SKColor)light.Top.Skia, (SKColor)light.Bottom.Skia], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsDither = true, BlendMode = light.Top.A == 1 ? SKBlendMode.Multiply : SKBlendMode.SrcOver };
        surface.Canvas.DrawPaint(paint);
        return Sprite.Of(nameof(Backdrop), surface.Snapshot());
    }
}
