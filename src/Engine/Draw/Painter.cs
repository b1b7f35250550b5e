using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Draws a <see cref="Visual"/>. The methods of this class are fast, because they only change canvas state that differs from that of the last
/// visual. Use <see cref="Canvas"/> and <see cref="Paint"/> for everything that they don't offer.
/// </summary>
public sealed partial class Painter
{
    /// <summary>Smooth scaling. Mipmaps aren't needed, because a <see cref="Texture"/> provides a copy of about the right size.</summary>
    public static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear);

    private readonly SKPaint _paint = new();
    private SKCanvas _canvas = null!;
    private Vector2 _screen;

    /// <summary>Transforms the visual's local space to screen pixels.</summary>
    private Matrix3x2 _matrix;
    private Matrix3x2? _set;
    private bool _upright, _open, _freshPaint;
    private Fingerprint _drawn, _own;
    private Trace? _trace;
    private int _untold;

    /// <summary>
    /// Skia's canvas, in the visual's local space. Callers must undo all changes to its state except to its matrix. The engine can't tell whether
    /// such drawings have changed, so frames that use this property are always redrawn completely.
    /// </summary>
    public SKCanvas Canvas
    {
        get
        {
            Note(++_untold);
            _trace?.Touch(new SKRectI(0, 0, (int)_screen.X, (int)_screen.Y));
            return Open();
        }
    }

    /// <summary>Like <see cref="Canvas"/>, but callers must report what they draw by <see cref="Note{T}(in T)"/> and <see cref="Touch"/>.</summary>
    internal SKCanvas Open()
    {
        if (!_open)
        {
            SetMatrix(_matrix);
            Note(_matrix);
        }
        _open = true;
        return _canvas;
    }

    /// <summary>Hash of everything drawn since <see cref="Begin"/>. Equal pictures have equal hashes.</summary>
    internal ulong Drawn
    {
        get
        {
            EndPart();
            return _drawn.Value;
        }
    }

    /// <summary>Returns the hash of everything drawn since the last call.</summary>
    internal ulong EndPart()
    {
        var part = _own.Value;
        if (part != 0)
            _drawn.Add(part);
        _own = default;
        return part;
    }

    /// <summary>Adds a value to the frame's hash. Must be called for everything that affects how the picture looks.</summary>
    internal void Note<T>(in T value) where T : unmanaged => _own.Add(value);
    internal void Note<T>(in T? value) where T : unmanaged => _own.Add(value);
    internal void NoteThing(object? thing) => _own.AddThing(thing);

    /// <summary>Must be called for every area on which the visual draws, in its local space. Other areas aren't redrawn.</summary>
    /// <param name="around">How far the drawing may extend beyond the box.</param>
    internal void Touch(SKRect box, float around = 0)
    {
        if (_trace is null)
            return;
        box.Inflate(around, around);
        TouchPixels(_upright ? ToScreen(box) : Around(box, _matrix));
    }

    /// <summary>Bounding box of a box after a transformation, such as a rotation.</summary>
    internal static SKRect Around(SKRect box, in Matrix3x2 change)
    {
        var (min, max) = new Box(new(box.Left, box.Top), new(box.Right, box.Bottom)).Transform(change);
        return new SKRect(min.X, min.Y, max.X, max.Y);
    }

    private void TouchPixels(SKRect box)
    {
        if (_trace is null)
            return;
        // Antialiased edges cover one more pixel. Clip to the screen, because coordinates far outside would overflow.
        box.Inflate(1, 1);
        if (box.IntersectsWith(new SKRect(0, 0, _screen.X, _screen.Y)))
            _trace.Touch(SKRectI.Ceiling(SKRect.Intersect(box, new SKRect(0, 0, _screen.X, _screen.Y)), true));
    }

    /// <summary>Antialiased paint, reset for each visual.</summary>
    public SKPaint Paint
    {
        get
        {
            if (!_freshPaint)
            {
                _paint.Reset();
                _paint.IsAntialias = true;
                _freshPaint = true;
            }
            return _paint;
        }
    }

    /// <summary>Alpha of the groups around the visual, multiplied by the alpha of its tint.</summary>
    public float Alpha { get; internal set; }

    /// <summary>The visual's tint without its alpha. All colours of the visual are multiplied by it.</summary>
    public Color Shade { get; internal set; }

    /// <param name="frame">Ascending frame number.</param>
    /// <param name="trace">Records what is drawn where, if not null.</param>
    internal void Begin(SKCanvas canvas, Vector2 screen, long frame, Trace? trace)
    {
        (_canvas, _screen, _set, _drawn, _own, _trace) = (canvas, screen, null, default, default, trace);
        BeginCopies(frame);
        Note(screen);
    }

    /// <summary>Starts the next visual.</summary>
    /// <param name="toScreen">Transforms the visual's local space, with y pointing up, to screen pixels.</param>
    internal void Next(in Matrix3x2 toScreen, float alpha, Color tint)
    {
        if (_open)
            _set = null;
        (_open, _freshPaint) = (false, false);
        // Flip y, because Skia draws pictures and text upright only if y points down.
        _matrix = toScreen with { M21 = -toScreen.M21, M22 = -toScreen.M22 };
        _upright = IsUpright(_matrix);
        Alpha = alpha * tint.A;
        Shade = tint.WithAlpha(1);
    }

    /// <summary>Applies an additional transformation until the next visual. It is for coordinates with y pointing down.</summary>
    internal void Transform(in Matrix3x2 change)
    {
        Note(change);
        _matrix = change * _matrix;
        _upright = IsUpright(_matrix);
    }

    private static bool IsUpright(in Matrix3x2 matrix) => matrix is { M12: 0, M21: 0, M11: > 0, M22: > 0 };

    /// <summary>Must be called after the canvas was restored to an earlier state, as that changes its matrix.</summary>
    internal void ForgetMatrix() => _set = null;

    private void SetMatrix(in Matrix3x2 matrix)
    {
        if (_set == matrix)
            return;
        _set = matrix;
        _canvas.SetMatrix(new SKMatrix(matrix.M11, matrix.M21, matrix.M31, matrix.M12, matrix.M22, matrix.M32, 0, 0, 1));
    }

    /// <summary>Converts a box to screen pixels if this avoids a change of the canvas's matrix. Returns false if the box is off screen.</summary>
    private bool ToPixels(ref SKRect box)
    {
        if (_open || !_upright)
        {
            if (!_open)
            {
                SetMatrix(_matrix);
                Note(_matrix);
            }
            Touch(box);
            return true;
        }
        SetMatrix(Matrix3x2.Identity);
        box = ToScreen(box);
        if (box.Right <= 0 || box.Bottom <= 0 || box.Left >= _screen.X || box.Top >= _screen.Y)
            return false;
        TouchPixels(box);
        return true;
    }

    /// <summary>Converts a box from local space to screen pixels. Only for visuals that are neither rotated nor skewed.</summary>
    private SKRect ToScreen(SKRect box) => new(box.Left * _matrix.M11 + _matrix.M31, box.Top * _matrix.M22 + _matrix.M32,
        box.Right * _matrix.M11 + _matrix.M31, box.Bottom * _matrix.M22 + _matrix.M32);
}
