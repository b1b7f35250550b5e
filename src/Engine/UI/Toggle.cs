namespace Morvane.Engine;

/// <summary>A switch between two states.</summary>
public sealed class Toggle : Control
{
    public Toggle() => Feel = Feel.Usual with { PressedScale = 1 };

    /// <summary>Setting it raises no event: that tells only of the player's taps.</summary>
    public bool On
    {
        get;
        set
        {
            field = value;
            Show();
        }
    }

    /// <summary>Shows only while it is on.</summary>
    public UIRect? OnFace { get; init; }

    /// <summary>Slides from side to side, this far from the middle.</summary>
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
