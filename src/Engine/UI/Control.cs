namespace Morvane.Engine;

public enum ControlState { Normal, Hovered, Pressed, Disabled }

/// <summary>How a control answers: the colours that all its parts are multiplied by, and its size while it is pressed.</summary>
public sealed record Feel
{
    public Color Normal { get; init; } = Color.White;

    /// <summary>Under the mouse. More than 1 makes its colours lighter.</summary>
    public Color Hovered { get; init; } = new(1.1f, 1.1f, 1.1f);
    public Color Pressed { get; init; } = new(0.94f, 0.94f, 0.94f);
    public Color Disabled { get; init; } = new(0.85f, 0.85f, 0.85f, 0.6f);

    /// <summary>Seconds from one colour to the next.</summary>
    public float Fade { get; init; } = 0.1f;

    /// <summary>Seconds for which a control that can't be used any more still looks as if: a short break is no news.</summary>
    public float Patience { get; init; }
    public float PressedScale { get; init; } = 0.94f;
    public float ScaleTime { get; init; } = 0.05f;
    public Cursor Cursor { get; init; } = Cursor.Hand;

    public static readonly Feel Usual = new();

    /// <summary>Shows nothing: for places whose parts move by themselves.</summary>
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

/// <summary>Something that a player uses. It shows whether it is pressed and whether it can be used at all.</summary>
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

    /// <summary>Its owner's switch; see <see cref="Usable"/>.</summary>
    public bool Interactable
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    } = true;

    /// <summary>A second switch, for whoever closes many controls at once: it leaves their owners' alone.</summary>
    public bool Blocked
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    }

    /// <summary>Neither it nor a group around it is switched off.</summary>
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

    /// <summary>Tapped while it can be used.</summary>
    protected abstract void Use();

    protected override void OnEnabled() => Refresh(instant: true);

    /// <summary>Parts that were added after it take its colour too.</summary>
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

    /// <summary>Looks as the state asks.</summary>
    protected virtual void Show(ControlState state, bool instant)
    {
        _fading?.Kill();
        // What appears in the middle of a short break looks as if there were none.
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

    /// <summary>All its parts but other controls on it, which show their own state.</summary>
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

    /// <summary>Times whatever size the object has of its own.</summary>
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
