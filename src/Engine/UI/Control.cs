namespace Morvane.Engine;

public enum ControlState { Normal, Hovered, Pressed, Disabled }

/// <summary>Visual feedback of a control: colours by which all its parts are multiplied, and its size while pressed.</summary>
public sealed record ControlFeedback
{
    public Color NormalColor { get; init; } = Color.White;

    /// <summary>Tint while the mouse is over the control. Values above 1 make the control lighter.</summary>
    public Color HoveredColor { get; init; } = new(1.1f, 1.1f, 1.1f);
    public Color PressedColor { get; init; } = new(0.94f, 0.94f, 0.94f);
    public Color DisabledColor { get; init; } = new(0.85f, 0.85f, 0.85f, 0.6f);

    /// <summary>Seconds that a change of colour takes.</summary>
    public float ColorFadeSeconds { get; init; } = 0.1f;

    /// <summary>Seconds before a disabled control starts to look disabled. Avoids flicker when controls are only disabled for a moment.</summary>
    public float DisabledLookDelaySeconds { get; init; }
    public float PressedScale { get; init; } = 0.94f;
    public float ScaleAnimationSeconds { get; init; } = 0.05f;
    public Cursor Cursor { get; init; } = Cursor.Hand;

    public static readonly ControlFeedback Default = new();

    /// <summary>No visual feedback, e.g. for backgrounds and text fields.</summary>
    public static readonly ControlFeedback None = new()
    {
        HoveredColor = Color.White, PressedColor = Color.White, DisabledColor = Color.White, PressedScale = 1, Cursor = Cursor.Arrow,
    };

    public Color GetColor(ControlState state) => state switch
    {
        ControlState.Hovered => HoveredColor,
        ControlState.Pressed => PressedColor,
        ControlState.Disabled => DisabledColor,
        _ => NormalColor,
    };
}

/// <summary>Base class of buttons, text fields and other controls. Shows whether the control is pressed or disabled.</summary>
public abstract class Control : Behaviour, IPointerTarget
{
    private bool _isPressed;

    /// <summary>Whether a pressed pointer is over the control.</summary>
    private bool _isPointerInside;

    /// <summary>Whether the mouse is over the control. Not updated while the pointer is pressed.</summary>
    private bool _isMouseOver;
    private float _scale = 1;
    private Color _tint = Color.White;
    private Tween? _tintTween, _scaleTween;

    public ControlFeedback ControlFeedback
    {
        get;
        set
        {
            var isDelayShorter = State == ControlState.Disabled && value.DisabledLookDelaySeconds < field.DisabledLookDelaySeconds;
            field = value;
            if (isDelayShorter)
                Show(State, instant: false);
        }
    } = ControlFeedback.Default;

    /// <summary>Whether the owner of the control has enabled it. Other code can still disable the control: see <see cref="IsUsable"/>.</summary>
    public bool Interactable
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    } = true;

    /// <summary>Disables the control without changing <see cref="Interactable"/>. For code that disables many controls for a while.</summary>
    public bool IsTemporarilyDisabled
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    }

    /// <summary>Whether the control can be used. False if the control or a <see cref="CanvasGroup"/> around it is disabled.</summary>
    public bool IsUsable
    {
        get
        {
            if (!Interactable || IsTemporarilyDisabled)
                return false;
            for (var at = Object; at is not null; at = at.Parent)
                if (at.GetBehaviour<CanvasGroup>() is { Interactable: false, Enabled: true })
                    return false;
            return true;
        }
    }

    public ControlState State { get; private set; }

    public virtual void OnPress(in Touch touch)
    {
        _isPressed = true;
        Refresh();
    }

    public virtual void OnRelease(in Touch touch)
    {
        _isPressed = false;
        Refresh();
    }

    public void OnEnter(in Touch touch)
    {
        _isPointerInside = true;
        Refresh();
    }

    public void OnExit(in Touch touch)
    {
        _isPointerInside = false;
        Refresh();
    }

    public void OnHover(bool isOver)
    {
        _isMouseOver = isOver;
        Refresh();
    }

    public Cursor Cursor => IsUsable ? ControlFeedback.Cursor : Cursor.Arrow;

    void IPointerTarget.OnTap(in Touch touch)
    {
        if (IsUsable)
            OnTapped();
    }

    /// <summary>Called when the player taps the control, unless the control is disabled.</summary>
    protected abstract void OnTapped();

    protected override void OnEnabled() => Refresh(instant: true);

    /// <summary>Applies the colours of the current state again, because parts may have been added to the control since it was created.</summary>
    protected override void OnStart() => Show(State, instant: true);

    protected override void OnDisabled()
    {
        _isPressed = false;
        _isPointerInside = false;
        _isMouseOver = false;
    }

    internal void Refresh(bool instant = false)
    {
        if (Object is null)
            return;
        var state = GetCurrentState();
        if (state == State && !instant)
            return;
        State = state;
        Show(state, instant || !IsActiveAndEnabled);
    }

    private ControlState GetCurrentState()
    {
        if (!IsUsable)
            return ControlState.Disabled;
        if (_isPressed)
            return _isPointerInside ? ControlState.Pressed : ControlState.Normal;
        return _isMouseOver ? ControlState.Hovered : ControlState.Normal;
    }

    /// <summary>Applies the colour and size for a state.</summary>
    protected virtual void Show(ControlState state, bool instant)
    {
        _tintTween?.Kill();
        // If a control looks the same when it is disabled, as selected tabs do, don't wait: it would keep the colour of its press for the whole delay.
        var hasDisabledLook = ControlFeedback.DisabledColor != ControlFeedback.NormalColor;
        // If a control is already disabled when it appears, show it as enabled at first. It may be enabled in a moment.
        var waits = state == ControlState.Disabled && hasDisabledLook && ControlFeedback.DisabledLookDelaySeconds > 0;
        if (instant && waits)
            SetTint(Object, ControlFeedback.NormalColor);
        var from = _tint;
        var to = ControlFeedback.GetColor(state);
        if ((instant && !waits) || ControlFeedback.ColorFadeSeconds <= 0)
            SetTint(Object, to);
        else if (from != to)
            _tintTween = App.Tweens.AnimateValue(0, 1, ControlFeedback.ColorFadeSeconds, part => SetTint(Object, Color.Lerp(from, to, part)))
                .SetDelay(waits ? ControlFeedback.DisabledLookDelaySeconds : 0).SetTarget(this);
        SetScale(state == ControlState.Pressed ? ControlFeedback.PressedScale : 1, instant);
    }

    /// <summary>Tints the visuals of an object and of all descendants, except for other controls, which show their own state.</summary>
    private void SetTint(SceneObject sceneObject, Color color)
    {
        _tint = color;
        foreach (var behaviour in sceneObject.BehaviourList)
            if (behaviour is Visual visual)
                visual.Tint = color;
        foreach (var child in sceneObject.ChildList)
            if (child.GetBehaviour<Control>() is null)
                SetTint(child, color);
    }

    /// <summary>Scales the control relative to its original scale.</summary>
    private void SetScale(float scale, bool instant)
    {
        if (scale == _scale)
            return;
        _scaleTween?.Complete();
        var to = Object.LocalScale * (scale / _scale);
        _scale = scale;
        if (instant)
            Object.LocalScale = to;
        else
            _scaleTween = Object.ScaleTo(to, ControlFeedback.ScaleAnimationSeconds);
    }
}
