namespace Morvane.Game;

/// <summary>What a player has of something.</summary>
public sealed class Counter : Behaviour
{
    public required Label Label { get; init; }

    /// <summary>The picture of what it counts: more of that flies there.</summary>
    public required UIRect Icon { get; init; }

    public int Amount
    {
        get;
        set => Label.Text = Notation.SpacedNumber(field = value);
    }
}
