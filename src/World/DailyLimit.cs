namespace Morvane.World;

/// <summary>How often things were done today.</summary>
internal sealed class DailyLimit
{
    public int day;
    public Dictionary<string, int> times = [];

    /// <summary>Counts one more, if it may be. Days never go back.</summary>
    public bool Allow(string what, DateOnly today, int most)
    {
        if (today.DayNumber > day)
            (day, times) = (today.DayNumber, []);
        if (times.GetValueOrDefault(what) >= most)
            return false;
        times[what] = times.GetValueOrDefault(what) + 1;
        return true;
    }
}
