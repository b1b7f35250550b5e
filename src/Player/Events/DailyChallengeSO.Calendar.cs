namespace Morvane.Player;

// Selects a day in the calendar: usually the latest day whose challenge the player hasn't won yet, and never a day in the future.
public sealed partial class DailyChallengeSO
{
    private static DateTime Today => LocalTime.Now.Date;

    /// <summary>Day to select when the calendar opens.</summary>
    public int GetDefaultMonthSelection() => FindLastUncompletedDay(Today, lastDay: Today.Day) ?? Today.Day;

    /// <summary>Day to select when the player turns to another month.</summary>
    public int GetSelectedDayWhenChangingMonths(DateTime month)
    {
        if (IsCurrentMonth(month))
            return GetDefaultMonthSelection();
        var lastDay = GetLastDayOfMonth(month);
        return FindLastUncompletedDay(month, lastDay: lastDay) ?? lastDay;
    }

    /// <summary>Day to select after a win: the closest earlier day whose challenge isn't won yet, otherwise the next later one.</summary>
    public int GetPreselectedDayAfterCompletedADailyChallenge(DateTime wonDay)
    {
        var lastDay = IsCurrentMonth(wonDay) ? Today.Day : GetLastDayOfMonth(wonDay);
        return FindLastUncompletedDay(wonDay, lastDay: wonDay.Day - 1)
            ?? FindFirstUncompletedDay(wonDay, firstDay: wonDay.Day + 1, lastDay)
            ?? lastDay;
    }

    private int? FindLastUncompletedDay(DateTime month, int lastDay)
    {
        for (var day = lastDay; day > 0; day--)
            if (!IsDayCompleted(month.Year, (E_Month)month.Month, day))
                return day;
        return null;
    }

    private int? FindFirstUncompletedDay(DateTime month, int firstDay, int lastDay)
    {
        for (var day = firstDay; day <= lastDay; day++)
            if (!IsDayCompleted(month.Year, (E_Month)month.Month, day))
                return day;
        return null;
    }

    private static bool IsCurrentMonth(DateTime date) => date.Year == Today.Year && date.Month == Today.Month;
    private static int GetLastDayOfMonth(DateTime month) => DateTime.DaysInMonth(month.Year, month.Month);
}
