namespace Morvane.Engine;

/// <summary>A switch between two states.</summary>
public sealed class Toggle : Control
{
    public Toggle() => ControlFeedback = ControlFeedback.Default with { PressedScale = 1 };

    /// <summary>Whether the toggle is on. Setting it doesn't raise <see cref="Changed"/>.</summary>
    public bool IsOn
    {
        get;
        set
        {
            field = value;
            Show();
        }
    }

    /// <summary>Part that is only visible while the toggle is on.</summary>
    public UIRect? RectWhenOn { get; init; }

    /// <summary>Part that is <see cref="KnobDistance"/> units to the right of the centre while the toggle is on, and to the left while it is off.</summary>
    public UIRect? Knob { get; init; }
    public float KnobDistance { get; init; }

    public event Action<bool>? Changed;

    protected override void OnCreated() => Show();

    protected override void OnTapped()
    {
        IsOn = !IsOn;
        Knob?.MoveAnchoredXTo(Knob.AnchoredPosition.X, 0.05f).From(-Knob.AnchoredPosition.X);
        Changed?.Invoke(IsOn);
    }

    private void Show()
    {
        RectWhenOn?.Active = IsOn;
        Knob?.AnchoredPosition = new(IsOn ? KnobDistance : -KnobDistance, 0);
    }
}
