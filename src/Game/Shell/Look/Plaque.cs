namespace Morvane.Game;

/// <summary>A text on its own ground, such as a ribbon or a pill. It may change.</summary>
public sealed class Plaque : Behaviour
{
    public required Label Label { get; init; }

    /// <summary>The picture before the text, if there is one.</summary>
    public Image? Icon { get; init; }
}
