namespace Morvane.World.Tournaments;

/// <summary>How many levels a player usually wins per day. Used to choose rivals of similar strength.</summary>
internal sealed class LevelRate
{
    /// <summary>After this many days, a win only counts for 37 % (1/e).</summary>
    private const double AveragingDays = 14;

    /// <summary>Weighted number of wins. The older a win, the less it counts.</summary>
    public double wins;

    /// <summary>Time of the first win.</summary>
    public DateTime began;

    /// <summary>Time of the last win.</summary>
    public DateTime last;

    public void RecordWin(DateTime now)
    {
        if (began == default)
        {
            began = now;
            last = now;
        }
        // The weight of earlier wins. If the clock was ahead, the last win may be in the future. Then they keep their full weight.
        var weight = Math.Exp(Math.Min(0, (last - now).TotalDays) / AveragingDays);
        wins = 1 + wins * weight;
        last = now;
    }

    /// <summary>
    /// Average number of levels won per day, in which recent days count more. For new players, only the days since their first win count.
    /// </summary>
    public double GetLevelsPerDay(DateTime now)
    {
        var currentWins = wins * Math.Exp((last - now).TotalDays / AveragingDays);
        // Near 0 for a new player, and near 1 for somebody who has played for months.
        var daysSinceFirstWin = Math.Max(1, (now - began).TotalDays);
        var observedFraction = 1 - Math.Exp(-daysSinceFirstWin / AveragingDays);
        return Math.Clamp(currentWins / AveragingDays / observedFraction, .5, 100);
    }
}
