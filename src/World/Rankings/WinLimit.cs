namespace Morvane.World.Rankings;

/// <summary>Limits how many wins count in rankings and tournaments. Otherwise, a script could win thousands of levels in seconds.</summary>
internal sealed class WinLimit
{
    /// <summary>Number of wins that count per day. Even the most active known players win fewer levels.</summary>
    private const double MaxWinsPerDay = 200;

    /// <summary>Initial value of <see cref="left"/>, so that the first wins of a new player count immediately.</summary>
    private const double InitialWinAllowance = 200;

    /// <summary>Maximum value of <see cref="left"/>. It is high enough for players who report their wins after weeks offline.</summary>
    private const double MaxWinAllowance = 31 * MaxWinsPerDay;

    /// <summary>Average number of seconds that even very good players need to win a level.</summary>
    private const int SecondsPerWin = 30;

    /// <summary>Number of further wins that can count in rankings and tournaments. Increases by <see cref="MaxWinsPerDay"/> each day.</summary>
    public double left = InitialWinAllowance;

    /// <summary>When the player last won a level.</summary>
    public DateTime at;

    /// <summary>Amount of wisdom from wins that exceeded the limit. It doesn't count in rankings.</summary>
    public int uncounted;

    /// <summary>Counts a win towards the limit. Returns false if the limit is reached, so that the win doesn't count in rankings and tournaments.</summary>
    /// <param name="firstSession">Time of the player's first session.</param>
    public bool TryCountWin(DateTime firstSession, DateTime now)
    {
        var since = at > firstSession ? at : firstSession;
        left = Math.Min(MaxWinAllowance, left + MaxWinsPerDay * Math.Max(0, (now - since).TotalDays));
        at = now;
        if (left < 1)
            return false;
        left--;
        return true;
    }

    /// <summary>Maximum number of levels that a fast player can win in this period, including one that they had already started.</summary>
    public static int GetMaxWins(TimeSpan duration)
    {
        var maxWinsBySpeed = 1 + duration.TotalSeconds / SecondsPerWin;
        var startedDays = Math.Max(1, Math.Ceiling(duration.TotalDays));
        return (int)Math.Min(maxWinsBySpeed, MaxWinsPerDay * startedDays);
    }
}
