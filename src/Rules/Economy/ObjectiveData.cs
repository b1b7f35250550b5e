namespace Morvane.Rules;

/// <summary>One objective as it is saved.</summary>
public sealed class ObjectiveData
{
    public int rewardAmount;
    public E_RewardType rewardType;
    public E_ObjectiveType objectiveType;
    public int progress;
    public int goal;
    public bool completed;
    public bool claimed;

    /// <summary>The server's week of a weekly objective.</summary>
    public int week;

    /// <summary>The step on its ladder, from 1; for a chapter's objective the chapter less 1.</summary>
    public int part;

    /// <summary>Levels that count already; only chapter 2 keeps them.</summary>
    public List<int> completedLevels = [];

    public ObjectiveData Copy()
    {
        var copy = (ObjectiveData)MemberwiseClone();
        copy.completedLevels = [.. completedLevels];
        return copy;
    }

    public void Add(int amount) => SetProgress(progress + amount);

    public void SetProgress(int value)
    {
        progress = value;
        completed = value >= goal;
    }
}
