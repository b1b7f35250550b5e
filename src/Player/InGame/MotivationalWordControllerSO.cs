using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Notices when a triple is made while the one before it still vanishes.</summary>
public sealed class MotivationalWordControllerSO
{
    /// <summary>The triple that was noted last; the blank stone for none.</summary>
    public E_TileType ActiveMatchType { get; private set; }

    /// <summary>It has not vanished yet.</summary>
    public bool AMatchIsHappening => ActiveMatchType != E_TileType.empty_stone;

    /// <summary>The player was quick: worth a word as soon as the first of the two is gone.</summary>
    public bool CoolMustBeShownDueQuickMatch { get; private set; }

    public void StartTimeFrameForQuickMatch(E_TileType type) => (CoolMustBeShownDueQuickMatch, ActiveMatchType) = (AMatchIsHappening, type);
    public void StopTimeFrameForQuickMatch() => (CoolMustBeShownDueQuickMatch, ActiveMatchType) = (false, E_TileType.empty_stone);
}
