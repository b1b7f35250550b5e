namespace Morvane.World.Rankings;

/// <summary>Limits how many wins count in rankings and tournaments. Otherwise, a script could win thousands of levels in seconds.</summary>
internal sealed class Pace
{
    /// <summary>
    /// Number of wins that count per day, and number of additional ones for the first evening. Even the most active players that we know of win
    /// fewer levels.
    /// </summary>
    private const double MostADay = 200, Evening = 200;

    /// <summary>Maximum number of unused wins that add up over time, for players who return after weeks offline.</summary>
    private const double LongestTime = 31 * MostADay;

    /// <summary>Average time that even very good players need to win a level.</summary>
    private const int SecondsAWin = 30;

    public double left = Evening;
    public DateTime at;

    /// <summary>Wisdom from wins that don't count in rankings.</summary>
    public int uncounted;

    /// <summary>Counts a win. Returns false if the player has won too many.</summary>
    /// <param name="began">Time of the player's first session.</param>
    public bool Allows(DateTime began, DateTime now)
    {
        var since = at > began ? at : began;
        left = Math.Min(LongestTime, left + MostADay * Math.Max(0, (now - since).TotalDays));
        at = now;
        if (left < 1)
            return false;
        left--;
        return true;
    }

    /// <summary>Maximum number of levels that a fast player can win in this time, including one that was already begun.</summary>
    public static int MostIn(TimeSpan time) =>
        (int)Math.Min(1 + time.TotalSeconds / SecondsAWin, MostADay * Math.Max(1, Math.Ceiling(time.TotalDays)));
}
