using System.Globalization;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The level of every day since 2023: which are won, and which one is played.</summary>
public sealed partial class DailyChallengeSO
{
    public const string DAILY_CHALLENGE_DATA_FILENAME = "daily_challenge_data.qdrz", DAILY_CHALLENGE_DIRECTORY = "DailyChallengeLevelsStatus";

    /// <summary>What a day that was won on another machine is thought to have had.</summary>
    private const int TilesOfARecoveredDay = 144;

    /// <summary>The day that is played had been won before.</summary>
    public bool DidReplayLevel;

    /// <summary>A day was won for the first time, and its medal is still to be shown.</summary>
    public bool justEarnedMedal;
    public DateTime medalEarnedDate;

    /// <summary>A month is complete, and its trophy is still to be shown.</summary>
    public bool shouldTriggerMonthTrophyAwardPopup;

    /// <summary>The month whose trophy is celebrated.</summary>
    public DateTime CompletedMonth;

    /// <summary>The next look at the calendar begins with a month that was chosen among the player's trophies.</summary>
    public bool openSelectedMonthFromProfile;
    public DateTime selectedMonthFromProfileDate;

    private readonly StoredRecord<DailyChallengeData> _file = new(DAILY_CHALLENGE_DATA_FILENAME);

    public DateTime FirstDailyChallengeDate { get; } = new(2023, 1, 1);

    /// <summary>None before the first day is played.</summary>
    public DailyChallengeDayInfo? CurrentDateDailyChallenge { get; set; }

    public bool IsTodayChallengeCompleted => IsDayCompleted(LocalTime.Now);
    public bool IsCurrentDateChallengeCompleted => CurrentDateDailyChallenge is { } day && IsDayCompleted(day.Date);

    /// <summary>The day that is played, as the player's language writes it.</summary>
    public string CurrentDateLocalized => CurrentDateDailyChallenge is { } day ? LocalizationManager.GetDate(day.Date) : "";

    public bool IsDayCompleted(int year, E_Month month, int day) => FindDay(year, month, day) is { completed: true };
    private bool IsDayCompleted(DateTime date) => IsDayCompleted(date.Year, (E_Month)date.Month, date.Day);

    public ChallengeDayData? GetChallgendeDayData(DateTime date) => FindDay(date.Year, (E_Month)date.Month, date.Day);

    internal IEnumerable<DateOnly> WonDays =>
        from year in _file.Record.years from month in year.months from day in month.days
        where day.completed && DateOnly.TryParseExact($"{year.year}-{month.month:D}-{day.day}", "yyyy-M-d", out _)
        select new DateOnly(year.year, (int)month.month, day.day);

    private ChallengeDayData? FindDay(int year, E_Month month, int day) =>
        _file.Record.FindMonth(year, month)?.days.Find(entry => entry.day == day);

    public bool IsMonthCompleted(int year, E_Month month) =>
        _file.Record.FindMonth(year, month) is { } entry && AllDaysWon(year, entry);

    private static bool AllDaysWon(int year, ChallengeMonthData month) =>
        month.days.Count == DateTime.DaysInMonth(year, (int)month.month) && month.days.TrueForAll(day => day.completed);

    /// <summary>Writes down how a day stands. The caller saves.</summary>
    /// <param name="triggerMonthTrophy">Whether a month that this completes is to be celebrated.</param>
    public void RegisterDailyChallengeDayInfo(int day, E_Month month, int year, int totalTiles, int remainingTiles, bool markAsCompleted,
        bool triggerMonthTrophy)
    {
        var months = _file.Record.YearOf(year).months;
        if (months.Find(entry => entry.month == month) is not { } inMonth)
            months.Add(inMonth = new ChallengeMonthData { month = month });
        if (inMonth.days.Find(entry => entry.day == day) is { } known)
        {
            known.remaining_stones = remainingTiles;
            known.completed |= markAsCompleted;
        }
        else
            inMonth.days.Add(new ChallengeDayData
            {
                day = day, total_stones = totalTiles, remaining_stones = remainingTiles, completed = markAsCompleted,
            });

        // A month that was complete before is no news: its days may be played again.
        var wasCompleted = inMonth.monthCompleted;
        inMonth.monthCompleted = AllDaysWon(year, inMonth);
        if (!inMonth.monthCompleted)
            shouldTriggerMonthTrophyAwardPopup = false;
        else if (!wasCompleted && triggerMonthTrophy)
        {
            shouldTriggerMonthTrophyAwardPopup = true;
            ObjectivesRegister.PlayerCompletedAFullMonth();
        }
    }

    /// <summary>Writes down how the day that is played stands.</summary>
    public void SaveCurrentDailyChallengeDate(int totalTiles, int remainingTiles, bool markAsCompleted)
    {
        if (CurrentDateDailyChallenge is not { } day)
            return;
        RegisterDailyChallengeDayInfo(day.Day, day.Month, day.Year, totalTiles, remainingTiles, markAsCompleted, true);
        SaveDailyChallengeData();
    }

    /// <summary>Takes the days that an account has won elsewhere, and those won here of which the server is still to hear.</summary>
    public void RecoveredAccountDailyChallenges(JsonData dates)
    {
        Reset();
        AddDays(dates.Concat(PlayerProgressAPI.UntoldDays));
    }

    /// <summary>Takes days that were won, though their file was lost since.</summary>
    internal void AddDays(IEnumerable<JsonData> dates)
    {
        foreach (var text in dates)
            if (DateTime.TryParseExact(text.Text, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date))
                RegisterDailyChallengeDayInfo(date.Day, (E_Month)date.Month, date.Year, TilesOfARecoveredDay, 0, true, false);
        SaveDailyChallengeData();
    }

    public IEnumerator<Wait> LoadDailyChallengeData()
    {
        if (!_file.Read())
            Log.Debug("daily challenge file is Null or Empty");
        TakeBegunDays();
        ReportDayLeftOver();
        yield return Wait.Frame;
    }

    /// <summary>The player's profile shows the same months.</summary>
    public void SaveDailyChallengeData()
    {
        Profile.selfPlayerProfileData.dailyChallengeCompletedMonthsData = _file.Record;
        Profile.SavePlayerProfile();
        _file.Save();
    }

    public void Reset()
    {
        _file.Replace(new DailyChallengeData());
        justEarnedMedal = false;
    }

    public void DeleteAllData()
    {
        SaveLoadManager.DeleteDirectory(DAILY_CHALLENGE_DIRECTORY);
        _file.Delete();
        MorvaneGame.App.Preferences.Delete(UnreportedDay);
    }
}
