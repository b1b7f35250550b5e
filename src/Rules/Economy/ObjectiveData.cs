namespace Morvane.Rules;

/// <summary>An objective, and the player's progress towards it. Saved in files with these field names.</summary>
public sealed class ObjectiveData
{
    public int rewardAmount;
    public E_RewardType rewardType;
    public E_ObjectiveType objectiveType;
    public int progress;
    public int goal;
    public bool completed;
    public bool claimed;

    /// <summary>Number of the week to which a weekly objective belongs. The server numbers the weeks.</summary>
    public int week;

    /// <summary>
    /// Number of the current goal, from 1, as an all-time objective can have several goals. For the objective of a chapter, the number of the chapter
    /// minus 1. For weekly objectives, 0.
    /// </summary>
    public int part;

    /// <summary>Levels that were already counted towards the objective. Only used for the objective of chapter 2.</summary>
    public List<int> completedLevels = [];

    public ObjectiveData Copy()
    {
        var copy = (ObjectiveData)MemberwiseClone();
        copy.completedLevels = [.. completedLevels];
        return copy;
    }

    public void AddProgress(int amount) => SetProgress(progress + amount);

    public void SetProgress(int value)
    {
        progress = value;
        completed = value >= goal;
    }
}
