using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Detects when the player completes a match while the tiles of the previous match are still disappearing.</summary>
public sealed class MotivationalWordControllerSO
{
    /// <summary>Tile type of the last match; <see cref="E_TileType.empty_stone"/> once its tiles have disappeared.</summary>
    public E_TileType ActiveMatchType { get; private set; }

    public bool AMatchIsHappening => ActiveMatchType != E_TileType.empty_stone;

    /// <summary>
    /// True if the player has completed a match while the tiles of the previous match were still disappearing. The praise appears once those are gone.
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
