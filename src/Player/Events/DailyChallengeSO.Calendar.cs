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
        return FindLastUncompletedDay(wonDay, lastDay: wonDay.Day - 1) ?? FindFirstUncompletedDay(wonDay, firstDay: wonDay.Day + 1, lastDay) ?? lastDay;
    }

    private int? FindLastUncompletedDay(DateTime month, int lastDay) => GetUncompletedDays(month, 1, lastDay).Reverse().Cast<int?>().FirstOrDefault();
    private int? FindFirstUncompletedDay(DateTime month, int firstDay, int lastDay) =>
        GetUncompletedDays(month, firstDay, lastDay).Cast<int?>().FirstOrDefault();

    private IEnumerable<int> GetUncompletedDays(DateTime month, int firstDay, int lastDay) =>
        Enumerable.Range(firstDay, Math.Max(0, lastDay - firstDay + 1)).Where(day => !IsDayCompleted(month.Year, (E_Month)month.Month, day));

    private static bool IsCurrentMonth(DateTime date) => (date.Year, date.Month) == (Today.Year, Today.Month);
    private static int GetLastDayOfMonth(DateTime month) => DateTime.DaysInMonth(month.Year, month.Month);
}
