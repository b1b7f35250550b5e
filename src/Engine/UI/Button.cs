namespace Morvane.Engine;

/// <summary>Does something when it is tapped.</summary>
public class Button : Control
{
    public event Action? Tapped;

    /// <summary>What is written on it, if it was built with a text.</summary>
    public Label? Label { get; set; }

    /// <summary>Does what a tap does, also while a player can't tap it.</summary>
    public void Tap() => Tapped?.Invoke();

    protected override void Use() => Tapped?.Invoke();
}
