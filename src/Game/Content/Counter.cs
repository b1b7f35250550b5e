using Morvane.Engine;

namespace Morvane.Game;

/// <summary>What a player has of something.</summary>
public sealed class Counter : Behaviour
{
    public required Label Label { get; init; }

    public string Text { get => Label.Text; set => Label.Text = value; }
}
