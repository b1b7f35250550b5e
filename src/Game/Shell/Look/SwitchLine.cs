namespace Morvane.Game;

/// <summary>A switch with a label. The label has a softer colour while the switch is off.</summary>
public sealed class SwitchLine(Toggle toggle, Label label) : Behaviour
{
    /// <summary>State of the switch. Setting this property doesn't raise an event.</summary>
    public bool IsOn
    {
        get => toggle.IsOn;
        set
        {
            toggle.IsOn = value;
            UpdateLabelColor(value);
        }
    }

    protected override void OnCreated() => toggle.Changed += UpdateLabelColor;

    private void UpdateLabelColor(bool isOn) => label.Color = isOn ? Theme.Ink : Theme.SoftInk;
}
