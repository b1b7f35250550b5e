using Morvane.Base;

namespace Morvane.Player;

/// <summary>The levels that the player has won, as reported by the server. In ascending order.</summary>
public sealed record LevelsInfoList(List<LevelInfo> levels)
{
    public LevelsInfoList(JsonData levels)
        : this([.. levels.Select(won => new LevelInfo(won["level"].Int, won["stars"].Int, won["points"].Int))]) { }
}

public sealed record LevelInfo(int level, int stars, int points);
