namespace Morvane.Game;

/// <summary>A switch with its text, which is soft while it is off.</summary>
public sealed class SwitchLine(Toggle toggle, Label label) : Behaviour
{
    /// <summary>Setting it tells nobody: that is for the player's taps.</summary>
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
