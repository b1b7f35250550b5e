namespace Morvane.Game;

/// <summary>A text with a background of its own, such as a ribbon or a pill.</summary>
public sealed class LabelPanel : Behaviour
{
    public required Label Label { get; init; }

    /// <summary>Icon before the text; null if there is none.</summary>
    public Image? Icon { get; init; }
}
