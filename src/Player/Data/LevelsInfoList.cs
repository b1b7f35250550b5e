using Morvane.Base;

namespace Morvane.Player;

/// <summary>The levels that the player has won, as reported by the server. In ascending order.</summary>
public sealed record LevelsInfoList(List<LevelInfo> levels)
{
    public LevelsInfoList(JsonData levels)
        : this([.. levels.Select(won => new LevelInfo(won["level"].Int, won["stars"].Int, won["points"].Int))]) { }
}

/// <summary>A won level, as reported by the server.</summary>
public sealed record LevelInfo(int level, int stars, int points)
{
    /// <param name="totalTime">Playing time in seconds; 0 or -1 if unknown. The server doesn't know this time.</param>
    public LevelStatus ToStatus(float totalTime) => new()
    {
        levelIndex = level,
        numberOfStars = stars,
        score = points,
        totalTime = totalTime,
        completed = true,
    };
}
