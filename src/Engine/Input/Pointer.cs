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

/// <summary>What the mouse looks like. A hand says that a press does something.</summary>
public enum Cursor { Arrow, Hand, Text }

/// <summary>A behaviour that answers presses on its object or on anything below it. All such behaviours of an object are told.</summary>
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

    /// <summary>The mouse has come over it, or has left it, while no button is down. Fingers do neither.</summary>
    void Hover(bool over) { }

    /// <summary>Whether a press counts that may be the second one of a double click, and the first one was meant for something else there.</summary>
    bool TakesSecondClicks => false;

    /// <summary>How the mouse looks while it is over it.</summary>
    Cursor Cursor => Cursor.Arrow;
}

/// <summary>A behaviour that can be dragged: it takes over the press once the pointer has gone far enough.</summary>
public interface IDragTarget
{
    /// <summary>Pressed somewhere on it. True if the press only stops it and is to reach nothing else, as in a list that still runs.</summary>
    bool Catch(in Touch touch) => false;

    /// <summary>Whether it follows a drag in this direction; if not, the next one further out is asked.</summary>
    bool Follows(Vector2 direction) => true;
    void DragBegin(in Touch touch) { }
    void Drag(in Touch touch);
    void DragEnd(in Touch touch) { }
}

/// <summary>Mouse or finger: finds what lies under it and tells it. Positions are pixels of the window.</summary>
public sealed class Pointer(App app)
{
    /// <summary>Seconds in which a second press on the same spot may belong to the first one: as slow as systems let a double click be.</summary>
    public const float DoubleClick = 0.5f;

    /// <summary>How far, in design units, a press may move before it becomes a drag.</summary>
    public float DragDistance { get; set; } = 24;

    /// <summary>What lay under the pointer when it was pressed: it decides what is dragged, even if the pointer has left it.</summary>
    private SceneObject? _hit;
    private SceneObject? _pressed, _inside, _hovered;
    private IDragTarget? _dragged;
    private Vector2 _start, _last;

    /// <summary>Where the last press was, and how many seconds ago.</summary>
    private (Vector2 At, float Ago) _lastPress = (default, DoubleClick);

    /// <summary>What it can have been meant for: whoever just misses a button clicks again at once.</summary>
    private readonly List<SceneObject> _seen = [];

    /// <summary>Where the mouse is while a key presses something.</summary>
    private Vector2? _away;

    private enum Event { Press, Release, Tap, Enter, Exit, HoverBegin, HoverEnd }

    public bool Down { get; private set; }

    /// <summary>Seconds since the start. They go on while the game is paused: an ad is pressed, too.</summary>
    internal double Seconds { get; private set; }

    /// <summary>The press has become a drag.</summary>
    internal bool Drags => _dragged is not null;

    public Vector2 World => app.Camera.ScreenToWorld(Screen);
    public Vector2 Screen { get; internal set; }

    /// <summary>A mouse is over the window, and things may answer it before it is pressed.</summary>
    public bool Hovers { get; set; }

    /// <summary>As what it lies on wants it.</summary>
    public Cursor Cursor { get; private set; }

    /// <summary>Off: nothing is told of new presses.</summary>
    public bool Enabled { get; set; } = true;

    /// <summary>A press begins, on this thing or on nothing: menus and fields close when it is not theirs.</summary>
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
    /// Whoever clicks twice means what he has seen at the first click: what has come there since, such as a question, gets no answer
    /// from the second one.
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

    /// <summary>Whether a press there would do nothing now, because it may belong to the one before.</summary>
    internal bool Ignores(Vector2 pixels) => app.Camera.ScreenToWorld(pixels) is var world && IsSecondClick(Target(Under(world)), world);

    /// <summary>The thing and all on it stand for something else from now on, such as the next question: a second click is not meant for that.</summary>
    public void Renew(SceneObject thing) => _seen.RemoveAll(seen => IsOn(thing, seen));

    /// <summary>Whoever presses something on that thing now doesn't mean it: to let go there is no tap. A drag can still begin.</summary>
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

    /// <summary>What is pressed hears of no tap.</summary>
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

    /// <summary>Ends a press without a tap: the window lost the pointer or went away.</summary>
    public void Cancel() => End(cancelled: true);

    /// <summary>
    /// Presses the middle of a thing until <see cref="ReleaseKey"/>, wherever the mouse is. False if something else is pressed or lies there.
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

    /// <summary>Lets what lies under a resting mouse answer it. To be called when all has been drawn, as things move, too.</summary>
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

    /// <summary>The nearest object, from the given one upwards, that answers the pointer.</summary>
    private static SceneObject? Target(SceneObject? hit)
    {
        for (var at = hit; at is not null; at = at.Parent)
            foreach (var behaviour in at.BehaviourList)
                if (behaviour.Running && behaviour is IPointerTarget)
                    return at;
        return null;
    }

    /// <summary>A button shrinks when it is pressed: a press on its very edge must still count when it ends. A wide one shrinks further there.</summary>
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
            // It may have taken itself away, so that the next one stands in its place.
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
