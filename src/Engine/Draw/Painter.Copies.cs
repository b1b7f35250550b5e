using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Speeds up drawing on the CPU. Skia's software renderer is fast for pictures that are neither rotated nor recoloured, and fastest if they aren't
/// scaled either. Everything else takes 6 to 60 times as long, so this part of the class first converts it into such pictures.
/// </summary>
public sealed partial class Painter
{
    /// <summary>Pictures that cover at least this many pixels of the screen are cached. Smaller ones are drawn as fast without.</summary>
    private const int Large = 128 * 128;

    /// <summary>Capacity of the cache for pictures at the size in which they are shown, as a multiple of the screen's pixels.</summary>
    private const int Screens = 2;

    /// <summary>Capacity in pixels of the cache for recoloured pictures, and of the one for gradients.</summary>
    private const long KeptRoom = 1 << 21;

    private readonly record struct Recolouring(SKImage Picture, SKRectI Part, SKColorF Ink, SKColorFilter? Filter);
    private readonly record struct Shading(Gradient Colors, float Height, SKSizeI Size);
    private readonly record struct StandingStill(SKImage Picture, SKRect Source, SKRect Target, SKRectI Seen);

    private readonly SKPaint _plain = new() { IsAntialias = true };
    private readonly Copies<Recolouring, SKImage> _recoloured = new() { Room = KeptRoom };
    private readonly Copies<Shading, SKShader> _shadings = new() { Room = KeptRoom };
    private readonly Copies<StandingStill, SKImage> _still = new();
    private readonly PictureTurner _turner = new();

    /// <summary>True if Skia draws on the canvas with the CPU. False if it uses the GPU, or only records what is drawn.</summary>
    private bool _byProcessor;
    private SKCanvas? _asked;
    private float _plainAlpha = 1;

    private void BeginCopies(long frame)
    {
        if (_asked != _canvas)
            (_asked, _byProcessor) = (_canvas, _canvas is not SKNoDrawCanvas && _canvas.Surface is not null && _canvas.Context is null);
        if (!_byProcessor)
            return;
        _recoloured.BeginFrame(frame);
        _shadings.BeginFrame(frame);
        _still.BeginFrame(frame);
        _still.Room = (long)(Screens * _screen.X * _screen.Y);
    }

    /// <summary>Draws a picture with the CPU. The caller has already added it to the frame's hash.</summary>
    /// <param name="inPixels">Whether the target is in screen pixels instead of the visual's local space.</param>
    private void DrawByProcessor(SKImage picture, SKRect source, SKRect target, bool inPixels)
    {
        var ink = _ink;
        if (_inkFilter is not null || picture.IsAlphaOnly)
        {
            // Smooth scaling also reads the pixels next to the area.
            var part = SKRectI.Ceiling(source, true);
            part.Inflate(1, 1);
            part.Intersect(new SKRectI(0, 0, picture.Width, picture.Height));
            var colouring = new Recolouring(picture, part, picture.IsAlphaOnly ? _inkColor.WithAlpha(1) : default, _inkFilter);
            if (_recoloured.Get(colouring, part.Width * part.Height, static wanted => Recolour(wanted)) is not { } copy)
            {
                _canvas.DrawImage(picture, source, target, Smooth, _ink);
                return;
            }
            source.Offset(-part.Left, -part.Top);
            (picture, ink) = (copy, Plain(_inkColor.Alpha));
        }
        if (!inPixels)
        {
            if (_upright || !_turner.Draw(_canvas, picture, source, target, _matrix, ink))
                _canvas.DrawImage(picture, source, target, Smooth, ink);
            return;
        }
        var seen = SKRectI.Ceiling(SKRect.Intersect(target, new SKRect(0, 0, _screen.X, _screen.Y)), true);
        var size = Math.Max(seen.Width, 0) * Math.Max(seen.Height, 0);
        if (size >= Large && _still.Get(new StandingStill(picture, source, target, seen), size, static wanted => CopyScreen(wanted)) is { } still)
            _canvas.DrawImage(still, seen.Left, seen.Top, SKSamplingOptions.Default, ink);
        else
            _canvas.DrawImage(picture, source, target, Smooth, ink);
    }

    /// <summary>Draws a box with a cached gradient, or returns false if it isn't cached. The box is already part of the frame's hash.</summary>
    private bool DrawShaded(SKRect box, in Gradient colors, float alpha, float corner)
    {
        if (!_byProcessor || !_upright)
            return false;
        box = ToScreen(box);
        if (!(box.Width <= 2 * _screen.X && box.Height <= 2 * _screen.Y))
            return false;
        var (left, top) = (MathF.Floor(box.Left), MathF.Floor(box.Top));
        var size = new SKSizeI((int)MathF.Ceiling(box.Width) + 1, (int)MathF.Ceiling(box.Height) + 1);
        if (_shadings.Get(new Shading(colors, box.Height, size), size.Width * size.Height, static wanted => PaintShading(wanted)) is not { } shader)
            return false;
        corner *= _matrix.M11;
        box.Offset(-left, -top);
        _canvas.Save();
        _canvas.SetMatrix(SKMatrix.CreateTranslation(left, top));
        var paint = Plain(alpha);
        paint.Shader = shader;
        _canvas.DrawRoundRect(box, corner, corner, paint);
        paint.Shader = null;
        _canvas.Restore();
        return true;
    }

    private static SKShader PaintShading(in Shading wanted)
    {
        using var surface = SKSurface.Create(new SKImageInfo(wanted.Size.Width, wanted.Size.Height));
        using var shader = SKShader.CreateLinearGradient(SKPoint.Empty, new SKPoint(0, wanted.Height), [wanted.Colors.Top.Skia, wanted.Colors.Bottom.Skia],
            null, SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsDither = true };
        surface.Canvas.DrawPaint(paint);
        using var picture = surface.Snapshot();
        return picture.ToShader(SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, SKSamplingOptions.Default);
    }

    private SKPaint Plain(float alpha)
    {
        if (alpha != _plainAlpha)
            _plain.ColorF = new SKColorF(0, 0, 0, _plainAlpha = alpha);
        return _plain;
    }

    private static SKImage Recolour(in Recolouring wanted)
    {
        using var surface = SKSurface.Create(new SKImageInfo(wanted.Part.Width, wanted.Part.Height));
        using var paint = new SKPaint { ColorFilter = wanted.Filter };
        if (wanted.Picture.IsAlphaOnly)
            paint.ColorF = wanted.Ink;
        surface.Canvas.DrawImage(wanted.Picture, -wanted.Part.Left, -wanted.Part.Top, SKSamplingOptions.Default, paint);
        return surface.Snapshot();
    }

    private static SKImage CopyScreen(in StandingStill wanted)
    {
        using var surface = SKSurface.Create(new SKImageInfo(wanted.Seen.Width, wanted.Seen.Height));
        using var paint = new SKPaint { IsAntialias = true };
        surface.Canvas.Translate(-wanted.Seen.Left, -wanted.Seen.Top);
        surface.Canvas.DrawImage(wanted.Picture, wanted.Source, wanted.Target, Smooth, paint);
        return surface.Snapshot();
    }
}
