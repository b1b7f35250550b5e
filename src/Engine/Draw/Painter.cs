using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// What a visual draws with. Its own methods are the cheap way: they ask the canvas only for what has changed since the last
/// visual. For all else there are a canvas whose matrix is set, and a fresh paint.
/// </summary>
public sealed partial class Painter
{
    /// <summary>Textures bring copies of the right size, so nothing finer is needed.</summary>
    public static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear);

    private readonly SKPaint _paint = new();
    private SKCanvas _canvas = null!;
    private Vector2 _screen;

    /// <summary>From the visual's own space to pixels.</summary>
    private Matrix3x2 _matrix;
    private Matrix3x2? _set;
    private bool _upright, _open, _freshPaint;
    private Fingerprint _drawn, _own;
    private Trace? _trace;
    private int _untold;

    /// <summary>
    /// The visual's space in pixels, ready to use. Whatever is changed here must be undone, but for the matrix. Nobody can tell
    /// what is drawn on it, so while it is used no frame counts as unchanged.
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

    /// <summary>The same for those who <see cref="Note"/> what they draw.</summary>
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

    /// <summary>One number for all that was drawn since <see cref="Begin"/>: the same picture has the same.</summary>
    internal ulong Drawn
    {
        get
        {
            EndPart();
            return _drawn.Value;
        }
    }

    /// <summary>One number for all that was drawn since the last call.</summary>
    internal ulong EndPart()
    {
        var part = _own.Value;
        if (part != 0)
            _drawn.Add(part);
        _own = default;
        return part;
    }

    /// <summary>To be told of everything that decides how the picture looks.</summary>
    internal void Note<T>(in T value) where T : unmanaged => _own.Add(value);
    internal void Note<T>(in T? value) where T : unmanaged => _own.Add(value);
    internal void NoteThing(object? thing) => _own.AddThing(thing);

    /// <summary>To be told of every place that is drawn in, in the visual's own space.</summary>
    /// <param name="around">How far the drawing may reach beyond it.</param>
    internal void Touch(SKRect box, float around = 0)
    {
        if (_trace is null)
            return;
        box.Inflate(around, around);
        TouchPixels(_upright ? ToScreen(box) : Around(box, _matrix));
    }

    /// <summary>The upright box around one that is turned or bent.</summary>
    internal static SKRect Around(SKRect box, in Matrix3x2 change)
    {
        var (min, max) = new Box(new(box.Left, box.Top), new(box.Right, box.Bottom)).Transform(change);
        return new SKRect(min.X, min.Y, max.X, max.Y);
    }

    private void TouchPixels(SKRect box)
    {
        if (_trace is null)
            return;
        // Soft edges reach a pixel further. What lies far outside would leave the numbers.
        box.Inflate(1, 1);
        if (box.IntersectsWith(new SKRect(0, 0, _screen.X, _screen.Y)))
            _trace.Touch(SKRectI.Ceiling(SKRect.Intersect(box, new SKRect(0, 0, _screen.X, _screen.Y)), true));
    }

    /// <summary>As new for each visual, and smooth at the edges.</summary>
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

    /// <summary>What the branch above and the visual's own tint let through.</summary>
    public float Alpha { get; internal set; }

    /// <summary>The rest of the visual's tint: every colour is multiplied by it.</summary>
    public Color Shade { get; internal set; }

    /// <param name="frame">Counts on.</param>
    /// <param name="trace">Is told of all that is drawn where.</param>
    internal void Begin(SKCanvas canvas, Vector2 screen, long frame, Trace? trace)
    {
        (_canvas, _screen, _set, _drawn, _own, _trace) = (canvas, screen, null, default, default, trace);
        BeginCopies(frame);
        Note(screen);
    }

    /// <summary>Turns to the next visual.</summary>
    /// <param name="toScreen">From its own space, with y upwards, to pixels.</param>
    internal void Next(in Matrix3x2 toScreen, float alpha, Color tint)
    {
        if (_open)
            _set = null;
        (_open, _freshPaint) = (false, false);
        // Pictures and text stand upright where y grows downwards.
        _matrix = toScreen with { M21 = -toScreen.M21, M22 = -toScreen.M22 };
        _upright = IsUpright(_matrix);
        Alpha = alpha * tint.A;
        Shade = tint.WithAlpha(1);
    }

    /// <summary>Draws all that follows, until the next visual, in a changed space. Y grows downwards in both.</summary>
    internal void Transform(in Matrix3x2 change)
    {
        Note(change);
        _matrix = change * _matrix;
        _upright = IsUpright(_matrix);
    }

    private static bool IsUpright(in Matrix3x2 matrix) => matrix is { M12: 0, M21: 0, M11: > 0, M22: > 0 };

    /// <summary>The canvas has been restored to some older state.</summary>
    internal void ForgetMatrix() => _set = null;

    private void SetMatrix(in Matrix3x2 matrix)
    {
        if (_set == matrix)
            return;
        _set = matrix;
        _canvas.SetMatrix(new SKMatrix(matrix.M11, matrix.M21, matrix.M31, matrix.M12, matrix.M22, matrix.M32, 0, 0, 1));
    }

    /// <summary>Where the canvas can be left alone, a box is turned into pixels here.</summary>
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

    /// <summary>Only for what stands upright.</summary>
    private SKRect ToScreen(SKRect box) => new(box.Left * _matrix.M11 + _matrix.M31, box.Top * _matrix.M22 + _matrix.M32,
        box.Right * _matrix.M11 + _matrix.M31, box.Bottom * _matrix.M22 + _matrix.M32);
}
