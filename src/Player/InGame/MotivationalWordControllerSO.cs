using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Detects when the player completes a triple while the previous one is still disappearing.</summary>
public sealed class MotivationalWordControllerSO
{
    /// <summary>Tile type of the last triple; <see cref="E_TileType.empty_stone"/> once it has disappeared.</summary>
    public E_TileType ActiveMatchType { get; private set; }

    public bool AMatchIsHappening => ActiveMatchType != E_TileType.empty_stone;

    /// <summary>
    /// True if the player has completed a triple while the previous triple was still disappearing. The praise appears once that previous triple is gone.
    /// </summary>
    public bool CoolMustBeShownDueQuickMatch { get; private set; }

    public void StartTimeFrameForQuickMatch(E_TileType type)
    {
        CoolMustBeShownDueQuickMatch = AMatchIsHappening;
        ActiveMatchType = type;
    }

    public void StopTimeFrameForQuickMatch()
    {
        CoolMustBeShownDueQuickMatch = false;
        ActiveMatchType = E_TileType.empty_stone;
    }
}
