namespace Morvane.World.Profiles;

/// <summary>Statistics of a real player.</summary>
internal sealed class PlayerStatistics
{
    /// <summary>Start of the player's first session, in UTC. On a remote server, it is the time of registration.</summary>
    public DateTime began;

    /// <summary>Number of levels and daily challenges won, including repeated ones.</summary>
    public int games;

    /// <summary>How many times the player has helped club members.</summary>
    public int helps;

    /// <summary>Number of solved daily challenges.</summary>
    public int challenges;

    /// <summary>Months in which the player solved all daily challenges. "2026-1" is January 2026.</summary>
    public List<string> trophies = [];

    /// <summary>
    /// Average number of levels won per day since the first session. Used to restore a lost tournament score, as the server may also have lost the
    /// player's <see cref="Tournaments.LevelRate"/>, which is more accurate.
    /// </summary>
    public double GetLevelsPerDay(DateTime now) => Math.Clamp(games / Math.Max(1, (now - began).TotalDays), .5, 100);

    /// <summary>Updates the statistics from the game's own files.</summary>
    /// <param name="firstSession">Start of the first session, in UTC; year 1 if it is unknown.</param>
    /// <param name="wonChallengeDays">Days whose daily challenges the player has solved.</param>
    public void ApplySaveData(DateTime firstSession, int gamesPlayed, IReadOnlyCollection<DateOnly> wonChallengeDays)
    {
        // Only accept an earlier first session, as a later one means that the game has lost its files. Ignore differences of up to ten minutes: after
        // the clock was set back, game and server each replace a future first session by their own current time.
        if (firstSession > default(DateTime) && (firstSession.AddMinutes(10) < began || began == default))
            began = firstSession;
        games = Math.Max(games, gamesPlayed);
        challenges = wonChallengeDays.Count;
        trophies = [.. from day in wonChallengeDays.Distinct()
                       group day by (day.Year, day.Month) into month
                       where month.Count() == DateTime.DaysInMonth(month.Key.Year, month.Key.Month)
                       orderby month.Key
                       select $"{month.Key.Year}-{month.Key.Month}"];
    }
}
