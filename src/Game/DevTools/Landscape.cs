using Morvane.Base;
using Morvane.Engine;
using SkiaSharp;

namespace Morvane.Game.DevTools;

/// <summary>Mountains at first light, from plain shapes. Painted once for each size of the window.</summary>
public sealed class Landscape : Visual
{
    private SKImage? _picture;

    public override Box Bounds => ((UIRect)Object).Bounds;

    protected override void Draw(Painter painter)
    {
        var place = Bounds.Drawn;
        var width = (int)MathF.Ceiling(place.Width * painter.PixelScale);
        var height = (int)MathF.Ceiling(place.Height * painter.PixelScale);
        if (_picture is null || _picture.Width != width || _picture.Height != height)
        {
            _picture?.Dispose();
            using var surface = SKSurface.Create(new SKImageInfo(width, height));
            surface.Canvas.Scale(width / place.Width);
            new LandscapePainter(surface.Canvas, place.Width, place.Height).Paint();
            _picture = surface.Snapshot();
        }
        painter.DrawImage(_picture, SKRect.Create(width, height), place, Color);
    }

    protected override void OnDestroyed() => _picture?.Dispose();
}

/// <summary>Back to front, in design units; each place is a part of the width or height, so that it fills every window.</summary>
internal sealed class LandscapePainter(SKCanvas canvas, float width, float height)
{
    private readonly SKPaint _paint = new() { IsAntialias = true };
    private readonly RandomSource _random = new(7);

    public void Paint()
    {
        Fill(0, height, "#AEDBEE", "#DFF1EF", "#FBE8CF");
        canvas.DrawRect(0, 0, width, height, _paint);
        Sun(0.34f * width, 0.3f * height);
        Cloud(0.05f * width, 0.1f * height, 300, 0.85f);
        Cloud(0.98f * width, 0.15f * height, 340, 0.7f);
        Cloud(0.42f * width, 0.235f * height, 190, 0.6f);
        Peak(0.06f * width, 0.355f * height, 330, 0.55f);
        Peak(0.98f * width, 0.345f * height, 380, 0.6f);
        Peak(0.62f * width, 0.27f * height, 560, 1);
        for (var i = -1; i < 12; i++)
            Cloud((i + 0.5f) * width / 10, 0.5f * height + i % 3 * 26, 280 + i * 37 % 90, 0.95f);
        Hill(0.505f, 0.03f, 0.4f, "#A9D3B0", "#8CC49A", 0);
        Pines(0.5f, 0.022f, 0.4f);
        Hill(0.56f, 0.035f, 2.4f, "#B4D98F", "#8FC67F", 3);
        Hill(0.68f, 0.04f, 4.1f, "#A3D084", "#74B673", 4);
        Hill(0.82f, 0.035f, 0.9f, "#8CC47C", "#4F9C69", 4);
        for (var i = 0; i < 46; i++)
            Flower(_random.Value * width, (0.84f + 0.16f * _random.Value) * height, 7 + 7 * _random.Value, i % 5 == 0 ? "#F9B9C6" : "#FFFDF2");
    }

    /// <summary>Colours from top to bottom for whatever is drawn next.</summary>
    private void Fill(float top, float bottom, params string[] colors)
    {
        _paint.Shader?.Dispose();
        _paint.Shader = SKShader.CreateLinearGradient(new SKPoint(0, top), new SKPoint(0, bottom),
            Array.ConvertAll(colors, SKColor.Parse), SKShaderTileMode.Clamp);
        _paint.Color = SKColors.Black;
    }

    private void Sun(float x, float y)
    {
        _paint.Shader = SKShader.CreateRadialGradient(new SKPoint(x, y), 620,
            [SKColor.Parse("#FFF3CF"), SKColor.Parse("#B0FFEFD2"), SKColor.Parse("#00FFF1E0")], [0.1f, 0.35f, 1], SKShaderTileMode.Clamp);
        canvas.DrawCircle(x, y, 620, _paint);
        Fill(y - 150, y + 150, "#FFF6D6", "#FFE7A8");
        canvas.DrawCircle(x, y, 140, _paint);
    }

    /// <summary>Round above, flat and fading below.</summary>
    private void Cloud(float x, float y, float size, float strength)
    {
        using var shape = new SKPathBuilder();
        shape.AddRoundRect(new SKRoundRect(SKRect.Create(x - size, y - 0.16f * size, 2 * size, 0.32f * size), 0.16f * size));
        foreach (var (dx, dy, radius) in ((float, float, float)[])[(-0.5f, -0.14f, 0.3f), (-0.06f, -0.28f, 0.42f), (0.44f, -0.14f, 0.32f)])
            shape.AddCircle(x + dx * size, y + dy * size, radius * size);
        using var path = shape.Detach();
        Fill(y - 0.6f * size, y + 0.16f * size, "#FFFFFF", "#F4FAF6", "#00F4FAF6");
        _paint.Color = SKColors.Black.WithAlpha((byte)(255 * strength));
        canvas.DrawPath(path, _paint);
    }

    /// <summary>A mountain with a bright and a shaded side, and snow on top.</summary>
    private void Peak(float x, float y, float size, float strength)
    {
        Shape("M0 0 C12 6 20 22 30 38 L52 66 L90 112 L-90 112 L-52 66 L-30 38 C-20 22 -12 6 0 0 Z", x, y, size, strength, "#A9CCD6", "#C8E0DE", "#E4F1EC");
        Shape("M0 0 C12 6 20 22 30 38 L52 66 L90 112 L20 112 L8 84 L16 62 L4 44 Z", x, y, size, strength, "#86B2C0", "#B4D2D4", "#E4F1EC");
        Shape("M0 0 C12 6 20 22 30 38 L22 33 L17 42 L9 31 L3 44 L-5 33 L-13 43 L-19 34 L-30 38 C-20 22 -12 6 0 0 Z", x, y, size, strength, "#FFFFFF", "#EAF4F4");
        Shape("M0 0 C12 6 20 22 30 38 L22 33 L17 42 L9 31 L5 37 C8 24 6 10 0 0 Z", x, y, size, strength, "#EAF2F6", "#CFE2EA");
    }

    /// <summary>An outline drawn a hundred units large, put to its place and size.</summary>
    private void Shape(string outline, float x, float y, float size, float strength, params string[] colors)
    {
        using var path = SKPath.ParseSvgPathData(outline);
        Fill(path.Bounds.Top, path.Bounds.Bottom, colors);
        _paint.Color = SKColors.Black.WithAlpha((byte)(255 * strength));
        canvas.Save();
        canvas.Translate(x, y);
        canvas.Scale(size / 100);
        canvas.DrawPath(path, _paint);
        canvas.Restore();
    }

    private float Ground(float x, float level, float swing, float phase) =>
        height * (level + swing * MathF.Sin(phase + 3.1f * x / width) + 0.3f * swing * MathF.Sin(2 * phase + 7.3f * x / width));

    private void Hill(float level, float swing, float phase, string top, string bottom, int terraces)
    {
        SKPath Edge(float lower, bool closed)
        {
            using var edge = new SKPathBuilder();
            edge.MoveTo(-10, Ground(-10, level, swing, phase) + lower);
            for (var x = 10f; x < width + 30; x += 20)
                edge.LineTo(x, Ground(x, level, swing, phase) + lower);
            if (closed)
            {
                edge.LineTo(width + 30, height + 10);
                edge.LineTo(-10, height + 10);
                edge.Close();
            }
            return edge.Detach();
        }
        Fill((level - swing) * height, (level + 0.2f) * height, top, bottom);
        using (var hill = Edge(0, true))
            canvas.DrawPath(hill, _paint);
        _paint.Shader = null;
        _paint.Style = SKPaintStyle.Stroke;
        _paint.StrokeWidth = 5;
        for (var i = 0; i < terraces; i++)
        {
            _paint.Color = SKColor.Parse("#E6F5C8").WithAlpha((byte)(150 - 30 * i));
            using var line = Edge(i * i * 14 + i * 26, false);
            canvas.DrawPath(line, _paint);
        }
        _paint.Style = SKPaintStyle.Fill;
    }

    private void Pines(float level, float swing, float phase)
    {
        for (var x = -20f; x < width + 40; x += 26 + 30 * _random.Value)
        {
            var tall = 50 + 60 * _random.Value;
            var foot = Ground(x, level, swing, phase) + 22;
            Shape("M0 -100 L18 -62 L10 -64 L26 -30 L14 -33 L32 4 L-32 4 L-14 -33 L-26 -30 L-10 -64 L-18 -62 Z", x, foot, tall, 1, "#7FB7A0", "#5F9F8C");
        }
    }

    private void Flower(float x, float y, float size, string color)
    {
        _paint.Shader = null;
        _paint.Color = SKColor.Parse(color);
        for (var i = 0; i < 5; i++)
            canvas.DrawCircle(x + size * MathF.Sin(i * 1.2566f), y + size * MathF.Cos(i * 1.2566f), 0.72f * size, _paint);
        _paint.Color = SKColor.Parse("#F8B53A");
        canvas.DrawCircle(x, y, 0.5f * size, _paint);
    }
}
