namespace Morvane.Engine;

public enum ControlState { Normal, Hovered, Pressed, Disabled }

/// <summary>Visual feedback of a control: colours by which all its parts are multiplied, and its size while pressed.</summary>
public sealed record Feel
{
    public Color Normal { get; init; } = Color.White;

    /// <summary>Colour while the mouse is over the control. Values above 1 make it lighter.</summary>
    public Color Hovered { get; init; } = new(1.1f, 1.1f, 1.1f);
    public Color Pressed { get; init; } = new(0.94f, 0.94f, 0.94f);
    public Color Disabled { get; init; } = new(0.85f, 0.85f, 0.85f, 0.6f);

    /// <summary>Duration in seconds of the change from one colour to the next.</summary>
    public float Fade { get; init; } = 0.1f;

    /// <summary>Seconds for which a disabled control still looks enabled. Avoids flicker when controls are only disabled for a moment.</summary>
    public float Patience { get; init; }
    public float PressedScale { get; init; } = 0.94f;
    public float ScaleTime { get; init; } = 0.05f;
    public Cursor Cursor { get; init; } = Cursor.Hand;

    public static readonly Feel Usual = new();

    /// <summary>No visual feedback, e.g. for backgrounds and text fields.</summary>
    public static readonly Feel None = new()
    {
        Hovered = Color.White, Pressed = Color.White, Disabled = Color.White, PressedScale = 1, Cursor = Cursor.Arrow,
    };

    public Color ColorOf(ControlState state) => state switch
    {
        ControlState.Hovered => Hovered,
        ControlState.Pressed => Pressed,
        ControlState.Disabled => Disabled,
        _ => Normal,
    };
}

/// <summary>Base class of buttons, text fields and other controls. Shows whether the control is pressed or disabled.</summary>
public abstract class Control : Behaviour, IPointerTarget
{
    private bool _held, _inside, _hovered;
    private float _scale = 1;
    private Color _tint = Color.White;
    private Tween? _fading, _scaling;

    public Feel Feel
    {
        get;
        set
        {
            var hasNews = State == ControlState.Disabled && value.Patience < field.Patience;
            field = value;
            if (hasNews)
                Show(State, instant: false);
        }
    } = Feel.Usual;

    /// <summary>Whether the owner of the control has enabled it. Other code can still disable it: see <see cref="Usable"/>.</summary>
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
    public bool Blocked
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    }

    /// <summary>Whether the control can be used. False if it or a <see cref="CanvasGroup"/> around it is disabled.</summary>
    public bool Usable
    {
        get
        {
            if (!Interactable || Blocked)
                return false;
            for (var at = Object; at is not null; at = at.Parent)
                if (at.Get<CanvasGroup>() is { Interactable: false, Enabled: true })
                    return false;
            return true;
        }
    }

    public ControlState State { get; private set; }

    public virtual void Press(in Touch touch)
    {
        _held = true;
        Refresh();
    }

    public virtual void Release(in Touch touch)
    {
        _held = false;
        Refresh();
    }

    public void Enter(in Touch touch)
    {
        _inside = true;
        Refresh();
    }

    public void Exit(in Touch touch)
    {
        _inside = false;
        Refresh();
    }

    public void Hover(bool over)
    {
        _hovered = over;
        Refresh();
    }

    public Cursor Cursor => Usable ? Feel.Cursor : Cursor.Arrow;

    void IPointerTarget.Tap(in Touch touch)
    {
        if (Usable)
            Use();
    }

    /// <summary>Called when the player taps the control and it isn't disabled.</summary>
    protected abstract void Use();

    protected override void OnEnabled() => Refresh(instant: true);

    /// <summary>Applies the colours of the current state to parts that were added after the control.</summary>
    protected override void OnStart() => Show(State, instant: true);

    protected override void OnDisabled() => (_held, _inside, _hovered) = (false, false, false);

    internal void Refresh(bool instant = false)
    {
        if (Object is null)
            return;
        var state = !Usable ? ControlState.Disabled : _held && _inside ? ControlState.Pressed
            : _hovered && !_held ? ControlState.Hovered : ControlState.Normal;
        if (state == State && !instant)
            return;
        State = state;
        Show(state, instant || !Running);
    }

    /// <summary>Applies the colour and size for a state.</summary>
    protected virtual void Show(ControlState state, bool instant)
    {
        _fading?.Kill();
        // If a control is already disabled when it appears, show it as enabled at first. It may be enabled in a moment.
        var waits = state == ControlState.Disabled && Feel.Patience > 0;
        if (instant && waits)
            Tint(Object, Feel.Normal);
        var (from, to) = (_tint, Feel.ColorOf(state));
        if ((instant && !waits) || Feel.Fade <= 0)
            Tint(Object, to);
        else if (from != to)
            _fading = App.Tweens.Value(0, 1, Feel.Fade, part => Tint(Object, Color.Lerp(from, to, part)))
                .Delay(state == ControlState.Disabled ? Feel.Patience : 0).On(this);
        Scale(state == ControlState.Pressed ? Feel.PressedScale : 1, instant);
    }

    /// <summary>Colours an object and all objects below it, except other controls, which show their own state.</summary>
    private void Tint(SceneObject thing, Color color)
    {
        _tint = color;
        foreach (var behaviour in thing.BehaviourList)
            if (behaviour is Visual visual)
                visual.Tint = color;
        foreach (var child in thing.ChildList)
            if (child.Get<Control>() is null)
                Tint(child, color);
    }

    /// <summary>Scales the control relative to its original scale.</summary>
    private void Scale(float scale, bool instant)
    {
        if (scale == _scale)
            return;
        _scaling?.Complete();
        var to = Object.LocalScale * (scale / _scale);
        _scale = scale;
        if (instant)
            Object.LocalScale = to;
        else
            _scaling = Object.ScaleTo(to, Feel.ScaleTime);
    }
}
