using System.Numerics;

namespace Morvane.Engine;

/// <summary>State of the pointer during an event.</summary>
public readonly record struct Touch(Vector2 WorldPosition)
{
    /// <summary>True if the press was interrupted, e.g. because it became a drag or the window lost the pointer.</summary>
    public bool IsCancelled { get; init; }
}

/// <summary>Shape of the mouse cursor. A hand shows that the object under it can be pressed.</summary>
public enum Cursor { Arrow, Hand, Text }

/// <summary>
/// A behaviour that receives presses on its object and the object's descendants. If nested objects have pointer targets, only the innermost one under
/// the pointer receives the press. If that object has several targets, all of them are called.
/// </summary>
public interface IPointerTarget
{
    void OnPress(in Touch touch) { }

    /// <summary>Called after each <see cref="OnPress"/>, wherever the pointer is by then.</summary>
    void OnRelease(in Touch touch) { }

    /// <summary>Called after <see cref="OnRelease"/> if the pointer was released over the pressed object, and the press wasn't cancelled.</summary>
    void OnTap(in Touch touch) { }

    /// <summary>Called when the pointer is pressed on the object, or moves onto it while pressed. Not called for a hovering mouse.</summary>
    void OnEnter(in Touch touch) { }
    void OnExit(in Touch touch) { }

    /// <summary>Called when the mouse moves onto the object or leaves it with no button down. Never called for fingers.</summary>
    void OnHover(bool isOver) { }

    /// <summary>Whether the object accepts the second press of a double click even if something else was under the pointer at the first press.</summary>
    bool AcceptsSecondClicks => false;

    /// <summary>Shape of the mouse cursor over the object.</summary>
    Cursor Cursor => Cursor.Arrow;
}

/// <summary>A behaviour that can be dragged. It takes over a press as soon as the pointer has moved far enough.</summary>
public interface IDragTarget
{
    /// <summary>
    /// Called for each press on the object or its descendants. Returns true to hide the press from all pointer targets, e.g. because the press only
    /// stops a moving list.
    /// </summary>
    bool InterceptPress(in Touch touch) => false;

    /// <summary>Whether the object can be dragged in this direction. If not, the drag targets of its ancestors are tried.</summary>
    bool CanDrag(Vector2 direction) => true;
    void OnDragBegin(in Touch touch) { }
    void OnDrag(in Touch touch);
    void OnDragEnd(in Touch touch) { }
}

/// <summary>Mouse or finger. Finds the object under the pointer and calls its behaviours. Screen positions are in pixels of the window.</summary>
public sealed class Pointer(App app)
{
    /// <summary>Maximum seconds between the two clicks of a double click, as in common operating systems.</summary>
    public const float DoubleClickSeconds = 0.5f;

    /// <summary>How far the pointer may move, in design units, before a press becomes a drag.</summary>
    public float MinDragDistance { get; set; } = 24;

    /// <summary>Object under the pointer when it was pressed. This object decides what is dragged, even if the pointer has left it since.</summary>
    private SceneObject? _hitObject;

    /// <summary>
    /// Object whose pointer targets have received the current press. Null if the press was intercepted or cancelled, or has become a drag.
    /// </summary>
    private SceneObject? _pressedObject;

    /// <summary>Object that the pressed pointer is on: its <see cref="IPointerTarget.OnEnter"/> was called, but not yet its OnExit.</summary>
    private SceneObject? _enteredObject;

    /// <summary>Object under the mouse that reacts to the pointer. Doesn't change while the pointer is pressed.</summary>
    private SceneObject? _hoveredObject;
    private IDragTarget? _dragTarget;
    private Vector2 _startWorldPosition;

    /// <summary>Position in the world of the last press that wasn't ignored, and seconds since this press ended.</summary>
    private (Vector2 Position, float SecondsAgo) _lastPress = (default, DoubleClickSeconds);

    /// <summary>Whether the latest press was ignored as the second one of a double click.</summary>
    private bool _isPressIgnored;

    /// <summary>
    /// Objects at or near the last press. All other objects ignore a quick second press: see <see cref="IsIgnoredSecondClick"/>. Near objects are
    /// included, because players who miss a button try again at once.
    /// </summary>
    private readonly List<SceneObject> _lastPressTargets = [];

    /// <summary>
    /// Real position of the mouse, in pixels of the window, while the player presses a button with a key. Otherwise null. During such a press,
    /// <see cref="ScreenPosition"/> is the centre of the button.
    /// </summary>
    private Vector2? _mousePositionDuringKeyPress;

    private enum PointerEvent { Press, Release, Tap, Enter, Exit, HoverBegin, HoverEnd }

    public bool IsDown { get; private set; }

    /// <summary>
    /// Seconds since the program started, as the total length of all frames. Unlike <see cref="Clock.ElapsedSeconds"/>, this time also advances while
    /// the game is paused for an ad, so that touches of the ad can be timed.
    /// </summary>
    internal double SecondsSinceStartIncludingPauses { get; private set; }

    /// <summary>Whether the press has become a drag.</summary>
    internal bool IsDragging => _dragTarget is not null;

    public Vector2 WorldPosition => app.Camera.ScreenToWorld(ScreenPosition);
    public Vector2 ScreenPosition { get; internal set; }

    /// <summary>Whether a mouse is over the window, so that objects can react to hovering.</summary>
    public bool IsMouseOverWindow { get; set; }

    /// <summary>Cursor requested by the object under the mouse.</summary>
    public Cursor Cursor { get; private set; }

    /// <summary>While false, new presses are ignored.</summary>
    public bool Enabled { get; set; } = true;

    /// <summary>
    /// Raised for each new press, with the object under it or null. Text fields use this event to end typing when the player presses elsewhere.
    /// </summary>
    public event Action<SceneObject?>? Pressing;

    public void Press(Vector2 screenPosition)
    {
        ScreenPosition = screenPosition;
        if (IsDown || !Enabled)
            return;
        IsDown = true;
        _startWorldPosition = WorldPosition;
        var touch = new Touch(WorldPosition);
        _hitObject = GetObjectAt(WorldPosition);
        Pressing?.Invoke(_hitObject);
        var target = FindTarget(_hitObject);
        _isPressIgnored = IsIgnoredSecondClick(target, WorldPosition);
        if (_isPressIgnored)
            target = null;
        else
            RecordPress(WorldPosition);
        _pressedObject = IsPressInterceptedByDragTarget(touch) ? null : target;
        SetEnteredObject(_pressedObject, touch);
        Dispatch(_pressedObject, PointerEvent.Press, touch);
    }

    public void Move(Vector2 screenPosition)
    {
        if (_mousePositionDuringKeyPress is not null)
        {
            _mousePositionDuringKeyPress = screenPosition;
            return;
        }
        ScreenPosition = screenPosition;
        if (!IsDown)
            return;
        var touch = new Touch(WorldPosition);
        if (_dragTarget is null && ExceedsDragDistance(WorldPosition - _startWorldPosition) && FindDragTarget(WorldPosition - _startWorldPosition) is { } found)
        {
            CancelPress(touch);
            _dragTarget = found;
            _lastPress.SecondsAgo = DoubleClickSeconds;
            CallDragTarget(static (dragged, touch) => dragged.OnDragBegin(touch), new Touch(_startWorldPosition));
        }
        if (_dragTarget is not null)
            CallDragTarget(static (dragged, touch) => dragged.OnDrag(touch), touch);
        else
            SetEnteredObject(FindTarget(GetObjectAt(WorldPosition)), touch);
    }

    public void Release(Vector2 screenPosition)
    {
        if (IsDown)
            Move(screenPosition);
        if (_mousePositionDuringKeyPress is not null)
            return;
        ScreenPosition = screenPosition;
        EndPress(isCancelled: !Enabled);
    }

    /// <summary>
    /// Whether to ignore a press, because it is the second one of a double click, and its target wasn't there at the first one. Otherwise, players
    /// could answer a question that they haven't seen yet.
    /// </summary>
    private bool IsIgnoredSecondClick(SceneObject? target, Vector2 worldPosition) =>
        target is not null && _lastPress.SecondsAgo < DoubleClickSeconds && !ExceedsDragDistance(worldPosition - _lastPress.Position)
        && !_lastPressTargets.Contains(target) && !target.BehaviourList.Exists(static behaviour => behaviour is IPointerTarget { AcceptsSecondClicks: true });

    private void RecordPress(Vector2 worldPosition)
    {
        _lastPress = (worldPosition, 0);
        _lastPressTargets.Clear();
        for (var x = -1; x <= 1; x++)
            for (var y = -1; y <= 1; y++)
            {
                var nearbyPosition = worldPosition + new Vector2(x, y) * MinDragDistance * WorldUnitsPerDesignUnit;
                if (FindTarget(app.DrawList.HitTest(nearbyPosition)?.Object) is { } target)
                    _lastPressTargets.Add(target);
            }
    }

    /// <summary>Whether a press at this position would be ignored now, as the second one of a double click.</summary>
    internal bool IgnoresPressAt(Vector2 screenPosition)
    {
        var worldPosition = app.Camera.ScreenToWorld(screenPosition);
        return IsIgnoredSecondClick(FindTarget(GetObjectAt(worldPosition)), worldPosition);
    }

    /// <summary>
    /// Makes an object and its descendants ignore the second press of a double click. Call this when the object shows something new, e.g. the next
    /// question.
    /// </summary>
    public void IgnoreSecondClickOn(SceneObject sceneObject) => _lastPressTargets.RemoveAll(seen => IsSelfOrAncestorOf(sceneObject, seen));

    /// <summary>
    /// Cancels the current press if it is on this object or one of its descendants. The press can still become a drag, but not a tap.
    /// </summary>
    public void CancelPressOn(SceneObject sceneObject)
    {
        if (IsSelfOrAncestorOf(sceneObject, _pressedObject))
            CancelPress(new Touch(WorldPosition));
    }

    private static bool IsSelfOrAncestorOf(SceneObject candidate, SceneObject? descendant)
    {
        while (descendant is not null && descendant != candidate)
            descendant = descendant.Parent;
        return descendant is not null;
    }

    /// <summary>Cancels the press, so that no tap follows.</summary>
    private void CancelPress(in Touch touch)
    {
        SetEnteredObject(null, touch);
        Dispatch(_pressedObject, PointerEvent.Release, touch with { IsCancelled = true });
        _pressedObject = null;
    }

    internal void Update(float seconds)
    {
        SecondsSinceStartIncludingPauses += seconds;
        // Count the duration of ignored presses, too. Otherwise, a player who clicks repeatedly would have to wait longer.
        if (!IsDown || _isPressIgnored)
            _lastPress.SecondsAgo += seconds;
    }

    /// <summary>Ends a press without a tap, e.g. when the window loses the pointer.</summary>
    public void Cancel() => EndPress(isCancelled: true);

    /// <summary>
    /// Presses the centre of an object until <see cref="EndKeyboardPress"/> is called, wherever the mouse is. For keys that press a button, e.g. Enter.
    /// </summary>
    /// <returns>False if the pointer is already pressed or disabled, or if something covers the object.</returns>
    internal bool BeginKeyboardPress(SceneObject sceneObject)
    {
        if (IsDown || !Enabled || IsCovered(sceneObject))
            return false;
        var mousePosition = ScreenPosition;
        Press(app.Camera.WorldToScreen(GetCentre(sceneObject)));
        _mousePositionDuringKeyPress = mousePosition;
        return true;
    }

    /// <summary>Whether a press on the centre of the object would reach another object or none.</summary>
    internal bool IsCovered(SceneObject sceneObject) => FindTarget(GetObjectAt(GetCentre(sceneObject))) != sceneObject;

    private static Vector2 GetCentre(SceneObject sceneObject) => sceneObject is UIRect rect ? rect.WorldBounds.Centre : sceneObject.Position;

    internal void EndKeyboardPress()
    {
        if (_mousePositionDuringKeyPress is not { } mousePosition)
            return;
        _mousePositionDuringKeyPress = null;
        EndPress(isCancelled: !Enabled);
        ScreenPosition = mousePosition;
    }

    /// <summary>Updates which object is under the mouse. Must be called after each frame, because objects can move under a resting mouse.</summary>
    public void UpdateHover()
    {
        if (IsDown)
            return;
        var objectUnderMouse = IsMouseOverWindow && Enabled ? FindTarget(app.DrawList.HitTest(WorldPosition)?.Object) : null;
        if (objectUnderMouse != _hoveredObject)
        {
            var previousObject = _hoveredObject;
            _hoveredObject = objectUnderMouse;
            Dispatch(previousObject, PointerEvent.HoverEnd, default);
            Dispatch(objectUnderMouse, PointerEvent.HoverBegin, default);
        }
        Cursor = Cursor.Arrow;
        if (objectUnderMouse is not null)
            foreach (var behaviour in objectUnderMouse.BehaviourList)
                if (behaviour.IsActiveAndEnabled && behaviour is IPointerTarget { Cursor: not Cursor.Arrow and var cursor })
                    Cursor = cursor;
    }

    private void EndPress(bool isCancelled)
    {
        if (!IsDown)
            return;
        IsDown = false;
        _mousePositionDuringKeyPress = null;
        var touch = new Touch(WorldPosition) { IsCancelled = isCancelled };
        var pressedObject = _pressedObject;
        if (_dragTarget is not null)
            CallDragTarget(static (dragged, touch) => dragged.OnDragEnd(touch), touch);
        _dragTarget = null;
        _pressedObject = null;
        _hitObject = null;
        var isTap = !isCancelled && pressedObject is not null && IsPointerOver(pressedObject);
        Dispatch(pressedObject, PointerEvent.Release, touch);
        if (isTap && pressedObject!.ActiveInTree)
            Dispatch(pressedObject, PointerEvent.Tap, touch);
        SetEnteredObject(null, touch);
    }

    internal SceneObject? GetObjectAt(Vector2 worldPosition)
    {
        app.DrawList.Update();
        return app.DrawList.HitTest(worldPosition)?.Object;
    }

    /// <summary>Returns the object itself if it has a pointer target, otherwise its nearest ancestor that has one.</summary>
    private static SceneObject? FindTarget(SceneObject? hitObject)
    {
        for (var current = hitObject; current is not null; current = current.Parent)
            foreach (var behaviour in current.BehaviourList)
                if (behaviour.IsActiveAndEnabled && behaviour is IPointerTarget)
                    return current;
        return null;
    }

    /// <summary>Whether the pointer is still over the pressed object. Tolerates a small gap, because buttons shrink while pressed.</summary>
    private bool IsPointerOver(SceneObject pressedObject)
    {
        const float MaxShrinkage = 0.12f;
        if (FindTarget(GetObjectAt(WorldPosition)) == pressedObject)
            return true;
        var inwards = GetCentre(pressedObject) - WorldPosition;
        var tolerance = MathF.Max(MinDragDistance * WorldUnitsPerDesignUnit, MaxShrinkage * inwards.Length());
        return inwards.Length() > tolerance && FindTarget(GetObjectAt(WorldPosition + Vector2.Normalize(inwards) * tolerance)) == pressedObject;
    }

    private bool IsPressInterceptedByDragTarget(in Touch touch)
    {
        var isIntercepted = false;
        for (var current = _hitObject; current is not null; current = current.Parent)
            for (var i = 0; i < current.BehaviourList.Count; i++)
                if (current.BehaviourList[i] is IDragTarget target && current.BehaviourList[i].IsActiveAndEnabled)
                    isIntercepted |= target.InterceptPress(touch);
        return isIntercepted;
    }

    private IDragTarget? FindDragTarget(Vector2 direction)
    {
        for (var current = _hitObject; current is not null; current = current.Parent)
            foreach (var behaviour in current.BehaviourList)
                if (behaviour.IsActiveAndEnabled && behaviour is IDragTarget target && target.CanDrag(direction))
                    return target;
        return null;
    }

    private float WorldUnitsPerDesignUnit => app.Camera.ViewSize.X / app.Camera.CanvasSize.X;
    private bool ExceedsDragDistance(Vector2 movement) => movement.Length() > MinDragDistance * WorldUnitsPerDesignUnit;

    private void SetEnteredObject(SceneObject? target, in Touch touch)
    {
        if (target == _enteredObject)
            return;
        var previousObject = _enteredObject;
        _enteredObject = target;
        Dispatch(previousObject, PointerEvent.Exit, touch);
        Dispatch(target, PointerEvent.Enter, touch);
    }

    private void Dispatch(SceneObject? target, PointerEvent pointerEvent, in Touch touch)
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
                    switch (pointerEvent)
                    {
                        case PointerEvent.Press: listener.OnPress(touch); break;
                        case PointerEvent.Release: listener.OnRelease(touch); break;
                        case PointerEvent.Tap: listener.OnTap(touch); break;
                        case PointerEvent.Enter: listener.OnEnter(touch); break;
                        case PointerEvent.Exit: listener.OnExit(touch); break;
                        case PointerEvent.HoverBegin: listener.OnHover(true); break;
                        case PointerEvent.HoverEnd: listener.OnHover(false); break;
                    }
                }
                catch (Exception error)
                {
                    app.ReportError(error);
                }
            // If the behaviour has removed itself, the next one now has its index.
            if (i < behaviours.Count && behaviours[i] == behaviour)
                i++;
        }
    }

    private void CallDragTarget(Action<IDragTarget, Touch> call, in Touch touch)
    {
        if (_dragTarget is Behaviour { IsDestroyed: false })
            try
            {
                call(_dragTarget, touch);
            }
            catch (Exception error)
            {
                app.ReportError(error);
            }
    }
}
