namespace Morvane.Player;

/// <summary>The player's saved results in a chapter. Contains only levels that the player has reached.</summary>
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

/// <summary>The player's best results in a level. Stars and score are -1 until the level is won.</summary>
public sealed class LevelStatus
{
    public int levelIndex = 1;
    public int numberOfStars = -1;

    /// <summary>Duration of the player's fastest win in seconds. 0 or -1 if unknown, e.g. because the level was won on another computer.</summary>
    public float totalTime = -1;
    public int score = -1;
    public bool completed;

    /// <summary>Only true in placeholders that the map shows for levels not reached yet.</summary>
    public bool isLocked;
}
