using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Draws a <see cref="Visual"/>. The methods of this class are fast, because they only set canvas state that differs from the last visual's.
/// For anything that they don't support, use <see cref="Canvas"/> and <see cref="Paint"/>.
/// </summary>
/// <remarks>This file contains the state of the canvas and of the current visual. The other parts of the class draw shapes and sprites.</remarks>
public sealed partial class Painter
{
    /// <summary>Smooth scaling. Mipmaps aren't needed, because a <see cref="Texture"/> provides a copy of about the right size.</summary>
    public static readonly SKSamplingOptions SmoothSampling = new(SKFilterMode.Linear);

    private readonly SKPaint _paint = new();

    /// <summary>Paint for plain boxes and pictures. Set by <see cref="SetFillPaint"/>.</summary>
    private readonly CachedPaint _fillPaint = new();
    private readonly CpuRenderer _cpuRenderer = new();
    private SKCanvas _canvas = null!;

    /// <summary>True if Skia draws on the canvas with the CPU. False if it uses the GPU, or if the canvas has no pixels.</summary>
    private bool _drawsOnCpu;
    private Vector2 _screenSize;

    /// <summary>Transforms the visual's local space, with y pointing down, to screen pixels.</summary>
    private Matrix3x2 _matrix;

    /// <summary>Current matrix of the canvas. Null if it isn't known.</summary>
    private Matrix3x2? _canvasMatrix;

    /// <summary>Whether the visual is only moved and scaled on the screen, but not rotated, skewed or mirrored.</summary>
    private bool _isVisualUpright;

    /// <summary>Whether the visual has called <see cref="OpenCanvas"/>. The canvas then uses the visual's local space.</summary>
    private bool _isCanvasOpen;

    /// <summary>Whether <see cref="Paint"/> has been reset to its defaults for the current visual.</summary>
    private bool _isPaintReset;
    private HashBuilder _frameHash;

    /// <summary>Hash of everything drawn since the last call of <see cref="GetAndResetPartialFrameHash"/>.</summary>
    private HashBuilder _partialFrameHash;
    private ChangeTracker? _tracker;

    /// <summary>
    /// Number of times that <see cref="Canvas"/> was used. Added to the hash, so that visuals drawn with this property count as changed in each
    /// frame.
    /// </summary>
    private int _canvasAccessCount;

    /// <summary>
    /// Skia's canvas, in the visual's local space. Callers must undo all changes to its state, except to its matrix. The engine can't detect
    /// changes in what callers draw here, so frames that use this property are always redrawn completely.
    /// </summary>
    public SKCanvas Canvas
    {
        get
        {
            AddToHash(++_canvasAccessCount);
            _tracker?.AddDrawnArea(new SKRectI(0, 0, (int)_screenSize.X, (int)_screenSize.Y));
            return OpenCanvas();
        }
    }

    /// <summary>
    /// Like <see cref="Canvas"/>, but callers must report what they draw by calling <see cref="AddToHash{T}(in T)"/> and <see cref="AddDrawnArea"/>.
    /// </summary>
    internal SKCanvas OpenCanvas()
    {
        if (!_isCanvasOpen)
        {
            SetMatrix(_matrix);
            AddToHash(_matrix);
        }
        _isCanvasOpen = true;
        return _canvas;
    }

    /// <summary>Hash of everything drawn since <see cref="BeginFrame"/>. Two frames with the same hash look the same.</summary>
    internal ulong FrameHash
    {
        get
        {
            GetAndResetPartialFrameHash();
            return _frameHash.Value;
        }
    }

    /// <summary>Returns the hash of everything drawn since the last call, and adds it to <see cref="FrameHash"/>.</summary>
    internal ulong GetAndResetPartialFrameHash()
    {
        var part = _partialFrameHash.Value;
        if (part != 0)
            _frameHash.Add(part);
        _partialFrameHash = default;
        return part;
    }

    /// <summary>Adds a value to the frame's hash. Must be called for everything that affects how the picture looks.</summary>
    internal void AddToHash<T>(in T value) where T : unmanaged => _partialFrameHash.Add(value);
    internal void AddToHash<T>(in T? value) where T : unmanaged => _partialFrameHash.Add(value);
    internal void AddIdentityToHash(object? instance) => _partialFrameHash.AddIdentity(instance);

    /// <summary>Must be called for every area in which the visual draws, in local space. Only these areas are redrawn after a change.</summary>
    /// <param name="margin">How far the drawing may extend beyond the box.</param>
    internal void AddDrawnArea(SKRect box, float margin = 0)
    {
        if (_tracker is null)
            return;
        box.Inflate(margin, margin);
        AddDrawnScreenArea(_isVisualUpright ? ToScreen(box) : TransformBounds(box, _matrix));
    }

    /// <summary>Returns the bounding box of a transformed box.</summary>
    internal static SKRect TransformBounds(SKRect box, in Matrix3x2 transformation)
    {
        var (min, max) = new Box(new(box.Left, box.Top), new(box.Right, box.Bottom)).Transform(transformation);
        return new SKRect(min.X, min.Y, max.X, max.Y);
    }

    private void AddDrawnScreenArea(SKRect box)
    {
        if (_tracker is null)
            return;
        // Antialiased edges cover one more pixel. Clip to the screen, because coordinates far outside would overflow.
        box.Inflate(1, 1);
        if (box.IntersectsWith(new SKRect(0, 0, _screenSize.X, _screenSize.Y)))
            _tracker.AddDrawnArea(SKRectI.Ceiling(SKRect.Intersect(box, new SKRect(0, 0, _screenSize.X, _screenSize.Y)), true));
    }

    /// <summary>Antialiased paint, reset for each visual.</summary>
    public SKPaint Paint
    {
        get
        {
            if (!_isPaintReset)
            {
                _paint.Reset();
                _paint.IsAntialias = true;
                _isPaintReset = true;
            }
            return _paint;
        }
    }

    /// <summary>Alpha of the visual's tint, multiplied by the alpha of all groups that contain the visual.</summary>
    public float Alpha { get; internal set; }

    /// <summary>The visual's tint without its alpha. All colours of the visual are multiplied by it.</summary>
    public Color Tint { get; internal set; }

    /// <param name="frameNumber">Number of the frame. Must be the same for all parts of a frame that are drawn separately.</param>
    /// <param name="tracker">Records what is drawn where, if not null.</param>
    internal void BeginFrame(SKCanvas canvas, Vector2 screenSize, long frameNumber, ChangeTracker? tracker)
    {
        if (_canvas != canvas)
            _drawsOnCpu = canvas is not SKNoDrawCanvas && canvas.Surface is not null && canvas.Context is null;
        _canvas = canvas;
        _screenSize = screenSize;
        _canvasMatrix = null;
        _frameHash = default;
        _partialFrameHash = default;
        _tracker = tracker;
        if (_drawsOnCpu)
            _cpuRenderer.BeginFrame(canvas, screenSize, frameNumber);
        AddToHash(screenSize);
    }

    /// <summary>Prepares the painter for the next visual.</summary>
    /// <param name="toScreen">Transforms the visual's local space, with y pointing up, to screen pixels.</param>
    internal void BeginVisual(in Matrix3x2 toScreen, float alpha, Color tint)
    {
        if (_isCanvasOpen)
            _canvasMatrix = null;
        _isCanvasOpen = false;
        _isPaintReset = false;
        // Flip y, because Skia draws pictures and text upright only if y points down.
        _matrix = toScreen with { M21 = -toScreen.M21, M22 = -toScreen.M22 };
        _isVisualUpright = IsUpright(_matrix);
        Alpha = alpha * tint.A;
        Tint = tint.WithAlpha(1);
    }

    /// <summary>
    /// Applies an additional transformation to the current visual, in coordinates with y pointing down. Must be called before the visual draws anything.
    /// </summary>
    internal void Transform(in Matrix3x2 transformation)
    {
        AddToHash(transformation);
        _matrix = transformation * _matrix;
        _isVisualUpright = IsUpright(_matrix);
    }

    private void SetFillPaint(Color color, SKColorFilter? filter)
    {
        var skiaColor = color.SkiaColor;
        AddToHash(skiaColor);
        AddIdentityToHash(filter);
        _fillPaint.Color = skiaColor;
        _fillPaint.Filter = filter;
    }

    private static bool IsUpright(in Matrix3x2 matrix) => matrix is { M12: 0, M21: 0, M11: > 0, M22: > 0 };

    /// <summary>Must be called after the canvas was restored to an earlier state, as that changes its matrix.</summary>
    internal void InvalidateMatrix() => _canvasMatrix = null;

    private void SetMatrix(in Matrix3x2 matrix)
    {
        if (_canvasMatrix == matrix)
            return;
        _canvasMatrix = matrix;
        _canvas.SetMatrix(new SKMatrix(matrix.M11, matrix.M21, matrix.M31, matrix.M12, matrix.M22, matrix.M32, 0, 0, 1));
    }

    /// <summary>
    /// Prepares the canvas for drawing in a box. If possible, converts the box to screen pixels, so that the matrix of the canvas stays the same for all
    /// visuals. This is impossible for rotated visuals, and after a call of <see cref="OpenCanvas"/>. Returns false if the converted box is off screen.
    /// </summary>
    private bool TryPrepareDrawing(ref SKRect box)
    {
        if (_isCanvasOpen || !_isVisualUpright)
        {
            if (!_isCanvasOpen)
            {
                SetMatrix(_matrix);
                AddToHash(_matrix);
            }
            AddDrawnArea(box);
            return true;
        }
        SetMatrix(Matrix3x2.Identity);
        box = ToScreen(box);
        if (box.Right <= 0 || box.Bottom <= 0 || box.Left >= _screenSize.X || box.Top >= _screenSize.Y)
            return false;
        AddDrawnScreenArea(box);
        return true;
    }

    /// <summary>Converts a box from local space to screen pixels. Only for visuals that are neither rotated nor skewed.</summary>
    private SKRect ToScreen(SKRect box) => new(box.Left * _matrix.M11 + _matrix.M31, box.Top * _matrix.M22 + _matrix.M32,
        box.Right * _matrix.M11 + _matrix.M31, box.Bottom * _matrix.M22 + _matrix.M32);
}
