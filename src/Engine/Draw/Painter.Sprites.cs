using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>How the colours of a sprite are changed.</summary>
/// <param name="Tint">Colour by which the sprite's colours are multiplied.</param>
/// <param name="HueRotation">In degrees.</param>
public readonly record struct Coloring(Color Tint, float HueRotation = 0, bool IsGrey = false);

public sealed partial class Painter
{
    private readonly ColorFilters _filters = new();

    public void DrawSprite(Sprite sprite, SKRect target, Color tint) => DrawSprite(sprite, target, new Coloring(tint));

    public void DrawSprite(Sprite sprite, SKRect target, in Coloring coloring)
    {
        if (TrySetFillPaint(sprite.Texture, coloring))
            Draw(sprite.Texture, sprite.Source, target);
    }

    /// <summary>Draws a sprite rotated counter-clockwise around its centre.</summary>
    public void DrawSprite(Sprite sprite, Vector2 centre, Vector2 size, float degrees, in Coloring coloring)
    {
        var target = SKRect.Create(centre.X - size.X / 2, centre.Y - size.Y / 2, size.X, size.Y);
        if (degrees == 0)
        {
            DrawSprite(sprite, target, coloring);
            return;
        }
        if (!TrySetFillPaint(sprite.Texture, coloring))
            return;
        // Draw as if the whole visual were rotated, and then restore its real state.
        var matrix = _matrix;
        var upright = _isVisualUpright;
        var open = _isCanvasOpen;
        _matrix = Matrix3x2.CreateRotation(-degrees * MathF.PI / 180, centre) * matrix;
        _isVisualUpright = false;
        _isCanvasOpen = false;
        Draw(sprite.Texture, sprite.Source, target);
        _matrix = matrix;
        _isVisualUpright = upright;
        _isCanvasOpen = open;
        if (open)
            SetMatrix(matrix);
    }

    /// <summary>Draws a nine-slice sprite: the borders keep their width, the rest is stretched.</summary>
    /// <param name="borderScale">Factor for the width of the borders.</param>
    public void DrawSliced(Sprite sprite, SKRect target, in Coloring coloring, float borderScale = 1)
    {
        if (sprite.SliceBorders == default)
        {
            DrawSprite(sprite, target, coloring);
            return;
        }
        if (!TrySetFillPaint(sprite.Texture, coloring))
            return;
        var source = sprite.Source;
        var slices = sprite.SliceBorders;
        // If the target is too small for the borders, shrink them to fill it.
        var fit = borderScale * MathF.Min(1, MathF.Min(target.Width / (borderScale * (slices.Left + slices.Right)),
            target.Height / (borderScale * (slices.Top + slices.Bottom))));
        Span<float> fromX = [source.Left, source.Left + slices.Left * sprite.PixelsPerUnit,
            source.Right - slices.Right * sprite.PixelsPerUnit, source.Right];
        Span<float> fromY = [source.Top, source.Top + slices.Top * sprite.PixelsPerUnit,
            source.Bottom - slices.Bottom * sprite.PixelsPerUnit, source.Bottom];
        // If the sprite has no middle part, stretch its borders until they meet.
        var fitX = fromX[2] - fromX[1] < 0.5f ? target.Width / (slices.Left + slices.Right) : fit;
        var fitY = fromY[2] - fromY[1] < 0.5f ? target.Height / (slices.Top + slices.Bottom) : fit;
        Span<float> toX = [target.Left, SnapX(target.Left + slices.Left * fitX), SnapX(target.Right - slices.Right * fitX), target.Right];
        Span<float> toY = [target.Top, SnapY(target.Top + slices.Top * fitY), SnapY(target.Bottom - slices.Bottom * fitY), target.Bottom];
        // The edges between the parts of a rotated sprite don't lie on whole pixels. With antialiasing, the background would shine through them.
        _fillPaint.IsAntialias = _isVisualUpright;
        // Draw all nine parts from the same mip level (downscaled copy of the texture). The scale of the borders decides which one.
        var scale = GetScreenScale(SKRect.Create(sprite.PixelsPerUnit, sprite.PixelsPerUnit), SKRect.Create(fit, fit));
        for (var y = 0; y < 3; y++)
            for (var x = 0; x < 3; x++)
            {
                // Leave out half a pixel at each edge of the middle parts. Stretching it would smear the colours of the borders into the middle.
                var insetX = GetPixelsToSkipAtSliceEdges(fromX, x);
                var insetY = GetPixelsToSkipAtSliceEdges(fromY, y);
                var part = new SKRect(fromX[x] + insetX, fromY[y] + insetY, fromX[x + 1] - insetX, fromY[y + 1] - insetY);
                if (toX[x + 1] > toX[x] && toY[y + 1] > toY[y] && !part.IsEmpty)
                    Draw(sprite.Texture, part, new SKRect(toX[x], toY[y], toX[x + 1], toY[y + 1]), scale);
            }
        _fillPaint.IsAntialias = true;
    }

    private static float GetPixelsToSkipAtSliceEdges(Span<float> sliceEdges, int sliceIndex) =>
        sliceIndex == 1 ? MathF.Min(0.5f, (sliceEdges[2] - sliceEdges[1]) / 4) : 0;

    private float SnapX(float x) => _isVisualUpright ? (MathF.Round(x * _matrix.M11 + _matrix.M31) - _matrix.M31) / _matrix.M11 : x;
    private float SnapY(float y) => _isVisualUpright ? (MathF.Round(y * _matrix.M22 + _matrix.M32) - _matrix.M32) / _matrix.M22 : y;

    private void Draw(Texture texture, SKRect source, SKRect target) => Draw(texture, source, target, GetScreenScale(source, target), isSprite: true);

    private void Draw(Texture texture, SKRect source, SKRect target, float scale, bool isSprite = false)
    {
        if (texture.GetImage(scale, ref source, isSprite) is { } image)
            Draw(image, source, target);
    }

    private void Draw(SKImage image, SKRect source, SKRect target)
    {
        if (!TryPrepareDrawing(ref target))
            return;
        AddIdentityToHash(image);
        AddToHash(source);
        AddToHash(target);
        if (!_drawsOnCpu)
            _canvas.DrawImage(image, source, target, SmoothSampling, _fillPaint.Skia);
        else if (!_isVisualUpright)
            _cpuRenderer.DrawRotated(image, source, target, _fillPaint);
        else if (_isCanvasOpen)
            _cpuRenderer.Draw(image, source, target, _fillPaint);
        else
            _cpuRenderer.DrawInPixels(image, source, target, _fillPaint);
    }

    /// <summary>Screen pixels per pixel of the picture. If the width and the height are scaled differently, the larger value counts.</summary>
    private float GetScreenScale(SKRect source, SKRect target)
    {
        var across = _matrix.M11;
        var down = _matrix.M22;
        if (!_isVisualUpright)
        {
            across = new Vector2(_matrix.M11, _matrix.M12).Length();
            down = new Vector2(_matrix.M21, _matrix.M22).Length();
        }
        return MathF.Max(target.Width / source.Width * across, target.Height / source.Height * down);
    }

    /// <summary>Sets the colours to draw with. Returns false if nothing would be visible.</summary>
    private bool TrySetFillPaint(Texture texture, in Coloring coloring)
    {
        var tint = coloring.Tint * Tint;
        var alpha = tint.A * Alpha;
        if (alpha <= 0)
            return false;
        // For pictures, Skia uses only the alpha of the paint, so a tint needs a colour filter. Silhouettes are drawn in the paint's colour.
        if (texture.IsSilhouette)
            SetFillPaint(tint.WithAlpha(alpha), null);
        else
            SetFillPaint(new Color(0, 0, 0, alpha), _filters.Get(coloring with { Tint = tint }));
        return true;
    }
}
