namespace Morvane.Player;

// Which day the calendar offers first: the latest that is still to be won, and never one that is still to come.
public sealed partial class DailyChallengeSO
{
    private static DateTime Today => LocalTime.Now.Date;

    /// <summary>When the calendar opens.</summary>
    public int GetDefaultMonthSelection() => LastOpenDay(Today, from: Today.Day) ?? Today.Day;

    /// <summary>When another month is turned to.</summary>
    public int GetSelectedDayWhenChangingMonths(DateTime month)
    {
        if (IsThisMonth(month))
            return GetDefaultMonthSelection();
        var last = LastDayOf(month);
        return LastOpenDay(month, from: last) ?? last;
    }

    /// <summary>The nearest open day before a won one, else after it.</summary>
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
