namespace Morvane.Game;

/// <summary>A switch with a text. The text gets a softer colour while the switch is off.</summary>
public sealed class SwitchLine(Toggle toggle, Label label) : Behaviour
{
    /// <summary>State of the switch. Setting it raises no event; only a tap by the player does.</summary>
    public bool On
    {
        get => toggle.On;
        set
        {
            toggle.On = value;
            Soften(value);
        }
    }

    protected override void OnCreated() => toggle.Changed += Soften;

    private void Soften(bool on) => label.Color = on ? Look.Ink : Look.SoftInk;
}
