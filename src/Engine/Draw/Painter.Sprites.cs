using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>How the colours of a sprite are changed.</summary>
/// <param name="Tint">Multiplied with its own.</param>
/// <param name="HueTurn">Degrees on the colour wheel.</param>
public readonly record struct Coloring(Color Tint, float HueTurn = 0, bool Grey = false);

public sealed partial class Painter
{
    private readonly SKPaint _ink = new() { IsAntialias = true };
    private readonly ColorFilters _filters = new();
    private SKColorF _inkColor = SKColors.Black;
    private SKColorFilter? _inkFilter;
    private bool _inkHard;

    public void DrawSprite(Sprite sprite, SKRect target, Color tint) => DrawSprite(sprite, target, new Coloring(tint));

    public void DrawSprite(Sprite sprite, SKRect target, in Coloring coloring)
    {
        if (SetInk(sprite.Texture, coloring))
            Draw(sprite.Texture, sprite.Source, target);
    }

    /// <summary>Turned around its middle, counter-clockwise.</summary>
    public void DrawSprite(Sprite sprite, Vector2 middle, Vector2 size, float degrees, in Coloring coloring)
    {
        var target = SKRect.Create(middle.X - size.X / 2, middle.Y - size.Y / 2, size.X, size.Y);
        if (degrees == 0)
        {
            DrawSprite(sprite, target, coloring);
            return;
        }
        if (!SetInk(sprite.Texture, coloring))
            return;
        var (matrix, upright, open) = (_matrix, _upright, _open);
        _matrix = Matrix3x2.CreateRotation(-degrees * MathF.PI / 180, middle) * matrix;
        (_upright, _open) = (false, false);
        Draw(sprite.Texture, sprite.Source, target);
        (_matrix, _upright, _open) = (matrix, upright, open);
        if (open)
            SetMatrix(matrix);
    }

    /// <summary>Stretched, but for its borders.</summary>
    /// <param name="borders">Makes them broader or thinner than the sprite has them.</param>
    public void DrawSliced(Sprite sprite, SKRect target, in Coloring coloring, float borders = 1)
    {
        if (sprite.Slices == default)
        {
            DrawSprite(sprite, target, coloring);
            return;
        }
        if (!SetInk(sprite.Texture, coloring))
            return;
        var (source, slices) = (sprite.Source, sprite.Slices);
        // Too small for its borders, it is all border.
        var fit = borders * MathF.Min(1, MathF.Min(target.Width / (borders * (slices.Left + slices.Right)),
            target.Height / (borders * (slices.Top + slices.Bottom))));
        Span<float> fromX = [source.Left, source.Left + slices.Left * sprite.PixelsPerUnit,
            source.Right - slices.Right * sprite.PixelsPerUnit, source.Right];
        Span<float> fromY = [source.Top, source.Top + slices.Top * sprite.PixelsPerUnit,
            source.Bottom - slices.Bottom * sprite.PixelsPerUnit, source.Bottom];
        // Borders without a middle between them have to meet.
        var fitX = fromX[2] - fromX[1] < 0.5f ? target.Width / (slices.Left + slices.Right) : fit;
        var fitY = fromY[2] - fromY[1] < 0.5f ? target.Height / (slices.Top + slices.Bottom) : fit;
        Span<float> toX = [target.Left, SnapX(target.Left + slices.Left * fitX), SnapX(target.Right - slices.Right * fitX), target.Right];
        Span<float> toY = [target.Top, SnapY(target.Top + slices.Top * fitY), SnapY(target.Bottom - slices.Bottom * fitY), target.Bottom];
        // Turned, its parts can't meet on whole pixels: two soft edges would let the background shine through.
        SetHard(!_upright);
        // One size for all parts: the fixed borders decide.
        var scale = PixelsPerPixel(SKRect.Create(sprite.PixelsPerUnit, sprite.PixelsPerUnit), SKRect.Create(fit, fit));
        for (var y = 0; y < 3; y++)
            for (var x = 0; x < 3; x++)
            {
                // Much stretched, the middle would smear its neighbours' pixels over its edge.
                var (insetX, insetY) = (Inset(fromX, x), Inset(fromY, y));
                var part = new SKRect(fromX[x] + insetX, fromY[y] + insetY, fromX[x + 1] - insetX, fromY[y + 1] - insetY);
                if (toX[x + 1] > toX[x] && toY[y + 1] > toY[y] && !part.IsEmpty)
                    Draw(sprite.Texture, part, new SKRect(toX[x], toY[y], toX[x + 1], toY[y + 1]), scale);
            }
        SetHard(false);
    }

    private static float Inset(Span<float> cuts, int part) => part == 1 ? MathF.Min(0.5f, (cuts[2] - cuts[1]) / 4) : 0;

    private float SnapX(float x) => _upright ? (MathF.Round(x * _matrix.M11 + _matrix.M31) - _matrix.M31) / _matrix.M11 : x;
    private float SnapY(float y) => _upright ? (MathF.Round(y * _matrix.M22 + _matrix.M32) - _matrix.M32) / _matrix.M22 : y;

    private void Draw(Texture texture, SKRect source, SKRect target) => Draw(texture, source, target, PixelsPerPixel(source, target), isWhole: true);

    private void Draw(Texture texture, SKRect source, SKRect target, float scale, bool isWhole = false)
    {
        if (texture.At(scale, ref source, isWhole) is { } image)
            Draw(image, source, target);
    }

    private void Draw(SKImage image, SKRect source, SKRect target)
    {
        if (!ToPixels(ref target))
            return;
        NoteThing(image);
        Note(source);
        Note(target);
        if (_byProcessor)
            DrawByProcessor(image, source, target, inPixels: !_open && _upright);
        else
            _canvas.DrawImage(image, source, target, Smooth, _ink);
    }

    /// <summary>How many pixels of the screen one pixel of a picture takes.</summary>
    private float PixelsPerPixel(SKRect source, SKRect target)
    {
        var (across, down) = _upright ? (_matrix.M11, _matrix.M22)
            : (new Vector2(_matrix.M11, _matrix.M12).Length(), new Vector2(_matrix.M21, _matrix.M22).Length());
        return MathF.Max(target.Width / source.Width * across, target.Height / source.Height * down);
    }

    private bool SetInk(Texture texture, in Coloring coloring) => SetInk(texture.IsSilhouette, coloring);

    /// <summary>Sets the ink; false if nothing would be seen.</summary>
    private bool SetInk(bool silhouette, in Coloring coloring)
    {
        var tint = coloring.Tint * Shade;
        var alpha = tint.A * Alpha;
        if (alpha <= 0)
            return false;
        // A picture takes only the alpha of its paint: its colours have to be filtered. A silhouette takes all of it.
        if (silhouette)
            SetInk(tint.WithAlpha(alpha), null);
        else
            SetInk(new Color(0, 0, 0, alpha), _filters.Get(coloring with { Tint = tint }));
        return true;
    }

    private void SetInk(Color color, SKColorFilter? filter)
    {
        var wanted = color.Skia;
        Note(wanted);
        NoteThing(filter);
        if (wanted != _inkColor)
            _ink.ColorF = _inkColor = wanted;
        if (filter != _inkFilter)
            _ink.ColorFilter = _inkFilter = filter;
    }

    private void SetHard(bool hard)
    {
        if (hard != _inkHard)
            _ink.IsAntialias = !(_inkHard = hard);
    }
}
