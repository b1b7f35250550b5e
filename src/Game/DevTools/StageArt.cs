using Morvane.Engine;
using SkiaSharp;

namespace Morvane.Game.DevTools;

/// <summary>The stage's tiles, cut from plain shapes, a hundred pixels to a unit of the world at double density.</summary>
public sealed class StageArt : IDisposable
{
    public const float TileStep = 1.55f;
    private const float Density = 2;
    private const string Body = "M30 1 L125 1 C143 1 154 12 154 30 L154 141 C154 159 143 170 125 170 L30 170 C12 170 1 159 1 141 L1 30 C1 12 12 1 30 1 Z";
    private const string Face = "M30 2 L125 2 C142 2 153 13 153 30 L153 116 C153 133 142 144 125 144 L30 144 C13 144 2 133 2 116 L2 30 C2 13 13 2 30 2 Z";

    /// <summary>A silhouette of 128 by 128, its edge, and its face from top to bottom.</summary>
    private sealed record Symbol(string Name, string Shape, string Edge, string Light, string Deep);

    private static readonly Symbol[] Symbols =
    [
        new("Leaf", "M108 12 C112 12 114 14 114 18 C114 72 80 107 38 103 C31 107 25 113 20 120 C17 124 11 121 13 117 C16 111 22 104 30 98 C24 91 20 82 21 70 C24 30 66 10 108 12 Z",
            "#14683A", "#7BDB84", "#2B9A5A"),
        new("Drop", "M60.5 12 C62 8 66 8 67.5 12 C75 34 102 54 102 81 C102 102 85 118 64 118 C43 118 26 102 26 81 C26 54 53 34 60.5 12 Z",
            "#1C58A6", "#86D6FF", "#2A7AD0"),
        new("Star", "M56 21 C61 14 67 14 72 21 L83 39 L108 48 C116 50 118 55 113 62 L98 80 L99 105 C99 114 94 117 87 114 L64 105 L41 114 C33 117 29 114 29 105 L30 80 L15 62 C10 55 12 50 20 48 L45 39 Z",
            "#BC660B", "#FFF3A6", "#F8AB29"),
        new("Moon", "M74 12 C79 10 82 14 79 18 C62 36 58 60 71 77 C82 91 97 95 110 91 C115 90 118 94 115 98 C103 112 87 119 69 118 C40 116 17 93 17 64 C17 38 41 15 74 12 Z",
            "#434BA6", "#CBD4FF", "#7782E2"),
        new("Flame", "M71 12 C68 32 90 42 98 66 C107 94 90 118 63 118 C37 118 22 98 26 75 C28 60 36 53 37 41 C37 35 42 34 45 37 C50 42 51 48 54 52 C56 55 58 54 59 51 C63 40 62 28 62 16 C62 9 71 5 71 12 Z",
            "#BF321F", "#FFAB44", "#EE4A2E"),
        new("Heart", "M64 112 C58 112 12 80 12 46 C12 28 25 17 40 17 C51 17 59 23 64 32 C69 23 77 17 88 17 C103 17 116 28 116 46 C116 80 70 112 64 112 Z",
            "#A32352", "#FF9DB8", "#E2447A"),
        new("Plum", "M64 38 C50 4 18 18 34 50 C-2 46 2 84 36 82 C20 114 52 124 64 94 C76 124 108 114 92 82 C126 84 130 46 94 50 C110 18 78 4 64 38 Z",
            "#6F3FA0", "#E3C2FF", "#A670DA"),
        new("Gem", "M36 18 L92 18 C95 18 97 19 99 21 L117 46 C119 49 119 52 117 55 L69 111 C66 115 62 115 59 111 L11 55 C9 52 9 49 11 46 L29 21 C31 19 33 18 36 18 Z",
            "#0F7D84", "#A8F5E4", "#27B3B0"),
    ];

    public StageArt()
    {
        Shadow = Paint("Shadow", 235, 251, PaintShadow);
        Tiles = Array.ConvertAll(Symbols, symbol => Paint(symbol.Name, 155, 171, canvas => PaintTile(canvas, symbol)));
        Petal = Paint("Petal", 40, 40, PaintPetal);
    }

    public Sprite Shadow { get; }
    public Sprite[] Tiles { get; }
    public Sprite Petal { get; }

    /// <summary>A button's body: a face that stands on its darker edge. As wide and high as needed.</summary>
    public static Sprite Pebble(string face, string edge)
    {
        var sprite = Paint("Pebble", 200, 216, canvas =>
        {
            using var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, 7);
            using var paint = new SKPaint { IsAntialias = true, MaskFilter = blur, Color = SKColor.Parse("#554B3563") };
            canvas.DrawRoundRect(22, 28, 156, 166, 56, 56, paint);
            paint.MaskFilter = null;
            paint.Color = SKColor.Parse(edge);
            canvas.DrawRoundRect(20, 20, 160, 168, 56, 56, paint);
            paint.Color = SKColor.Parse(face);
            canvas.DrawRoundRect(20, 20, 160, 155, 56, 56, paint);
            (paint.Style, paint.StrokeWidth, paint.StrokeCap) = (SKPaintStyle.Stroke, 5, SKStrokeCap.Round);
            paint.Color = SKColors.White.WithAlpha(80);
            using var shine = SKPath.ParseSvgPathData("M32 58 A46 46 0 0 1 76 28 L124 28 A46 46 0 0 1 168 58");
            canvas.DrawPath(shine, paint);
        });
        return sprite with { PixelsPerUnit = Density, Slices = new Edges(80, 80, 80, 92), Overhang = new Edges(20, 20, 20, 28) };
    }

    private static Sprite Paint(string name, int width, int height, Action<SKCanvas> paint)
    {
        using var surface = SKSurface.Create(new SKImageInfo((int)(width * Density), (int)(height * Density)));
        surface.Canvas.Scale(Density);
        paint(surface.Canvas);
        return Sprite.Of(name, surface.Snapshot(), 100 * Density);
    }

    /// <summary>A firm one close to the stone, and a wide one that tells the layers apart.</summary>
    private static void PaintShadow(SKCanvas canvas)
    {
        foreach (var (blur, alpha) in ((float, byte)[])[(7, 90), (17, 190)])
        {
            using var mask = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, blur);
            using var paint = new SKPaint { Color = SKColor.Parse("#43245C").WithAlpha(alpha), MaskFilter = mask, IsAntialias = true };
            canvas.DrawRoundRect(42, 42, 151, 167, 28, 28, paint);
        }
    }

    private static void PaintTile(SKCanvas canvas, Symbol symbol)
    {
        Draw(canvas, Body, "#A8713F", "#A8713F");
        canvas.Save();
        canvas.Translate(1.5f, 1);
        canvas.Scale(0.98f, 0.985f);
        Draw(canvas, Body, "#F0D9AE", "#C08A52");
        canvas.Restore();
        Draw(canvas, Face, "#FFFCF5", "#FAECD2");
        canvas.Translate(16.5f, 11.5f);
        canvas.Scale(0.953f);
        using (var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, 2.6f))
            Draw(canvas, symbol.Shape, "#578A5428", "#578A5428", 0, 6, blur);
        Draw(canvas, symbol.Shape, symbol.Edge, symbol.Edge);
        using var shape = SKPath.ParseSvgPathData(symbol.Shape);
        canvas.ClipPath(shape, SKClipOperation.Intersect, true);
        Draw(canvas, symbol.Shape, symbol.Light, symbol.Deep, -2.5f, -4);
        // One white streak from the light in the upper left.
        using var streak = new SKPaint { Color = SKColors.White.WithAlpha(150), IsAntialias = true };
        canvas.Translate(44, 52);
        canvas.RotateDegrees(35);
        canvas.DrawOval(0, 0, 6, 15, streak);
    }

    private static void PaintPetal(SKCanvas canvas) =>
        Draw(canvas, "M20 3 C32 8 36 24 24 37 L20 33 L16 37 C4 24 8 8 20 3 Z", "#FFD3DC", "#F08FA6");

    private static void Draw(SKCanvas canvas, string shape, string top, string bottom, float x = 0, float y = 0, SKMaskFilter? blur = null)
    {
        using var path = SKPath.ParseSvgPathData(shape);
        using var shader = SKShader.CreateLinearGradient(new SKPoint(0, path.Bounds.Top), new SKPoint(0, path.Bounds.Bottom),
            [SKColor.Parse(top), SKColor.Parse(bottom)], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, MaskFilter = blur, IsAntialias = true };
        canvas.Save();
        canvas.Translate(x, y);
        canvas.DrawPath(path, paint);
        canvas.Restore();
    }

    public void Dispose()
    {
        foreach (var sprite in Tiles.Append(Shadow).Append(Petal))
            sprite.Texture.Dispose();
    }
}
