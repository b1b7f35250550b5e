namespace Morvane.Player;

public enum E_Month { January = 1, February, March, April, May, June, July, August, September, October, November, December }

/// <summary>The player's results for all daily challenges that they have started.</summary>
public sealed class DailyChallengeData
{
    public List<ChallengeYearData> years = [];

    public bool HasWonAtLeastOneTrophy => years.Exists(year => year.months.Exists(month => month.monthCompleted));

    /// <summary>All days whose challenges the player has won. Invalid dates in the saved data are left out.</summary>
    public IEnumerable<DateOnly> WonDays
    {
        get
        {
            foreach (var year in years)
                foreach (var month in year.months)
                    foreach (var day in month.days)
                        if (day.completed && DateOnly.TryParseExact($"{year.year}-{month.month:D}-{day.day}", "yyyy-M-d", out var date))
                            yield return date;
        }
    }

    public bool MonthIsCompleted(int year, E_Month month) => FindMonth(year, month) is { monthCompleted: true };

    public ChallengeMonthData? FindMonth(int year, E_Month month) =>
        years.Find(entry => entry.year == year)?.months.Find(entry => entry.month == month);

    public ChallengeDayData? FindDay(int year, E_Month month, int day) => FindMonth(year, month)?.days.Find(entry => entry.day == day);

    /// <summary>Returns the last day of a month whose challenge isn't won yet, up to <paramref name="lastDay"/>. Null if there is none.</summary>
    public int? FindLastUncompletedDay(DateTime month, int lastDay)
    {
        for (var day = lastDay; day > 0; day--)
            if (!IsDayCompleted(month, day))
                return day;
        return null;
    }

    /// <summary>Returns the first day of a month whose challenge isn't won yet, within a range of days. Null if there is none.</summary>
    public int? FindFirstUncompletedDay(DateTime month, int firstDay, int lastDay)
    {
        for (var day = firstDay; day <= lastDay; day++)
            if (!IsDayCompleted(month, day))
                return day;
        return null;
    }

    private bool IsDayCompleted(DateTime month, int day) => FindDay(month.Year, (E_Month)month.Month, day) is { completed: true };

    /// <summary>Adds a completed month from a player's profile, which doesn't contain the individual days.</summary>
    public void AddCompletedMonth(int year, E_Month month) => GetOrAddMonth(year, month).monthCompleted = true;

    public ChallengeYearData GetOrAddYear(int year)
    {
        var yearData = years.Find(entry => entry.year == year);
        if (yearData is null)
        {
            yearData = new ChallengeYearData { year = year };
            years.Add(yearData);
        }
        return yearData;
    }

    public ChallengeMonthData GetOrAddMonth(int year, E_Month month)
    {
        var months = GetOrAddYear(year).months;
        var monthData = months.Find(entry => entry.month == month);
        if (monthData is null)
        {
            monthData = new ChallengeMonthData { month = month };
            months.Add(monthData);
        }
        return monthData;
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

    /// <summary>
    /// True if the player has won the challenges of all days of the month. Stored because the profiles of other players don't contain the individual days.
    /// </summary>
    public bool monthCompleted;

    public bool AreAllDaysCompleted(int year) => days.Count == DateTime.DaysInMonth(year, (int)month) && days.TrueForAll(day => day.completed);
}

public sealed class ChallengeDayData
{
    public int day;

    /// <summary>Number of tiles at the start of the level.</summary>
    public int total_stones;

    /// <summary>Number of tiles that the player still has to clear.</summary>
    public int remaining_stones;

    /// <summary>True if the player has won the challenge of this day at least once.</summary>
    public bool completed;
}
