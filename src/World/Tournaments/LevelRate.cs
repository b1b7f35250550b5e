namespace Morvane.World.Tournaments;

/// <summary>How many levels a player usually wins per day. Used to choose rivals of similar strength.</summary>
internal sealed class LevelRate
{
    /// <summary>After this many days, a win only counts for 37 % (1/e).</summary>
    private const double AveragingDays = 14;

    /// <summary>Number of recent wins. The older a win, the less it counts.</summary>
    public double wins;

    /// <summary>Times of the first and of the last win.</summary>
    public DateTime began, last;

    public void RecordWin(DateTime now)
    {
        if (began == default)
            began = last = now;
        // The last win is in the future if the clock was ahead.
        wins = 1 + wins * Math.Exp(Math.Min(0, (last - now).TotalDays) / AveragingDays);
        last = now;
    }

    /// <summary>Average number of levels won per day. For new players, only the days since their first win count.</summary>
    public double GetLevelsPerDay(DateTime now)
    {
        var age = Math.Max(1, (now - began).TotalDays);
        return Math.Clamp(wins * Math.Exp((last - now).TotalDays / AveragingDays) / AveragingDays / (1 - Math.Exp(-age / AveragingDays)), .5, 100);
    }
}
