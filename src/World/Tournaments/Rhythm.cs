namespace Morvane.World.Tournaments;

/// <summary>How many levels a player usually wins. Used to choose rivals.</summary>
internal sealed class Rhythm
{
    private const double Days = 14;

    /// <summary>Number of recent wins. The older a win, the less it counts.</summary>
    public double wins;
    public DateTime began, last;

    public void Win(DateTime now)
    {
        if (began == default)
            began = last = now;
        // The last win is in the future if the clock was ahead.
        wins = 1 + wins * Math.Exp(Math.Min(0, (last - now).TotalDays) / Days);
        last = now;
    }

    /// <summary>Average number of levels won per day. For new players, only the days since their first win count.</summary>
    public double LevelsADay(DateTime now)
    {
        var age = Math.Max(1, (now - began).TotalDays);
        return Math.Clamp(wins * Math.Exp((last - now).TotalDays / Days) / Days / (1 - Math.Exp(-age / Days)), .5, 100);
    }
}
