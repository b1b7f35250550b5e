using Morvane.Base;

namespace Morvane.Player;

/// <summary>Won levels from the server, in ascending order.</summary>
public sealed record LevelsInfoList(List<LevelInfo> levels)
{
    public LevelsInfoList(JsonData levels)
        : this([.. levels.Select(won => new LevelInfo(won["level"].Int, won["stars"].Int, won["points"].Int))]) { }
}

public sealed record LevelInfo(int level, int stars, int points);
