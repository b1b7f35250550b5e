namespace Morvane.Game;

/// <summary>Which tutorials the player has seen.</summary>
public sealed class TutorialSO
{
}
