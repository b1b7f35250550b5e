namespace Morvane.Game;

/// <summary>The days of a month in the calendar, with a row for each week. Their appearance shows the player's results.</summary>
internal sealed class MonthGrid
{
    private const int DaysPerWeek = 7, MaxDaysPerMonth = 31;
    private const float ColumnWidth = 160, RowHeight = 187;

    private readonly UIRect _plate;
    private readonly List<DailyChallengeDayElement> _days = [];
    private readonly Action<DateTime> _onDayClicked;

    public MonthGrid(UIRect page, Action<DateTime> onDayClicked)
    {
        _onDayClicked = onDayClicked;
        _plate = page.AddPicture(Picture.plate).At(36, 906, 1170, 1012).Rect;
        for (var i = 0; i < MaxDaysPerMonth; i++)
            _days.Add(_plate.AddRect("Day").Sized(146, 161).Add<DailyChallengeDayElement>());
    }

    /// <summary>The day whose medal is still flying. It doesn't look won yet. Only valid while <see cref="DailyChallengeSO.justEarnedMedal"/> is set.</summary>
    public UIRect? NewlyWonDay { get; private set; }

    /// <param name="firstDay">First day of the month.</param>
    /// <param name="selectedDay">Null if no day is selected.</param>
    public void Show(DateTime firstDay, DateTime? selectedDay, DateTime now)
    {
        var dayCount = DateTime.DaysInMonth(firstDay.Year, firstDay.Month);
        // A week begins with Monday, but DayOfWeek with Sunday.
        var daysBeforeFirst = ((int)firstDay.DayOfWeek + DaysPerWeek - 1) % DaysPerWeek;
        for (var i = 0; i < _days.Count; i++)
        {
            var element = _days[i];
            element.Object.Active = i < dayCount;
            if (i >= dayCount)
                continue;
            var (row, column) = Math.DivRem(daysBeforeFirst + i, DaysPerWeek);
            element.Centred(105 + ColumnWidth * column, 127 + RowHeight * row);
            ShowDay(element, firstDay.AddDays(i), selectedDay, now);
        }
        var rowCount = (daysBeforeFirst + dayCount + DaysPerWeek - 1) / DaysPerWeek;
        _plate.Sized(0, 264 + RowHeight * (rowCount - 1));
    }

    private void ShowDay(DailyChallengeDayElement element, DateTime date, DateTime? selectedDay, DateTime now)
    {
        if (DailyChallenges.justEarnedMedal && date == DailyChallenges.medalEarnedDate)
        {
            NewlyWonDay = element.Rect;
            element.SetDayStatus(date, isSelected: false, isWon: false, progress: 0, isFuture: false, onClicked: null);
            return;
        }
        var result = DailyChallenges.GetChallgendeDayData(date);
        element.SetDayStatus(date, isSelected: date == selectedDay, isWon: result is { completed: true },
            progress: GetProgress(result), isFuture: date > now, _onDayClicked);
    }

    /// <summary>Returns the fraction of a day's tiles that the player has removed, from 0 to 1.</summary>
    private static float GetProgress(ChallengeDayData? result)
    {
        if (result is null || result.total_stones <= 0)
            return 0;
        return (result.total_stones - result.remaining_stones) / (float)result.total_stones;
    }
}
