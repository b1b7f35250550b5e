using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// The app's only camera. It can be moved and zoomed, but not rotated. Screen coordinates are pixels from the upper left corner. View coordinates go
/// from (0, 0) in the lower left corner to (1, 1) in the upper right.
/// </summary>
public sealed class Camera(App app)
{
    private Vector2 _position;
    private float _halfHeight = 5;
    private Vector2 _screenSize = new(621, 1344);

    public Vector2 Position
    {
        get => _position;
        set => SetField(ref _position, value);
    }

    /// <summary>Half the height of the view, in world units.</summary>
    public float HalfHeight
    {
        get => _halfHeight;
        set => SetField(ref _halfHeight, value);
    }

    /// <summary>Size of the render target (the window or an image) in pixels.</summary>
    public Vector2 ScreenSize
    {
        get => _screenSize;
        set => SetField(ref _screenSize, Vector2.Max(value, Vector2.One));
    }

    /// <summary>Colour behind all visuals.</summary>
    public Color BackgroundColor { get; set; } = Color.Black;

    /// <summary>Width divided by height.</summary>
    public float AspectRatio => _screenSize.X / _screenSize.Y;
    public Vector2 ViewSize => new(2 * _halfHeight * AspectRatio, 2 * _halfHeight);
    public Box ViewBounds => Box.FromCentre(_position, ViewSize);

    /// <summary>Raised when the camera is moved or zoomed, and when the window is resized.</summary>
    public event Action? Changed;

    public Vector2 ScreenToWorld(Vector2 pixels) => ViewToWorld(new Vector2(pixels.X / _screenSize.X, 1 - pixels.Y / _screenSize.Y));
    public Vector2 WorldToScreen(Vector2 world)
    {
        var view = WorldToView(world);
        return new Vector2(view.X, 1 - view.Y) * _screenSize;
    }

    public Vector2 ViewToWorld(Vector2 view) => _position + (view - new Vector2(0.5f)) * ViewSize;
    public Vector2 WorldToView(Vector2 world) => (world - _position) / ViewSize + new Vector2(0.5f);

    /// <summary>Transforms world space to screen pixels, with y pointing down.</summary>
    internal Matrix3x2 WorldToScreenMatrix
    {
        get
        {
            var scale = _screenSize.Y / (2 * _halfHeight);
            return Matrix3x2.CreateTranslation(-_position) * Matrix3x2.CreateScale(scale, -scale)
                * Matrix3x2.CreateTranslation(_screenSize / 2);
        }
    }

    /// <summary>Size of the view in design units. Narrow windows always show the design's full width, wide ones its full height.</summary>
    public Vector2 CanvasSize
    {
        get
        {
            var (width, height) = app.Options.MinCanvasSize;
            return AspectRatio <= width / height ? new Vector2(width, width / AspectRatio) : new Vector2(height * AspectRatio, height);
        }
    }

    /// <summary>Screen pixels per design unit.</summary>
    internal float PixelsPerDesignUnit => _screenSize.X / CanvasSize.X;

    /// <summary>Converts a canvas position to world space. Canvas positions are in design units from the lower left corner of the view.</summary>
    public Vector2 CanvasToWorld(Vector2 point) => ViewToWorld(point / CanvasSize);
    public Vector2 WorldToCanvas(Vector2 world) => WorldToView(world) * CanvasSize;

    private void SetField<T>(ref T field, T value) where T : struct, IEquatable<T>
    {
        if (field.Equals(value))
            return;
        field = value;
        app.Scenes.OnViewChanged();
        Changed?.Invoke();
    }
}
