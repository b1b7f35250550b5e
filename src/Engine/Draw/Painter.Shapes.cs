using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

public sealed partial class Painter
{
    /// <summary>Number of steps in which a circular fill grows from empty to full. Each step has its own cached path.</summary>
    private const int StepsPerCircle = 720;

    /// <summary>Swaps the left and right sides of the unit square.</summary>
    private static readonly Matrix3x2 _horizontalMirror = new(-1, 0, 0, 1, 1, 0);

    private readonly SKPaint _blurPaint = new() { IsAntialias = true };
    private readonly SKPaint _gradientPaint = new() { IsAntialias = true, IsDither = true };
    private readonly Dictionary<float, SKMaskFilter> _blurFilters = [];
    private readonly Dictionary<Gradient, SKShader> _gradientShaders = [];
    private readonly GradientStrips _gradientStrips = new();
    private readonly SKPath?[] _wedgePaths = new SKPath?[StepsPerCircle];

    public void DrawBox(SKRect box, Color color, float cornerRadius = 0)
    {
        color *= Tint;
        if (color.A * Alpha <= 0)
            return;
        SetFillPaint(color.WithAlpha(color.A * Alpha), null);
        if (!_isCanvasOpen && _isVisualUpright)
            cornerRadius *= _matrix.M11;
        if (!TryPrepareDrawing(ref box))
            return;
        AddToHash(box);
        AddToHash(cornerRadius);
        if (cornerRadius > 0)
            _canvas.DrawRoundRect(box, cornerRadius, cornerRadius, _fillPaint.Skia);
        else
            _canvas.DrawRect(box, _fillPaint.Skia);
    }

    /// <summary>Draws a line along the inside of a box's edge.</summary>
    public void DrawBorder(SKRect box, Color color, float cornerRadius, float width)
    {
        color *= Tint;
        color = color.WithAlpha(color.A * Alpha);
        box.Inflate(-width / 2, -width / 2);
        var canvas = OpenCanvas();
        var paint = Paint;
        AddDrawnArea(box, width / 2);
        AddToHash(box);
        AddToHash(color);
        AddToHash(cornerRadius);
        AddToHash(width);
        paint.Style = SKPaintStyle.Stroke;
        paint.StrokeWidth = width;
        paint.ColorF = color.SkiaColor;
        canvas.DrawRoundRect(box, MathF.Max(cornerRadius - width / 2, 0), MathF.Max(cornerRadius - width / 2, 0), paint);
        paint.Style = SKPaintStyle.Fill;
    }

    /// <summary>Draws only the shadow of a box, not the box itself.</summary>
    public void DrawShadow(SKRect box, in Shadow shadow, float cornerRadius = 0)
    {
        var canvas = OpenCanvas();
        AddToHash(box);
        AddToHash(shadow);
        AddToHash(Alpha);
        AddToHash(cornerRadius);
        box.Offset(shadow.Offset.X, -shadow.Offset.Y);
        AddDrawnArea(box, GetBlurExtent(shadow.Blur));
        _blurPaint.ColorF = shadow.Color.WithAlpha(shadow.Color.A * Alpha).SkiaColor;
        _blurPaint.MaskFilter = GetBlurFilter(shadow.Blur);
        canvas.DrawRoundRect(box, cornerRadius, cornerRadius, _blurPaint);
    }

    /// <summary>Draws a line with round ends and corners.</summary>
    public void DrawLine(SKPath path, float width, Color color, float blur = 0)
    {
        var canvas = OpenCanvas();
        var paint = Paint;
        color *= Tint;
        color = color.WithAlpha(color.A * Alpha);
        AddDrawnArea(path.Bounds, width / 2 + GetBlurExtent(blur));
        AddIdentityToHash(path);
        AddToHash(width);
        AddToHash(color);
        AddToHash(blur);
        paint.ColorF = color.SkiaColor;
        paint.MaskFilter = GetBlurFilter(blur);
        paint.Style = SKPaintStyle.Stroke;
        paint.StrokeWidth = width;
        paint.StrokeCap = SKStrokeCap.Round;
        paint.StrokeJoin = SKStrokeJoin.Round;
        canvas.DrawPath(path, paint);
    }

    public void DrawBox(SKRect box, in Gradient gradient, Color tint, float cornerRadius = 0)
    {
        tint *= Tint;
        var tintedGradient = gradient * tint.WithAlpha(1);
        var alpha = tint.A * Alpha;
        if (cornerRadius == 0 && TryDrawGradientStrips(box, tintedGradient, alpha))
            return;
        var canvas = OpenCanvas();
        AddDrawnArea(box);
        AddToHash(box);
        AddToHash(cornerRadius);
        SetGradientPaint(tintedGradient, alpha, SKBlendMode.SrcOver);
        SetMatrix(GetMatrixFromUnitSquare(box));
        if (!TryDrawCachedGradient(box, tintedGradient, alpha, cornerRadius))
            canvas.DrawRoundRect(0, 0, 1, 1, cornerRadius / box.Width, cornerRadius / box.Height, _gradientPaint);
        SetMatrix(_matrix);
    }

    /// <returns>False if nothing was drawn, e.g. because the box doesn't span the screen's width or is much higher than the screen.</returns>
    private bool TryDrawGradientStrips(SKRect box, in Gradient gradient, float alpha)
    {
        if (_isCanvasOpen || !_isVisualUpright || !TryPrepareDrawing(ref box) || box.Height <= 0 || box.Height > 2 * _screenSize.Y)
            return false;
        // Allow for rounding errors: a box as wide as the screen may end just before the screen's edge.
        if (box.Left > 0.1f || box.Right < _screenSize.X - 0.1f)
            return false;
        var strip = _gradientStrips.GetOrPaint(gradient, box.Top, box.Bottom);
        SetFillPaint(new Color(0, 0, 0, alpha), null);
        AddIdentityToHash(strip);
        for (var x = 0; x < _screenSize.X; x += GradientStrips.Width)
            _canvas.DrawImage(strip, x, GradientStrips.GetStartY(box.Top), SKSamplingOptions.Default, _fillPaint.Skia);
        return true;
    }

    /// <returns>False if nothing was drawn, e.g. because the gradient isn't cached yet.</returns>
    private bool TryDrawCachedGradient(SKRect box, in Gradient gradient, float alpha, float cornerRadius) =>
        _drawsOnCpu && _isVisualUpright && _cpuRenderer.TryDrawGradient(ToScreen(box), gradient, alpha, cornerRadius * _matrix.M11);

    /// <summary>Starts a layer for everything drawn until <see cref="EndGradient"/>, which multiplies the layer's colours by a gradient.</summary>
    internal void BeginGradient(SKRect box)
    {
        AddToHash(box);
        OpenCanvas().SaveLayer(box, null);
    }

    /// <summary>Multiplies the colours of the layer by a gradient, and ends the layer.</summary>
    internal void EndGradient(SKRect box, in Gradient gradient)
    {
        SetGradientPaint(gradient, 1, SKBlendMode.Modulate);
        SetMatrix(GetMatrixFromUnitSquare(box));
        _canvas.DrawRect(0, 0, 1, 1, _gradientPaint);
        _canvas.Restore();
        InvalidateMatrix();
        SetMatrix(_matrix);
    }

    private void SetGradientPaint(in Gradient gradient, float alpha, SKBlendMode mode)
    {
        if (!_gradientShaders.TryGetValue(gradient, out var shader))
        {
            if (_gradientShaders.Count == 256)
                _gradientShaders.Clear();
            // Boxes are drawn as scaled unit squares, so a gradient that is one unit high fits all of them.
            _gradientShaders[gradient] = shader = SKShader.CreateLinearGradient(new SKPoint(0, 0), new SKPoint(0, 1),
                [gradient.Top.SkiaColor, gradient.Bottom.SkiaColor], null, SKShaderTileMode.Clamp);
        }
        _gradientPaint.Shader = shader;
        _gradientPaint.BlendMode = mode;
        _gradientPaint.ColorF = new SKColorF(0, 0, 0, alpha);
        AddToHash(gradient);
        AddToHash(mode);
        AddToHash(alpha);
    }

    private Matrix3x2 GetMatrixFromUnitSquare(SKRect box) =>
        Matrix3x2.CreateScale(box.Width, box.Height) * Matrix3x2.CreateTranslation(box.Left, box.Top) * _matrix;

    /// <summary>How far the blur of an edge is visible beyond the shape.</summary>
    internal static float GetBlurExtent(float blur) => blur * 1.5f;

    internal SKMaskFilter? GetBlurFilter(float blurWidth)
    {
        if (blurWidth <= 0)
            return null;
        if (_blurFilters.TryGetValue(blurWidth, out var blur))
            return blur;
        if (_blurFilters.Count == 256)
            _blurFilters.Clear();
        return _blurFilters[blurWidth] = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, blurWidth / 2);
    }

    /// <summary>Clips drawing to a fraction of the box until <see cref="EndPartialFill"/>. Shadows around the filled part remain visible.</summary>
    internal void BeginPartialFill(SKRect box, float amount, FillDirection direction)
    {
        var canvas = OpenCanvas();
        AddToHash(box);
        AddToHash(amount);
        AddToHash(direction);
        canvas.Save();
        if (direction is FillDirection.Clockwise or FillDirection.CounterClockwise)
        {
            var mirror = direction == FillDirection.Clockwise ? Matrix3x2.Identity : _horizontalMirror;
            SetMatrix(mirror * GetMatrixFromUnitSquare(box));
            canvas.ClipPath(GetWedgePath(amount), SKClipOperation.Intersect, true);
            SetMatrix(_matrix);
            return;
        }
        var shown = box;
        shown.Inflate(box.Size);
        switch (direction)
        {
            case FillDirection.Right: shown.Right = box.Left + box.Width * amount; break;
            case FillDirection.Left: shown.Left = box.Right - box.Width * amount; break;
            case FillDirection.Up: shown.Top = box.Bottom - box.Height * amount; break;
            case FillDirection.Down: shown.Bottom = box.Top + box.Height * amount; break;
        }
        canvas.ClipRect(shown, SKClipOperation.Intersect, true);
    }

    internal void EndPartialFill()
    {
        _canvas.Restore();
        InvalidateMatrix();
    }

    /// <summary>Sector of a circle around the unit square, clockwise from the top. The circle is large enough to cover the corners.</summary>
    private SKPath GetWedgePath(float filledFraction)
    {
        var step = Math.Clamp((int)MathF.Round(filledFraction * StepsPerCircle), 0, StepsPerCircle - 1);
        if (_wedgePaths[step] is { } made)
            return made;
        using var builder = new SKPathBuilder();
        builder.MoveTo(0.5f, 0.5f);
        builder.ArcTo(SKRect.Create(-0.5f, -0.5f, 2, 2), -90, 360f * step / StepsPerCircle, false);
        builder.Close();
        return _wedgePaths[step] = builder.Detach();
    }
}

/// <summary>Direction in which a partly filled picture grows. Clockwise and CounterClockwise start at the top.</summary>
public enum FillDirection { Right, Left, Up, Down, Clockwise, CounterClockwise }
