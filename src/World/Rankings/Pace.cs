namespace Morvane.World.Rankings;

/// <summary>How many wins of a player rankings and tournaments believe: a script wins thousands of levels in some seconds.</summary>
internal sealed class Pace
{
    /// <summary>Who plays more than anybody we know of still finds all of it counted. An evening is believed in advance.</summary>
    private const double MostADay = 200, Evening = 200;

    /// <summary>For who comes back after a long time without a connection.</summary>
    private const double LongestTime = 31 * MostADay;

    /// <summary>A board can't be cleared faster on average, however good somebody is.</summary>
    private const int SecondsAWin = 30;

    public double left = Evening;
    public DateTime at;

    /// <summary>Wisdom that counts for himself alone.</summary>
    public int uncounted;

    /// <summary>One more was won.</summary>
    /// <param name="began">When the player first came.</param>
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

    /// <summary>As many as a fast player can win in a time, with the level in which he was when it began. Nothing is believed in advance.</summary>
    public static int MostIn(TimeSpan time) =>
        (int)Math.Min(1 + time.TotalSeconds / SecondsAWin, MostADay * Math.Max(1, Math.Ceiling(time.TotalDays)));
}
