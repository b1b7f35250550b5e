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

    /// <summary>For weekly objectives, the number of the week, which the server assigns. Otherwise 0.</summary>
    public int week;

    /// <summary>
    /// All-time objectives: number of the current goal, starting at 1. Objective of a chapter: number of the chapter minus 1. Weekly objectives: 0.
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
