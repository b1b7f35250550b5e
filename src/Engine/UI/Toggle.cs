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
            ShowState(instant: true);
        }
    }

    /// <summary>Shows only while it is on.</summary>
    public UIRect? OnFace { get; set; }

    /// <summary>Slides from side to side.</summary>
    public UIRect? Knob { get; set; }

    /// <summary>How far the knob stands from the middle.</summary>
    public float KnobWay { get; set; }

    public event Action<bool>? Changed;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        ShowState(instant: true);
    }

    protected override void Use()
    {
        On = !On;
        ShowState(instant: false);
        Changed?.Invoke(On);
    }

    private void ShowState(bool instant)
    {
        OnFace?.Active = On;
        if (Knob is null)
            return;
        var to = On ? KnobWay : -KnobWay;
        if (instant)
            Knob.AnchoredPosition = new(to, 0);
        else
            Knob.MoveAnchoredXTo(to, 0.05f).From(-to);
    }
}
