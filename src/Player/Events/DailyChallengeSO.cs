using System.Globalization;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Player;

/// <summary>The daily challenges: the player's results for each day since 2023, and the challenge being played.</summary>
public sealed class DailyChallengeSO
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

    /// <summary>The last month that the player has completed by a win. Its trophy is presented on the trophy screen.</summary>
    public DateTime CompletedMonth;

    /// <summary>
    /// Whether the calendar opens with <see cref="selectedMonthFromProfileDate"/>, because the player has selected that month's trophy in their
    /// profile.
    /// </summary>
    public bool openSelectedMonthFromProfile;

    /// <summary>Month of the trophy that the player has selected in their profile.</summary>
    public DateTime selectedMonthFromProfileDate;

    private readonly StoredRecord<DailyChallengeData> _storedResults = new(DAILY_CHALLENGE_DATA_FILENAME);
    private DailyChallengeData Results => _storedResults.Record;

    public DateTime FirstDailyChallengeDate { get; } = new(2023, 1, 1);

    /// <summary>The challenge that the player has started last; null if they have started none since the program started.</summary>
    public DailyChallengeDayInfo? CurrentDateDailyChallenge { get; set; }

    /// <summary>The last unfinished level that was loaded from disk; null if none was loaded yet.</summary>
    public LevelStructure? JustLoadedDailyChallengeLevel { get; private set; }

    private static DateTime Today => LocalTime.Now.Date;

    public bool IsTodayChallengeCompleted => IsDayCompleted(LocalTime.Now);
    public bool IsCurrentDateChallengeCompleted => CurrentDateDailyChallenge is { } day && IsDayCompleted(day.Date);

    /// <summary>Date of the current challenge, formatted in the player's language.</summary>
    public string CurrentDateLocalized => CurrentDateDailyChallenge is { } day ? DateTexts.FormatDate(day.Date) : "";

    public bool IsDayCompleted(int year, E_Month month, int day) => Results.FindDay(year, month, day) is { completed: true };
    private bool IsDayCompleted(DateTime date) => IsDayCompleted(date.Year, (E_Month)date.Month, date.Day);

    public ChallengeDayData? GetChallgendeDayData(DateTime date) => Results.FindDay(date.Year, (E_Month)date.Month, date.Day);

    /// <summary>All days whose challenges the player has won.</summary>
    internal IEnumerable<DateOnly> WonDays => Results.WonDays;

    public bool IsMonthCompleted(int year, E_Month month) => Results.FindMonth(year, month)?.AreAllDaysCompleted(year) == true;

    /// <summary>Day to select when the calendar opens.</summary>
    public int GetDefaultMonthSelection() => Results.FindLastUncompletedDay(Today, lastDay: Today.Day) ?? Today.Day;

    /// <summary>Day to select when the player turns to another month.</summary>
    public int GetSelectedDayWhenChangingMonths(DateTime month)
    {
        if (IsCurrentMonth(month))
            return GetDefaultMonthSelection();
        var lastDay = GetLastDayOfMonth(month);
        return Results.FindLastUncompletedDay(month, lastDay: lastDay) ?? lastDay;
    }

    /// <summary>Day to select after a win: the closest earlier day whose challenge isn't won yet, otherwise the next later one.</summary>
    public int GetPreselectedDayAfterCompletedADailyChallenge(DateTime wonDay)
    {
        var lastDay = IsCurrentMonth(wonDay) ? Today.Day : GetLastDayOfMonth(wonDay);
        return Results.FindLastUncompletedDay(wonDay, lastDay: wonDay.Day - 1)
            ?? Results.FindFirstUncompletedDay(wonDay, firstDay: wonDay.Day + 1, lastDay)
            ?? lastDay;
    }

    private static bool IsCurrentMonth(DateTime date) => date.Year == Today.Year && date.Month == Today.Month;
    private static int GetLastDayOfMonth(DateTime month) => DateTime.DaysInMonth(month.Year, month.Month);

    /// <summary>Assigns a level to each day. Created when the player starts the first challenge.</summary>
    private DailyChallengeDatabase dailyChallengeDB
    {
        get
        {
            if (field is null)
            {
                field = new DailyChallengeDatabase();
                field.RegisterRandomLevelsToDays([.. Enumerable.Range(1, LevelGenerator.DailyLevelCount)]);
            }
            return field;
        }
    }

    public void StartDailyChallenge(int year, E_Month month, int day)
    {
        var level = dailyChallengeDB.GetLevel(year % 2 == 0, (int)month, day);
        CurrentDateDailyChallenge = new DailyChallengeDayInfo(year, month, day, level);
        DidReplayLevel = IsCurrentDateChallengeCompleted;
    }

    public bool DoesThisDailyChallengeExists(DailyChallengeDayInfo day) => SavedDailyChallenges.Exists(day);

    /// <summary>Returns an empty level if none is saved, or if its file is damaged.</summary>
    public LevelStructure LoadDailyChallengeLevel(DailyChallengeDayInfo day) => SavedDailyChallenges.Load(day);

    /// <summary>Deletes the saved level of a day, and resets the level's progress in the calendar.</summary>
    public void DeleteDailyChallengeLevel(DailyChallengeDayInfo day)
    {
        SavedDailyChallenges.Delete(day);
        if (Results.FindDay(day.Year, day.Month, day.Day) is not { } known)
            return;
        known.remaining_stones = known.completed ? 0 : known.total_stones;
        SaveDailyChallengeData();
    }

    public void DeleteCurrentlySelectedLevel()
    {
        if (CurrentDateDailyChallenge is { } day)
            DeleteDailyChallengeLevel(day);
    }

    /// <summary>
    /// Loads the saved, unfinished level of the current challenge into <see cref="JustLoadedDailyChallengeLevel"/>. Deletes the saved level if it
    /// can't be resumed.
    /// </summary>
    /// <returns>False if there is no level to resume.</returns>
    public bool CheckIfSelectedDailyChallengeLevelIsInProgress()
    {
        if (CurrentDateDailyChallenge is not { } day || !DoesThisDailyChallengeExists(day))
            return false;
        JustLoadedDailyChallengeLevel = LoadDailyChallengeLevel(day);
        if (JustLoadedDailyChallengeLevel.IsSavedStateOf(day.Level))
            return true;
        DeleteDailyChallengeLevel(day);
        return false;
    }

    /// <summary>Saves the board of the current challenge. The progress in the calendar is updated, but not saved.</summary>
    public void SaveCurrentLevelState(LevelStructure level)
    {
        if (CurrentDateDailyChallenge is not { } day)
            return;
        RegisterProgress(day.Date, level);
        SavedDailyChallenges.Save(day, level);
    }

    /// <summary>Saves and reports that the player has won the current challenge. Called after each win, but only the first one is rewarded.</summary>
    /// <param name="totalTiles">Number of tiles in the level.</param>
    /// <param name="goldenTiles">Number of golden tiles to count for the tournaments, if the player is online.</param>
    public void SetCurrentDailyChallengeDateAsCompleted(int totalTiles, int goldenTiles)
    {
        if (CurrentDateDailyChallenge is not { } day)
            return;
        if (!DidReplayLevel)
            RewardWin(day, totalTiles);
        new DailyChallengeWin(day.DateFormated, goldenTiles).Report();
        SaveCurrentDailyChallengeDate(totalTiles, remainingTiles: 0, markAsCompleted: true);
        var hasWonTrophy = !DidReplayLevel && IsMonthCompleted(day.Year, day.Month);
        if (hasWonTrophy)
            Profile.IncreaseTrophiesWonVariable();
        DeleteDailyChallengeLevel(day);
    }

    private void RewardWin(DailyChallengeDayInfo day, int totalTiles)
    {
        Profile.IncreaseDailyChallengeCompletedVariable();
        Inventory.IncreaseWisdomAndPiggyBank();
        ObjectivesRegistry.IncreaseDailyChallengeLevelsCounterAndIncreaseMatchTilesCounter(totalTiles);
        justEarnedMedal = true;
        medalEarnedDate = day.Date;
    }

    /// <summary>Updates the result of a day. The caller has to save the change.</summary>
    /// <param name="triggerMonthTrophy">Whether to show the trophy if this completes the month.</param>
    public void RegisterDailyChallengeDayInfo(int day, E_Month month, int year, int totalTiles, int remainingTiles, bool markAsCompleted,
        bool triggerMonthTrophy)
    {
        var monthData = Results.GetOrAddMonth(year, month);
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
        monthData.monthCompleted = monthData.AreAllDaysCompleted(year);
        if (monthData.monthCompleted && !wasCompleted && triggerMonthTrophy)
        {
            shouldTriggerMonthTrophyAwardPopup = true;
            CompletedMonth = new DateTime(year, (int)month, 1);
            ObjectivesRegistry.PlayerCompletedAFullMonth();
        }
    }

    /// <summary>Updates the progress of an unfinished level in the calendar, but doesn't save it.</summary>
    private void RegisterProgress(DateTime date, LevelStructure level) =>
        RegisterDailyChallengeDayInfo(date.Day, (E_Month)date.Month, date.Year, level.currentLevelTotalTiles, level.tilesAmount,
            markAsCompleted: false, triggerMonthTrophy: false);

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
        // The results aren't saved after each move, so the progress of unfinished days is read from their boards.
        foreach (var (date, level) in SavedDailyChallenges.LoadAll())
            RegisterProgress(date, level);
        DailyChallengeWin.ReportUnreported();
        yield return Wait.NextFrame;
    }

    /// <summary>Saves the results of all days, both in their own file and in the player's profile.</summary>
    public void SaveDailyChallengeData()
    {
        Profile.selfPlayerProfileData.dailyChallengeCompletedMonthsData = Results;
        Profile.SavePlayerProfile();
        _storedResults.Save();
    }

    public void Reset()
    {
        _storedResults.Replace(new DailyChallengeData());
        justEarnedMedal = false;
        shouldTriggerMonthTrophyAwardPopup = false;
    }

    public void DeleteAllData()
    {
        SavedDailyChallenges.DeleteAll();
        _storedResults.Delete();
        Reset();
        DailyChallengeWin.DiscardUnreported();
    }
}
