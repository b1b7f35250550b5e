namespace Morvane.World;

/// <summary>Limits how many times per day a player can do something.</summary>
internal sealed class DailyLimit
{
    public int day;
    public Dictionary<string, int> times = [];

    /// <summary>Counts an action. Returns false if its limit for the day is already reached. An earlier date doesn't reset the counts.</summary>
    public bool TryCount(string action, DateOnly today, int maxCount)
    {
        if (today.DayNumber > day)
            (day, times) = (today.DayNumber, []);
        if (times.GetValueOrDefault(action) >= maxCount)
            return false;
        times[action] = times.GetValueOrDefault(action) + 1;
        return true;
    }
}
