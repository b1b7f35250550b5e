namespace Morvane.World.Profiles;

/// <summary>Statistics of a real player.</summary>
internal sealed class PlayerStatistics
{
    public DateTime began;

    /// <summary>Number of levels and daily challenges won, including repeated ones.</summary>
    public int games;

    /// <summary>How many times the player has helped club members.</summary>
    public int helps;

    /// <summary>Number of solved daily challenges, and the months in which the player has solved all of them, as in "2026-1".</summary>
    public int challenges;
    public List<string> trophies = [];

    /// <summary>
    /// Average number of levels won per day since the first session. <see cref="Tournaments.LevelRate"/> is more accurate, but may have been lost.
    /// </summary>
    public double GetLevelsPerDay(DateTime now) => Math.Clamp(games / Math.Max(1, (now - began).TotalDays), .5, 100);

    /// <summary>Updates the statistics from the game's own files.</summary>
    public void ApplySaveData(DateTime firstSession, int gamesPlayed, IReadOnlyCollection<DateOnly> days)
    {
        // Only accept an earlier start, as a later one means that the game has lost its files. With a wrong clock, both times are corrected to about
        // now. So ignore small differences.
        if (firstSession > default(DateTime) && (firstSession.AddMinutes(10) < began || began == default))
            began = firstSession;
        games = Math.Max(games, gamesPlayed);
        challenges = days.Count;
        trophies = [.. from day in days.Distinct()
                       group day by (day.Year, day.Month) into month
                       where month.Count() == DateTime.DaysInMonth(month.Key.Year, month.Key.Month)
                       orderby month.Key
                       select $"{month.Key.Year}-{month.Key.Month}"];
    }
}
