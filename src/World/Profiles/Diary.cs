namespace Morvane.World.Profiles;

/// <summary>What a player has done since he began.</summary>
internal sealed class Diary
{
    public DateTime began;

    /// <summary>Levels and challenges that he won, each time.</summary>
    public int games;

    /// <summary>For members of his clubs.</summary>
    public int helps;

    /// <summary>Daily challenges that he solved, and the months in which he solved them all, as in "2026-1".</summary>
    public int challenges;
    public List<string> trophies = [];

    /// <summary>Since he began. His rhythm knows better, unless it is lost.</summary>
    public double LevelsADay(DateTime now) => Math.Clamp(games / Math.Max(1, (now - began).TotalDays), .5, 100);

    /// <summary>Takes over what the player's own game says.</summary>
    public void Copy(DateTime firstSession, int gamesPlayed, IReadOnlyCollection<DateOnly> days)
    {
        // What his files have lost, they don't know any more. And both are "now" for a moment while the clock is wrong.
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
