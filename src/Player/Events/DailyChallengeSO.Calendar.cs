namespace Morvane.Player;

// Selects a day in the calendar: the latest one that the player hasn't won yet, but never a day in the future.
public sealed partial class DailyChallengeSO
{
    private static DateTime Today => LocalTime.Now.Date;

    /// <summary>Day to select when the calendar opens.</summary>
    public int GetDefaultMonthSelection() => LastOpenDay(Today, from: Today.Day) ?? Today.Day;

    /// <summary>Day to select when the player turns to another month.</summary>
    public int GetSelectedDayWhenChangingMonths(DateTime month)
    {
        if (IsThisMonth(month))
            return GetDefaultMonthSelection();
        var last = LastDayOf(month);
        return LastOpenDay(month, from: last) ?? last;
    }

    /// <summary>Day to select after a win: the closest earlier day that isn't won yet, otherwise the next later one.</summary>
    public int GetPreselectedDayAfterCompletedADailyChallenge(DateTime won)
    {
        var last = IsThisMonth(won) ? Today.Day : LastDayOf(won);
        return LastOpenDay(won, from: won.Day - 1) ?? FirstOpenDay(won, from: won.Day + 1, last) ?? last;
    }

    private int? LastOpenDay(DateTime month, int from) => OpenDays(month, 1, from).Reverse().Cast<int?>().FirstOrDefault();
    private int? FirstOpenDay(DateTime month, int from, int last) => OpenDays(month, from, last).Cast<int?>().FirstOrDefault();

    private IEnumerable<int> OpenDays(DateTime month, int from, int last) =>
        Enumerable.Range(from, Math.Max(0, last - from + 1)).Where(day => !IsDayCompleted(month.Year, (E_Month)month.Month, day));

    private static bool IsThisMonth(DateTime date) => (date.Year, date.Month) == (Today.Year, Today.Month);
    private static int LastDayOf(DateTime month) => DateTime.DaysInMonth(month.Year, month.Month);
}
