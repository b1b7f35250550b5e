using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

public sealed partial class Painter
{
    private const int Wedges = 720;
    private readonly SKPaint _soft = new() { IsAntialias = true };
    private readonly SKPaint _shaded = new() { IsAntialias = true, IsDither = true };
    private readonly Dictionary<float, SKMaskFilter> _blurs = [];
    private readonly Dictionary<Gradient, SKShader> _gradients = [];
    private readonly SKPath?[] _wedges = new SKPath?[Wedges];

    /// <param name="corner">Radius of the rounded corners.</param>
    public void DrawBox(SKRect box, Color color, float corner = 0)
    {
        color *= Shade;
        if (color.A * Alpha <= 0)
            return;
        SetInk(color.WithAlpha(color.A * Alpha), null);
        if (!_open && _upright)
            corner *= _matrix.M11;
        if (!ToPixels(ref box))
            return;
        Note(box);
        Note(corner);
        if (corner > 0)
            _canvas.DrawRoundRect(box, corner, corner, _ink);
        else
            _canvas.DrawRect(box, _ink);
    }

    /// <summary>Draws a line along the inside of a box's edge.</summary>
    public void DrawBorder(SKRect box, Color color, float corner, float width)
    {
        color *= Shade;
        color = color.WithAlpha(color.A * Alpha);
        box.Inflate(-width / 2, -width / 2);
        var (canvas, paint) = (Open(), Paint);
        Touch(box, width / 2);
        Note(box);
        Note(color);
        Note(corner);
        Note(width);
        paint.Style = SKPaintStyle.Stroke;
        paint.StrokeWidth = width;
        paint.ColorF = color.Skia;
        canvas.DrawRoundRect(box, MathF.Max(corner - width / 2, 0), MathF.Max(corner - width / 2, 0), paint);
        paint.Style = SKPaintStyle.Fill;
    }

    /// <summary>Draws only the shadow of a box, not the box itself.</summary>
    public void DrawShadow(SKRect box, in Shadow shadow, float corner = 0)
    {
        var canvas = Open();
        Note(box);
        Note(shadow);
        Note(Alpha);
        Note(corner);
        box.Offset(shadow.Offset.X, -shadow.Offset.Y);
        Touch(box, Reach(shadow.Blur));
        _soft.ColorF = shadow.Color.WithAlpha(shadow.Color.A * Alpha).Skia;
        _soft.MaskFilter = Blur(shadow.Blur);
        canvas.DrawRoundRect(box, corner, corner, _soft);
    }

    /// <summary>Draws a line with round ends and corners.</summary>
    public void DrawLine(SKPath path, float width, Color color, float blur = 0)
    {
        var (canvas, paint) = (Open(), Paint);
        color *= Shade;
        color = color.WithAlpha(color.A * Alpha);
        Touch(path.Bounds, width / 2 + Reach(blur));
        NoteThing(path);
        Note(width);
        Note(color);
        Note(blur);
        paint.ColorF = color.Skia;
        paint.MaskFilter = Blur(blur);
        paint.Style = SKPaintStyle.Stroke;
        paint.StrokeWidth = width;
        paint.StrokeCap = SKStrokeCap.Round;
        paint.StrokeJoin = SKStrokeJoin.Round;
        canvas.DrawPath(path, paint);
    }

    public void DrawBox(SKRect box, in Gradient gradient, Color tint, float corner = 0)
    {
        if (corner == 0 && DrawAcross(box, gradient, tint * Shade))
            return;
        var canvas = Open();
        Touch(box);
        Note(box);
        Note(corner);
        var colors = Shine(gradient, tint * Shade, SKBlendMode.SrcOver);
        SetMatrix(Unit(box));
        if (!DrawShaded(box, colors, tint.A * Alpha, corner))
            canvas.DrawRoundRect(0, 0, 1, 1, corner / box.Width, corner / box.Height, _shaded);
        SetMatrix(_matrix);
    }

    /// <summary>Starts a layer for everything drawn until <see cref="EndGradient"/>, which multiplies the layer's colours by a gradient.</summary>
    internal void BeginGradient(SKRect box)
    {
        Note(box);
        Open().SaveLayer(box, null);
    }

    internal void EndGradient(SKRect box, in Gradient gradient)
    {
        Shine(gradient, Color.White, SKBlendMode.Modulate);
        SetMatrix(Unit(box));
        _canvas.DrawRect(0, 0, 1, 1, _shaded);
        _canvas.Restore();
        ForgetMatrix();
        SetMatrix(_matrix);
    }

    private Gradient Shine(in Gradient gradient, Color tint, SKBlendMode mode)
    {
        var wanted = new Gradient(gradient.Top * tint.WithAlpha(1), gradient.Bottom * tint.WithAlpha(1));
        if (!_gradients.TryGetValue(wanted, out var shader))
        {
            if (_gradients.Count == 256)
                _gradients.Clear();
            // One unit high, so that the shader fits every box: boxes are drawn as scaled unit squares.
            _gradients[wanted] = shader = SKShader.CreateLinearGradient(new SKPoint(0, 0), new SKPoint(0, 1),
                [wanted.Top.Skia, wanted.Bottom.Skia], null, SKShaderTileMode.Clamp);
        }
        _shaded.Shader = shader;
        _shaded.BlendMode = mode;
        Note(wanted);
        Note(mode);
        Note(tint.A * Alpha);
        _shaded.ColorF = new SKColorF(0, 0, 0, mode == SKBlendMode.Modulate ? 1 : tint.A * Alpha);
        return wanted;
    }

    private Matrix3x2 Unit(SKRect box) =>
        Matrix3x2.CreateScale(box.Width, box.Height) * Matrix3x2.CreateTranslation(box.Left, box.Top) * _matrix;

    /// <summary>How far a blurred edge is visible beyond the shape.</summary>
    internal static float Reach(float blur) => blur * 1.5f;

    internal SKMaskFilter? Blur(float width)
    {
        if (width <= 0)
            return null;
        if (_blurs.TryGetValue(width, out var blur))
            return blur;
        if (_blurs.Count == 256)
            _blurs.Clear();
        return _blurs[width] = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, width / 2);
    }

    /// <summary>Clips drawing to a fraction of the box until <see cref="EndFill"/>. Shadows around the filled part remain visible.</summary>
    internal void BeginFill(SKRect box, float part, FillWay way)
    {
        var canvas = Open();
        Note(box);
        Note(part);
        Note(way);
        canvas.Save();
        if (way is FillWay.Clockwise or FillWay.CounterClockwise)
        {
            SetMatrix((way == FillWay.Clockwise ? Matrix3x2.Identity : new Matrix3x2(-1, 0, 0, 1, 1, 0)) * Unit(box));
            canvas.ClipPath(Wedge(part), SKClipOperation.Intersect, true);
            SetMatrix(_matrix);
            return;
        }
        var shown = box;
        shown.Inflate(box.Size);
        switch (way)
        {
            case FillWay.Right: shown.Right = box.Left + box.Width * part; break;
            case FillWay.Left: shown.Left = box.Right - box.Width * part; break;
            case FillWay.Up: shown.Top = box.Bottom - box.Height * part; break;
            case FillWay.Down: shown.Bottom = box.Top + box.Height * part; break;
        }
        canvas.ClipRect(shown, SKClipOperation.Intersect, true);
    }

    internal void EndFill()
    {
        _canvas.Restore();
        ForgetMatrix();
    }

    /// <summary>Sector around the centre of the unit square, clockwise from the top. It reaches beyond the edges of the square.</summary>
    private SKPath Wedge(float part)
    {
        var step = Math.Clamp((int)MathF.Round(part * Wedges), 0, Wedges - 1);
        if (_wedges[step] is { } made)
            return made;
        using var builder = new SKPathBuilder();
        builder.MoveTo(0.5f, 0.5f);
        builder.ArcTo(SKRect.Create(-0.5f, -0.5f, 2, 2), -90, 360f * step / Wedges, false);
        builder.Close();
        return _wedges[step] = builder.Detach();
    }
}

/// <summary>Direction in which a partly filled picture grows. Clockwise and CounterClockwise start at the top.</summary>
public enum FillWay { Right, Left, Up, Down, Clockwise, CounterClockwise }
