namespace Morvane.Player;

public enum E_Month { January = 1, February, March, April, May, June, July, August, September, October, November, December }

/// <summary>The player's results for all daily challenges that they have started.</summary>
public sealed class DailyChallengeData
{
    public List<ChallengeYearData> years = [];

    public bool HasWonAtLeastOneTrophy => years.Exists(year => year.months.Exists(month => month.monthCompleted));

    public bool MonthIsCompleted(int year, E_Month month) => FindMonth(year, month) is { monthCompleted: true };

    public ChallengeMonthData? FindMonth(int year, E_Month month) =>
        years.Find(entry => entry.year == year)?.months.Find(entry => entry.month == month);

    /// <summary>Adds a completed month from a player's profile, which doesn't contain the individual days.</summary>
    public void AddCompletedMonth(int year, E_Month month) => GetOrAddYear(year).months.Add(new ChallengeMonthData { month = month, monthCompleted = true });

    public ChallengeYearData GetOrAddYear(int year)
    {
        if (years.Find(entry => entry.year == year) is { } known)
            return known;
        years.Add(new ChallengeYearData { year = year });
        return years[^1];
    }
}

public sealed class ChallengeYearData
{
    public int year;
    public List<ChallengeMonthData> months = [];
}

public sealed class ChallengeMonthData
{
    public E_Month month;
    public List<ChallengeDayData> days = [];

    /// <summary>True if the player has won the challenges of all days of the month.</summary>
    public bool monthCompleted;
}

public sealed class ChallengeDayData
{
    public int day;
    public int total_stones;
    public int remaining_stones;

    /// <summary>True if the player has won the challenge of this day at least once.</summary>
    public bool completed;
}
