using System.Numerics;

namespace Morvane.Engine;

/// <summary>State of the pointer during an event.</summary>
/// <param name="World">Position in the world.</param>
/// <param name="Moved">Movement in the world since the last event of the same kind.</param>
public readonly record struct Touch(Vector2 World, Vector2 Moved)
{
    /// <summary>True if the press was interrupted, e.g. because it became a drag or the window lost the pointer.</summary>
    public bool Cancelled { get; init; }
}

/// <summary>Shape of the mouse cursor. A hand shows that the object under it can be pressed.</summary>
public enum Cursor { Arrow, Hand, Text }

/// <summary>Receives presses on its object and on everything below it. If an object has several targets, all of them are called.</summary>
public interface IPointerTarget
{
    void Press(in Touch touch) { }

    /// <summary>Always called after <see cref="Press"/>, wherever the pointer is by then.</summary>
    void Release(in Touch touch) { }

    /// <summary>Called if the pointer is released over the object that was pressed.</summary>
    void Tap(in Touch touch) { }

    /// <summary>Called when the pointer is pressed on the object, or moves onto it while pressed. Not called for a hovering mouse.</summary>
    void Enter(in Touch touch) { }
    void Exit(in Touch touch) { }

    /// <summary>Called when the mouse moves onto the object or leaves it with no button down. Never called for fingers.</summary>
    void Hover(bool over) { }

    /// <summary>Whether the second press of a double click counts even if something else was there at the first press.</summary>
    bool TakesSecondClicks => false;

    /// <summary>Shape of the mouse cursor while it is over the object.</summary>
    Cursor Cursor => Cursor.Arrow;
}

/// <summary>A behaviour that can be dragged. It takes over a press as soon as the pointer has moved far enough.</summary>
public interface IDragTarget
{
    /// <summary>Called for each press on the object. Returns true if the press only stops a motion, e.g. of a list, and does nothing else.</summary>
    bool Catch(in Touch touch) => false;

    /// <summary>Whether the object can be dragged in this direction. If not, the next drag target above it in the tree is asked.</summary>
    bool Follows(Vector2 direction) => true;
    void DragBegin(in Touch touch) { }
    void Drag(in Touch touch);
    void DragEnd(in Touch touch) { }
}

/// <summary>Mouse or finger. Finds the object under the pointer and calls its behaviours. Screen positions are in pixels of the window.</summary>
public sealed class Pointer(App app)
{
    /// <summary>Maximum seconds between the two clicks of a double click, as in common operating systems.</summary>
    public const float DoubleClick = 0.5f;

    /// <summary>How far the pointer may move, in design units, before a press becomes a drag.</summary>
    public float DragDistance { get; set; } = 24;

    /// <summary>Object under the pointer when it was pressed. This object decides what is dragged, even if the pointer has left it since.</summary>
    private SceneObject? _hit;
    private SceneObject? _pressed, _inside, _hovered;
    private IDragTarget? _dragged;
    private Vector2 _start, _last;

    /// <summary>Position of the last press, and seconds since it ended.</summary>
    private (Vector2 At, float Ago) _lastPress = (default, DoubleClick);

    /// <summary>Objects at or near the last press. They accept a second press, as players who just miss a button click again at once.</summary>
    private readonly List<SceneObject> _seen = [];

    /// <summary>Actual position of the mouse while a key presses a button and the pointer is placed on that button. Otherwise null.</summary>
    private Vector2? _away;

    private enum Event { Press, Release, Tap, Enter, Exit, HoverBegin, HoverEnd }

    public bool Down { get; private set; }

    /// <summary>Seconds since the app was started. They also count while the game is paused for an ad, because the ad can be pressed.</summary>
    internal double Seconds { get; private set; }

    /// <summary>Whether the press has become a drag.</summary>
    internal bool Drags => _dragged is not null;

    public Vector2 World => app.Camera.ScreenToWorld(Screen);
    public Vector2 Screen { get; internal set; }

    /// <summary>Whether a mouse is over the window. If so, objects can react to it before they are pressed.</summary>
    public bool Hovers { get; set; }

    /// <summary>Cursor requested by the object under the mouse.</summary>
    public Cursor Cursor { get; private set; }

    /// <summary>While false, new presses are ignored.</summary>
    public bool Enabled { get; set; } = true;

    /// <summary>Raised for each new press, with the object under it or null. Text fields end typing if the press is elsewhere.</summary>
    public event Action<SceneObject?>? Pressing;

    public void Press(Vector2 pixels)
    {
        Screen = pixels;
        if (Down || !Enabled)
            return;
        Down = true;
        _start = _last = World;
        var touch = new Touch(World, Vector2.Zero);
        _hit = Under(World);
        Pressing?.Invoke(_hit);
        var target = Target(_hit);
        if (IsSecondClick(target, World))
            target = null;
        else
            Remember(World);
        _pressed = Caught(touch) ? null : target;
        SetInside(_pressed, touch);
        Tell(_pressed, Event.Press, touch);
    }

    public void Move(Vector2 pixels)
    {
        if (_away is not null)
        {
            _away = pixels;
            return;
        }
        Screen = pixels;
        if (!Down)
            return;
        var touch = new Touch(World, World - _last);
        _last = World;
        if (_dragged is null && IsFar(World - _start) && FindDragged(World - _start) is { } found)
        {
            LetGo(touch);
            _dragged = found;
            _lastPress.Ago = DoubleClick;
            Guard(static (dragged, touch) => dragged.DragBegin(touch), new Touch(_start, Vector2.Zero));
            touch = touch with { Moved = World - _start };
        }
        if (_dragged is not null)
            Guard(static (dragged, touch) => dragged.Drag(touch), touch);
        else
            SetInside(Target(Under(World)), touch);
    }

    public void Release(Vector2 pixels)
    {
        if (Down)
            Move(pixels);
        if (_away is not null)
            return;
        Screen = pixels;
        End(cancelled: !Enabled);
    }

    /// <summary>
    /// Whether to ignore a press as the second one of a double click, because its target wasn't there at the first one. Otherwise players could e.g.
    /// answer a question that they haven't seen yet.
    /// </summary>
    private bool IsSecondClick(SceneObject? target, Vector2 world) => target is not null && _lastPress.Ago < DoubleClick && !IsFar(world - _lastPress.At)
        && !_seen.Contains(target) && !target.BehaviourList.Exists(static behaviour => behaviour is IPointerTarget { TakesSecondClicks: true });

    private void Remember(Vector2 world)
    {
        _lastPress = (world, 0);
        _seen.Clear();
        for (var x = -1; x <= 1; x++)
            for (var y = -1; y <= 1; y++)
                if (Target(app.Drawing.At(world + new Vector2(x, y) * DragDistance * Unit)?.Object) is { } thing)
                    _seen.Add(thing);
    }

    /// <summary>Whether a press at this position would be ignored now, as the second one of a double click.</summary>
    internal bool Ignores(Vector2 pixels) => app.Camera.ScreenToWorld(pixels) is var world && IsSecondClick(Target(Under(world)), world);

    /// <summary>
    /// Makes an object and all below it ignore the second press of a double click. For objects that now show something else, e.g. the next question.
    /// </summary>
    public void Renew(SceneObject thing) => _seen.RemoveAll(seen => IsOn(thing, seen));

    /// <summary>Cancels the current press if it is on this object or below it. The press can still become a drag, but not a tap.</summary>
    public void Disregard(SceneObject thing)
    {
        if (IsOn(thing, _pressed))
            LetGo(new Touch(World, Vector2.Zero));
    }

    private static bool IsOn(SceneObject thing, SceneObject? at)
    {
        while (at is not null && at != thing)
            at = at.Parent;
        return at is not null;
    }

    /// <summary>Cancels the press, so that no tap follows.</summary>
    private void LetGo(in Touch touch)
    {
        SetInside(null, touch);
        Tell(_pressed, Event.Release, touch with { Cancelled = true });
        _pressed = null;
    }

    internal void Step(float seconds)
    {
        Seconds += seconds;
        if (!Down)
            _lastPress.Ago += seconds;
    }

    /// <summary>Ends a press without a tap, e.g. when the window loses the pointer.</summary>
    public void Cancel() => End(cancelled: true);

    /// <summary>
    /// Presses the centre of an object until <see cref="ReleaseKey"/>, wherever the mouse is. Returns false if the pointer is already
    /// pressed, or if something covers the object.
    /// </summary>
    internal bool PressByKey(SceneObject thing)
    {
        var middle = thing is UIRect rect ? rect.WorldBounds.Centre : thing.Position;
        if (Down || !Enabled || Target(Under(middle)) != thing)
            return false;
        var mouse = Screen;
        Press(app.Camera.WorldToScreen(middle));
        _away = mouse;
        return true;
    }

    internal void ReleaseKey()
    {
        if (_away is not { } mouse)
            return;
        _away = null;
        End(cancelled: !Enabled);
        Screen = mouse;
    }

    /// <summary>Updates which object is under the mouse. Must be called after each frame, because objects can move under a resting mouse.</summary>
    public void Hover()
    {
        if (Down)
            return;
        var over = Hovers && Enabled ? Target(app.Drawing.At(World)?.Object) : null;
        if (over != _hovered)
        {
            var left = _hovered;
            _hovered = over;
            Tell(left, Event.HoverEnd, default);
            Tell(over, Event.HoverBegin, default);
        }
        Cursor = Cursor.Arrow;
        if (over is not null)
            foreach (var behaviour in over.BehaviourList)
                if (behaviour.Running && behaviour is IPointerTarget { Cursor: not Cursor.Arrow and var cursor })
                    Cursor = cursor;
    }

    private void End(bool cancelled)
    {
        if (!Down)
            return;
        Down = false;
        _away = null;
        var touch = new Touch(World, Vector2.Zero) { Cancelled = cancelled };
        var pressed = _pressed;
        if (_dragged is not null)
            Guard(static (dragged, touch) => dragged.DragEnd(touch), touch);
        (_dragged, _pressed, _hit) = (null, null, null);
        var taps = !cancelled && pressed is not null && IsOver(pressed);
        Tell(pressed, Event.Release, touch);
        if (taps && pressed!.ActiveInTree)
            Tell(pressed, Event.Tap, touch);
        SetInside(null, touch);
    }

    internal SceneObject? Under(Vector2 world)
    {
        app.Drawing.Collect();
        return app.Drawing.At(world)?.Object;
    }

    /// <summary>Returns the object itself if it reacts to the pointer, otherwise the nearest one above it in the tree that does.</summary>
    private static SceneObject? Target(SceneObject? hit)
    {
        for (var at = hit; at is not null; at = at.Parent)
            foreach (var behaviour in at.BehaviourList)
                if (behaviour.Running && behaviour is IPointerTarget)
                    return at;
        return null;
    }

    /// <summary>Whether the pointer is still over the pressed object. Tolerates a small gap, because buttons shrink while pressed.</summary>
    private bool IsOver(SceneObject pressed)
    {
        const float MostShrunk = 0.12f;
        if (Target(Under(World)) == pressed)
            return true;
        var inwards = (pressed is UIRect rect ? rect.WorldBounds.Centre : pressed.Position) - World;
        var slack = MathF.Max(DragDistance * Unit, MostShrunk * inwards.Length());
        return inwards.Length() > slack && Target(Under(World + Vector2.Normalize(inwards) * slack)) == pressed;
    }

    private bool Caught(in Touch touch)
    {
        var caught = false;
        for (var at = _hit; at is not null; at = at.Parent)
            for (var i = 0; i < at.BehaviourList.Count; i++)
                if (at.BehaviourList[i] is IDragTarget target && at.BehaviourList[i].Running)
                    caught |= target.Catch(touch);
        return caught;
    }

    private IDragTarget? FindDragged(Vector2 direction)
    {
        for (var at = _hit; at is not null; at = at.Parent)
            foreach (var behaviour in at.BehaviourList)
                if (behaviour.Running && behaviour is IDragTarget target && target.Follows(direction))
                    return target;
        return null;
    }

    private float Unit => app.Camera.ViewSize.X / app.Camera.CanvasSize.X;
    private bool IsFar(Vector2 way) => way.Length() > DragDistance * Unit;

    private void SetInside(SceneObject? target, in Touch touch)
    {
        if (target == _inside)
            return;
        var left = _inside;
        _inside = target;
        Tell(left, Event.Exit, touch);
        Tell(target, Event.Enter, touch);
    }

    private void Tell(SceneObject? target, Event what, in Touch touch)
    {
        if (!target.IsAlive())
            return;
        var behaviours = target.BehaviourList;
        for (var i = 0; i < behaviours.Count;)
        {
            var behaviour = behaviours[i];
            if (behaviour is IPointerTarget listener && behaviour.Enabled)
                try
                {
                    switch (what)
                    {
                        case Event.Press: listener.Press(touch); break;
                        case Event.Release: listener.Release(touch); break;
                        case Event.Tap: listener.Tap(touch); break;
                        case Event.Enter: listener.Enter(touch); break;
                        case Event.Exit: listener.Exit(touch); break;
                        case Event.HoverBegin: listener.Hover(true); break;
                        case Event.HoverEnd: listener.Hover(false); break;
                    }
                }
                catch (Exception error)
                {
                    app.Report(error);
                }
            // If the behaviour has removed itself, the next one now has its index.
            if (i < behaviours.Count && behaviours[i] == behaviour)
                i++;
        }
    }

    private void Guard(Action<IDragTarget, Touch> call, in Touch touch)
    {
        if (_dragged is Behaviour { Destroyed: false })
            try
            {
                call(_dragged, touch);
            }
            catch (Exception error)
            {
                app.Report(error);
            }
    }
}
