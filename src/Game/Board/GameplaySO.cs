using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The level that is being played, or about to be.</summary>
public sealed class GameplaySO
{
    public E_LevelType selectedLevelType;
    public int currentLevelIndex;
    public LevelStructure currentLevel = new();
    public bool playerIsInGameplay;

    /// <summary>How large the board is drawn; effects on it follow.</summary>
    public float currentBoardTotalScale = 1;

    /// <summary>Won in this level for the golden-tile tournament.</summary>
    public int GoldenTilesCounter { get; set; }
}
