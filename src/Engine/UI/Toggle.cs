namespace Morvane.Engine;

/// <summary>A switch between two states.</summary>
public sealed class Toggle : Control
{
    public Toggle() => Feel = Feel.Usual with { PressedScale = 1 };

    /// <summary>Whether the toggle is on. Setting it doesn't raise <see cref="Changed"/>.</summary>
    public bool On
    {
        get;
        set
        {
            field = value;
            Show();
        }
    }

    /// <summary>Part that is only visible while the toggle is on.</summary>
    public UIRect? OnFace { get; init; }

    /// <summary>Part that slides <see cref="KnobWay"/> units to the right of the centre if on, and to the left if off.</summary>
    public UIRect? Knob { get; init; }
    public float KnobWay { get; init; }

    public event Action<bool>? Changed;

    protected override void OnCreated() => Show();

    protected override void Use()
    {
        On = !On;
        Knob?.MoveAnchoredXTo(Knob.AnchoredPosition.X, 0.05f).From(-Knob.AnchoredPosition.X);
        Changed?.Invoke(On);
    }

    private void Show()
    {
        OnFace?.Active = On;
        Knob?.AnchoredPosition = new(On ? KnobWay : -KnobWay, 0);
    }
}
