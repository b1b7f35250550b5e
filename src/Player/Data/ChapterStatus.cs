namespace Morvane.Player;

/// <summary>What the player has reached in a chapter, as its file keeps it. Levels not come to are missing.</summary>
public sealed class ChapterStatus
{
    public int chapterIndex;
    public List<SubchapterStatus> subchapters = [];
}

public sealed class SubchapterStatus
{
    public int subchapterIndex;
    public List<LevelStatus> levels = [];
}

/// <summary>The best results of a level; each is -1 until it is won.</summary>
public sealed class LevelStatus
{
    public int levelIndex = 1;
    public int numberOfStars = -1;

    /// <summary>In seconds.</summary>
    public float totalTime = -1;
    public int score = -1;
    public bool completed;

    /// <summary>Only where the map stands in for levels that are still to come.</summary>
    public bool isLocked;
}
