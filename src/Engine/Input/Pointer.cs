using System.Numerics;

namespace Morvane.Engine;

/// <summary>The pointer at one moment.</summary>
/// <param name="World">Its place in the world.</param>
/// <param name="Moved">How far it went in the world since the last event of the same kind.</param>
public readonly record struct Touch(Vector2 World, Vector2 Moved)
{
    /// <summary>The press ended without a tap: it became a drag, or its target went away.</summary>
    public bool Cancelled { get; init; }
}

/// <summary>A behaviour that answers presses on its object or on anything below it.</summary>
public interface IPointerTarget
{
    void Press(in Touch touch) { }

    /// <summary>Always comes to what took the press, wherever the pointer is by then.</summary>
    void Release(in Touch touch) { }

    /// <summary>Released over the thing that was pressed.</summary>
    void Tap(in Touch touch) { }

    /// <summary>Only while the button is down, as on a touch screen.</summary>
    void Enter(in Touch touch) { }
    void Exit(in Touch touch) { }
}

/// <summary>A behaviour that can be dragged: it takes over the press once the pointer has gone far enough.</summary>
public interface IDragTarget
{
    void DragBegin(in Touch touch) { }
    void Drag(in Touch touch);
    void DragEnd(in Touch touch) { }
}

public interface IWheelTarget
{
    void Wheel(Vector2 steps);
}

/// <summary>Mouse or finger: finds what lies under it and tells it. Positions are pixels of the window.</summary>
public sealed class Pointer(App app)
{
    /// <summary>How far, in design units, a press may move before it becomes a drag.</summary>
    public float DragDistance { get; set; } = 24;

    private IPointerTarget? _pressed, _inside;
    private IDragTarget? _dragged;
    private Vector2 _start, _last;

    public bool Down { get; private set; }
    public Vector2 World => app.Camera.ScreenToWorld(Screen);
    public Vector2 Screen { get; private set; }

    /// <summary>Off: nothing is told of new presses.</summary>
    public bool Enabled { get; set; } = true;

    public void Press(Vector2 pixels)
    {
        Screen = pixels;
        if (Down || !Enabled)
            return;
        Down = true;
        app.Drawing.Collect();
        _start = _last = World;
        _pressed = Target<IPointerTarget>();
        var touch = new Touch(World, Vector2.Zero);
        SetInside(_pressed, touch);
        _pressed?.Press(touch);
    }

    public void Move(Vector2 pixels)
    {
        Screen = pixels;
        if (!Down)
            return;
        var touch = Next();
        if (_dragged is not null)
        {
            if (Living(_dragged))
                _dragged.Drag(touch);
            return;
        }
        app.Drawing.Collect();
        var unit = app.Camera.ViewSize.X / Math.Max(app.Options.Canvas.Width, 1);
        if (Vector2.Distance(World, _start) > DragDistance * unit && DragTarget() is { } drag)
        {
            SetInside(null, touch);
            if (Living(_pressed))
                _pressed.Release(touch with { Cancelled = true });
            _pressed = null;
            _dragged = drag;
            drag.DragBegin(new Touch(_start, Vector2.Zero));
            drag.Drag(touch with { Moved = World - _start });
            return;
        }
        SetInside(Target<IPointerTarget>(), touch);
    }

    public void Release(Vector2 pixels)
    {
        Screen = pixels;
        if (!Down)
            return;
        Down = false;
        var touch = Next();
        if (_dragged is { } dragged)
        {
            _dragged = null;
            if (Living(dragged))
                dragged.DragEnd(touch);
            return;
        }
        var pressed = _pressed;
        _pressed = null;
        app.Drawing.Collect();
        var over = Target<IPointerTarget>();
        if (Living(pressed))
        {
            pressed.Release(touch);
            if (over == pressed && Living(pressed))
                pressed.Tap(touch);
        }
        SetInside(null, touch);
    }

    /// <summary>Ends a press without a tap: the window lost the pointer or went away.</summary>
    public void Cancel()
    {
        if (!Down)
            return;
        Down = false;
        var touch = new Touch(World, Vector2.Zero) { Cancelled = true };
        if (Living(_dragged))
            _dragged.DragEnd(touch);
        if (Living(_pressed))
            _pressed.Release(touch);
        (_dragged, _pressed) = (null, null);
        SetInside(null, touch);
    }

    public void Wheel(Vector2 pixels, Vector2 steps)
    {
        Screen = pixels;
        app.Drawing.Collect();
        Target<IWheelTarget>()?.Wheel(steps);
    }

    private T? Target<T>() where T : class => app.Drawing.At(World)?.Object.GetInParents<T>();

    /// <summary>What was pressed decides what is dragged, even if the pointer has left it.</summary>
    private IDragTarget? DragTarget() => app.Drawing.At(_start)?.Object.GetInParents<IDragTarget>();

    private Touch Next()
    {
        var touch = new Touch(World, World - _last);
        _last = World;
        return touch;
    }

    private void SetInside(IPointerTarget? target, in Touch touch)
    {
        if (target == _inside)
            return;
        if (Living(_inside))
            _inside.Exit(touch);
        _inside = target;
        _inside?.Enter(touch);
    }

    private static bool Living([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] object? target) =>
        target is Behaviour { Destroyed: false };
}
