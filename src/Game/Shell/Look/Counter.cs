namespace Morvane.Game;

/// <summary>Shows the amount of something that the player owns, such as coins.</summary>
public sealed class Counter : Behaviour
{
    public required Label Label { get; init; }

    /// <summary>Icon of the counted item. New items fly to it.</summary>
    public required UIRect Icon { get; init; }

    public int Amount
    {
        get;
        set
        {
            field = value;
            Label.Text = Notation.SpacedNumber(value);
        }
    }
}
