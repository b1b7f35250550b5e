namespace Morvane.World.Tournaments;

/// <summary>How many levels a player usually wins per day. Used to choose rivals of similar strength.</summary>
internal sealed class LevelRate
{
    /// <summary>After this many days, a win only counts for 37 % (1/e).</summary>
    private const double AveragingDays = 14;

    /// <summary>Weighted number of wins, as of <see cref="last"/>. The older a win, the less it counts.</summary>
    public double wins;

    /// <summary>Time of the first win.</summary>
    public DateTime began;

    /// <summary>Time of the latest win.</summary>
    public DateTime last;

    /// <param name="winTime">When the level was won. Wins may be reported days later, and not in chronological order.</param>
    /// <param name="now">The current time.</param>
    public void RecordWin(DateTime winTime, DateTime now)
    {
        if (began == default || winTime < began)
            began = winTime;
        // If the clock was ahead, the latest win may be in the future.
        if (last > now)
            last = now;
        if (winTime >= last)
        {
            wins = 1 + wins * GetWeight(winTime - last);
            last = winTime;
        }
        else
            wins += GetWeight(last - winTime);
    }

    private static double GetWeight(TimeSpan age) => Math.Exp(-age.TotalDays / AveragingDays);

    /// <summary>
    /// Average number of levels won per day up to the latest win, in which recent days count more. For new players, only the days since their first win
    /// count.
    /// </summary>
    public double GetLevelsPerDay()
    {
        // Near 0 for a new player, and near 1 for somebody who has played for months.
        var daysSinceFirstWin = Math.Max(1, (last - began).TotalDays);
        var observedFraction = 1 - Math.Exp(-daysSinceFirstWin / AveragingDays);
        return Math.Clamp(wins / AveragingDays / observedFraction, .5, 100);
    }
}
