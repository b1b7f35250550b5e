namespace Morvane.World;

/// <summary>Limits how many times per day a player can do something.</summary>
internal sealed class DailyLimit
{
    /// <summary>Day on which the actions were counted, see <see cref="DateOnly.DayNumber"/>.</summary>
    public int day;

    /// <summary>Number of times that the player has done each action on <see cref="day"/>.</summary>
    public Dictionary<string, int> times = [];

    /// <summary>
    /// Counts an action, or returns false if its limit for the day is already reached. A date before <see cref="day"/> doesn't reset the counts.
    /// </summary>
    public bool TryCountAction(string action, DateOnly today, int maxCount)
    {
        if (today.DayNumber > day)
        {
            day = today.DayNumber;
            times = [];
        }
        if (times.GetValueOrDefault(action) >= maxCount)
            return false;
        times[action] = times.GetValueOrDefault(action) + 1;
        return true;
    }
}
