using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// The one eye on the world: upright, with a height of twice its <see cref="Size"/>. A point on the screen is in pixels from
/// the upper left, a point in the view goes from 0,0 (lower left) to 1,1.
/// </summary>
public sealed class Camera(App app)
{
    private Vector2 _position;
    private float _size = 5;
    private Vector2 _screen = new(621, 1344);

    public Vector2 Position
    {
        get => _position;
        set => Change(ref _position, value);
    }

    /// <summary>Half of what it sees from top to bottom.</summary>
    public float Size
    {
        get => _size;
        set => Change(ref _size, value);
    }

    /// <summary>Pixels of the window or picture.</summary>
    public Vector2 Screen
    {
        get => _screen;
        set => Change(ref _screen, Vector2.Max(value, Vector2.One));
    }

    /// <summary>What stands behind all things.</summary>
    public Color Background { get; set; } = Color.Black;

    /// <summary>Width by height.</summary>
    public float Aspect => _screen.X / _screen.Y;
    public Vector2 ViewSize => new(2 * _size * Aspect, 2 * _size);
    public Box View => Box.Around(_position, ViewSize);

    /// <summary>After any change of what it sees: resize, zoom or move.</summary>
    public event Action? Changed;

    public Vector2 ScreenToWorld(Vector2 pixels) => ViewToWorld(new Vector2(pixels.X / _screen.X, 1 - pixels.Y / _screen.Y));
    public Vector2 WorldToScreen(Vector2 world)
    {
        var view = WorldToView(world);
        return new Vector2(view.X, 1 - view.Y) * _screen;
    }

    public Vector2 ViewToWorld(Vector2 view) => _position + (view - new Vector2(0.5f)) * ViewSize;
    public Vector2 WorldToView(Vector2 world) => (world - _position) / ViewSize + new Vector2(0.5f);

    /// <summary>From the world to pixels, y turned downwards.</summary>
    internal Matrix3x2 ToScreen
    {
        get
        {
            var scale = _screen.Y / (2 * _size);
            return Matrix3x2.CreateTranslation(-_position) * Matrix3x2.CreateScale(scale, -scale)
                * Matrix3x2.CreateTranslation(_screen / 2);
        }
    }

    /// <summary>The view in units of the design: as wide as the design on narrow windows, as high on broad ones.</summary>
    public Vector2 CanvasSize
    {
        get
        {
            var (width, height) = app.Options.Canvas;
            return Aspect <= width / height ? new Vector2(width, width / Aspect) : new Vector2(height * Aspect, height);
        }
    }

    /// <summary>How many pixels a unit of the design takes.</summary>
    internal float PixelsPerUnit => _screen.X / CanvasSize.X;

    /// <summary>A point of the canvas counts from its lower left corner.</summary>
    public Vector2 CanvasToWorld(Vector2 point) => ViewToWorld(point / CanvasSize);
    public Vector2 WorldToCanvas(Vector2 world) => WorldToView(world) * CanvasSize;

    private void Change<T>(ref T field, T value) where T : struct, IEquatable<T>
    {
        if (field.Equals(value))
            return;
        field = value;
        app.Scenes.ViewChanged();
        Changed?.Invoke();
    }
}
