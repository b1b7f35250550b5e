using System.Globalization;
using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Player;

// Starts, saves, resumes and finishes the level of a daily challenge.
public sealed partial class DailyChallengeSO
{
    /// <summary>
    /// Preference key for a won challenge that isn't reported to the server yet. Before the report, the game checks whether the golden tiles of this win
    /// count for the tournaments.
    /// </summary>
    private const string UnreportedWinKey = "unreported_daily_challenge_win";

    internal static bool HasUnreportedWin => MorvaneGame.App.Preferences.HasKey(UnreportedWinKey);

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

    /// <summary>The last unfinished level that was loaded from disk; null if none was loaded yet.</summary>
    public LevelStructure? JustLoadedDailyChallengeLevel { get; private set; }

    public void StartDailyChallenge(int year, E_Month month, int day)
    {
        var level = dailyChallengeDB.GetLevel(year % 2 == 0, (int)month, day);
        CurrentDateDailyChallenge = new DailyChallengeDayInfo(year, month, day, level);
        DidReplayLevel = IsCurrentDateChallengeCompleted;
    }

    /// <summary>Reads the progress of unfinished days from their saved levels, as the calendar isn't saved after each move.</summary>
    private void LoadUnfinishedDays()
    {
        foreach (var file in MorvaneGame.App.Files.List(DAILY_CHALLENGE_DIRECTORY))
        {
            if (ParseDate(file) is not { } date)
                continue;
            var savedLevel = SaveLoadManager.LoadFile(file, DAILY_CHALLENGE_DIRECTORY);
            if (Json.TryRead<LevelStructure>(savedLevel, out var level) && level.tilesAmount > 0)
                RegisterProgress(date, level);
        }
    }

    /// <summary>Returns the day from the name of a saved level, see <see cref="GetFileName"/>. Null if the name is invalid.</summary>
    private static DateTime? ParseDate(string fileName)
    {
        if (fileName.Split('_') is not [_, var year, var month, var day, _, _])
            return null;
        return DateTime.TryParseExact($"{year}-{month}-{day}", "yyyy-M-d", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date) ? date : null;
    }

    private static string GetFileName(DailyChallengeDayInfo day) =>
        $"DailyChallenge_{day.Year}_{(int)day.Month}_{day.Day}_{day.Level}_Status.json";

    /// <summary>Updates the progress of an unfinished level in the calendar, but doesn't save it.</summary>
    private void RegisterProgress(DateTime date, LevelStructure level) =>
        RegisterDailyChallengeDayInfo(date.Day, (E_Month)date.Month, date.Year, level.currentLevelTotalTiles, level.tilesAmount,
            markAsCompleted: false, triggerMonthTrophy: false);

    public bool DoesThisDailyChallengeExists(DailyChallengeDayInfo day) => SaveLoadManager.FileExists(GetFileName(day), DAILY_CHALLENGE_DIRECTORY);

    /// <summary>Returns an empty level if none is saved, or if its file is damaged.</summary>
    public LevelStructure LoadDailyChallengeLevel(DailyChallengeDayInfo day) =>
        Json.TryRead<LevelStructure>(SaveLoadManager.LoadFile(GetFileName(day), DAILY_CHALLENGE_DIRECTORY), out var level) ? level : new();

    /// <summary>Deletes the saved level of a day, and resets the level's progress in the calendar.</summary>
    public void DeleteDailyChallengeLevel(DailyChallengeDayInfo day)
    {
        SaveLoadManager.DeleteFile(GetFileName(day), DAILY_CHALLENGE_DIRECTORY);
        if (FindDay(day.Year, day.Month, day.Day) is not { } known)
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
        SaveLoadManager.SaveFile(Json.Write(level), GetFileName(day), DAILY_CHALLENGE_DIRECTORY);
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
        if (goldenTiles > 0 && Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
            ReportTournamentWin(day, goldenTiles);
        else
            ReportWin(day.DateFormated);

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

    /// <summary>Reports a win when it is known whether its golden tiles count for the tournaments. Until then, saves them with the date.</summary>
    private static void ReportTournamentWin(DailyChallengeDayInfo day, int goldenTiles)
    {
        ObjectivesRegistry.PlayedGoldenTournament();
        MorvaneGame.App.Preferences.Set(UnreportedWinKey, $"{day.DateFormated} {goldenTiles}");
        MorvaneGame.App.Tasks.Run(Tournaments.ValidateGoldenTiles(goldenTiles, onValidated: countedTiles => ReportWin(day.DateFormated, countedTiles)));
    }

    private static void ReportWin(string date, int goldenTiles = 0)
    {
        MorvaneGame.App.Preferences.Delete(UnreportedWinKey);
        APIManager.GameplayAPI.LevelCompleteDailyChallenge(date, goldenTiles);
    }

    /// <summary>
    /// Reports a won challenge that wasn't reported yet, e.g. because the game was closed. Golden tiles only count if the player was online. As this can't
    /// be checked any more, all of them are reported.
    /// </summary>
    internal static void ReportUnreportedWin()
    {
        // The date and the number of golden tiles, such as "2026-12-31 9". Empty if there is no unreported win.
        var savedWin = MorvaneGame.App.Preferences.GetText(UnreportedWinKey).Split(' ');
        var date = savedWin[0];
        if (date.Length == 0)
            return;
        var goldenTiles = savedWin.Length == 2 && int.TryParse(savedWin[1], CultureInfo.InvariantCulture, out var count) ? count : 0;
        ReportWin(date, goldenTiles);
    }
}
