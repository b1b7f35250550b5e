namespace Morvane.World.Tournaments;

/// <summary>How much somebody usually plays: his rivals are chosen by it.</summary>
internal sealed class Rhythm
{
    private const double Days = 14;

    /// <summary>Wins of late; older ones count less and less.</summary>
    public double wins;
    public DateTime began, last;

    public void Win(DateTime now)
    {
        if (began == default)
            began = last = now;
        // The clock may have been ahead.
        wins = 1 + wins * Math.Exp(Math.Min(0, (last - now).TotalDays) / Days);
        last = now;
    }

    /// <summary>Who has just begun is reckoned by the days since then.</summary>
    public double LevelsADay(DateTime now)
    {
        var age = Math.Max(1, (now - began).TotalDays);
        return Math.Clamp(wins * Math.Exp((last - now).TotalDays / Days) / Days / (1 - Math.Exp(-age / Days)), .5, 100);
    }
}
