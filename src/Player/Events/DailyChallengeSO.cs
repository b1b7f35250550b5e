using System.Globalization;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The daily challenges: the player's results for each day since 2023, and the challenge being played.</summary>
public sealed partial class DailyChallengeSO
{
    public const string DAILY_CHALLENGE_DATA_FILENAME = "daily_challenge_data.qdrz", DAILY_CHALLENGE_DIRECTORY = "DailyChallengeLevelsStatus";

    /// <summary>Number of tiles to store for a challenge that was won on another machine, as the real number is unknown.</summary>
    private const int AssumedTileCount = 144;

    /// <summary>Whether the player is replaying a challenge that they have already won.</summary>
    public bool DidReplayLevel;

    /// <summary>Whether the calendar still has to show a newly won medal.</summary>
    public bool justEarnedMedal;

    /// <summary>Day of the challenge for which the player has won the last medal.</summary>
    public DateTime medalEarnedDate;

    /// <summary>Whether the calendar still has to show the trophy for a completed month.</summary>
    public bool shouldTriggerMonthTrophyAwardPopup;

    /// <summary>The month whose trophy is presented on the trophy screen.</summary>
    public DateTime CompletedMonth;

    /// <summary>
    /// Whether the calendar opens with <see cref="selectedMonthFromProfileDate"/>, because the player has selected that month's trophy in their
    /// profile.
    /// </summary>
    public bool openSelectedMonthFromProfile;

    /// <summary>Month of the trophy that the player has selected in their profile.</summary>
    public DateTime selectedMonthFromProfileDate;

    private readonly StoredRecord<DailyChallengeData> _storedResults = new(DAILY_CHALLENGE_DATA_FILENAME);

    public DateTime FirstDailyChallengeDate { get; } = new(2023, 1, 1);

    /// <summary>The challenge that the player has started last; null if they have started none since the program started.</summary>
    public DailyChallengeDayInfo? CurrentDateDailyChallenge { get; set; }

    public bool IsTodayChallengeCompleted => IsDayCompleted(LocalTime.Now);
    public bool IsCurrentDateChallengeCompleted => CurrentDateDailyChallenge is { } day && IsDayCompleted(day.Date);

    /// <summary>Date of the current challenge, formatted in the player's language.</summary>
    public string CurrentDateLocalized => CurrentDateDailyChallenge is { } day ? DateTexts.FormatDate(day.Date) : "";

    public bool IsDayCompleted(int year, E_Month month, int day) => FindDay(year, month, day) is { completed: true };
    private bool IsDayCompleted(DateTime date) => IsDayCompleted(date.Year, (E_Month)date.Month, date.Day);

    public ChallengeDayData? GetChallgendeDayData(DateTime date) => FindDay(date.Year, (E_Month)date.Month, date.Day);

    /// <summary>All days whose challenges the player has won. Invalid dates in the saved data are left out.</summary>
    internal IEnumerable<DateOnly> WonDays
    {
        get
        {
            foreach (var year in _storedResults.Record.years)
                foreach (var month in year.months)
                    foreach (var day in month.days)
                        if (day.completed && DateOnly.TryParseExact($"{year.year}-{month.month:D}-{day.day}", "yyyy-M-d", out var date))
                            yield return date;
        }
    }

    private ChallengeDayData? FindDay(int year, E_Month month, int day) =>
        _storedResults.Record.FindMonth(year, month)?.days.Find(entry => entry.day == day);

    public bool IsMonthCompleted(int year, E_Month month) =>
        _storedResults.Record.FindMonth(year, month) is { } entry && AreAllDaysWon(year, entry);

    private static bool AreAllDaysWon(int year, ChallengeMonthData month) =>
        month.days.Count == DateTime.DaysInMonth(year, (int)month.month) && month.days.TrueForAll(day => day.completed);

    /// <summary>Updates the result of a day. The caller has to save the change.</summary>
    /// <param name="triggerMonthTrophy">Whether to show the trophy if this completes the month.</param>
    public void RegisterDailyChallengeDayInfo(int day, E_Month month, int year, int totalTiles, int remainingTiles, bool markAsCompleted,
        bool triggerMonthTrophy)
    {
        var monthData = _storedResults.Record.GetOrAddMonth(year, month);
        var dayData = monthData.days.Find(entry => entry.day == day);
        if (dayData is null)
        {
            dayData = new ChallengeDayData { day = day, total_stones = totalTiles };
            monthData.days.Add(dayData);
        }
        dayData.remaining_stones = remainingTiles;
        dayData.completed |= markAsCompleted;

        // Only celebrate a month once, as its days can be played again.
        var wasCompleted = monthData.monthCompleted;
        monthData.monthCompleted = AreAllDaysWon(year, monthData);
        if (!monthData.monthCompleted)
            shouldTriggerMonthTrophyAwardPopup = false;
        else if (!wasCompleted && triggerMonthTrophy)
        {
            shouldTriggerMonthTrophyAwardPopup = true;
            ObjectivesRegistry.PlayerCompletedAFullMonth();
        }
    }

    /// <summary>Updates and saves the result of the current challenge.</summary>
    public void SaveCurrentDailyChallengeDate(int totalTiles, int remainingTiles, bool markAsCompleted)
    {
        if (CurrentDateDailyChallenge is not { } day)
            return;
        RegisterDailyChallengeDayInfo(day.Day, day.Month, day.Year, totalTiles, remainingTiles, markAsCompleted, triggerMonthTrophy: true);
        SaveDailyChallengeData();
    }

    /// <summary>Replaces all results with those of a recovered account, and adds wins that the server doesn't know about yet.</summary>
    public void RecoveredAccountDailyChallenges(JsonData dates)
    {
        Reset();
        AddWonDays(dates.Concat(PlayerProgressAPI.UnconfirmedDailyChallengeDates));
    }

    /// <summary>Adds wins from the server that are missing here, e.g. because the file was damaged.</summary>
    /// <param name="dates">Days of the won challenges, such as "2026-12-31".</param>
    internal void AddWonDays(IEnumerable<JsonData> dates)
    {
        foreach (var text in dates)
            if (DateTime.TryParseExact(text.Text, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date))
                RegisterDailyChallengeDayInfo(date.Day, (E_Month)date.Month, date.Year, AssumedTileCount, remainingTiles: 0,
                    markAsCompleted: true, triggerMonthTrophy: false);
        SaveDailyChallengeData();
    }

    public IEnumerator<Wait> LoadDailyChallengeData()
    {
        if (!_storedResults.Read())
            Log.Debug("daily challenge file is Null or Empty");
        LoadUnfinishedDays();
        ReportUnreportedWin();
        yield return Wait.NextFrame;
    }

    /// <summary>Saves the results of all days, both in their own file and in the player's profile.</summary>
    public void SaveDailyChallengeData()
    {
        Profile.selfPlayerProfileData.dailyChallengeCompletedMonthsData = _storedResults.Record;
        Profile.SavePlayerProfile();
        _storedResults.Save();
    }

    public void Reset()
    {
        _storedResults.Replace(new DailyChallengeData());
        justEarnedMedal = false;
    }

    public void DeleteAllData()
    {
        SaveLoadManager.DeleteDirectory(DAILY_CHALLENGE_DIRECTORY);
        _storedResults.Delete();
        MorvaneGame.App.Preferences.Delete(UnreportedWinKey);
    }
}
