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
        CurrentDateDailyChallenge = new DailyChallengeDayInfo(year, month, day, dailyChallengeDB.GetLevel(year % 2 == 0, (int)month, day));
        DidReplayLevel = IsCurrentDateChallengeCompleted;
    }

    /// <summary>Reads the progress of unfinished days from their saved levels, as the calendar isn't saved after each move.</summary>
    private void LoadUnfinishedDays()
    {
        foreach (var file in MorvaneGame.App.Files.List(DAILY_CHALLENGE_DIRECTORY))
            if (file.Split('_') is [_, var year, var month, var day, _, _]
                && DateTime.TryParseExact($"{year}-{month}-{day}", "yyyy-M-d", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date)
                && Json.TryRead<LevelStructure>(SaveLoadManager.LoadFile(file, DAILY_CHALLENGE_DIRECTORY), out var level) && level.tilesAmount > 0)
                RegisterDailyChallengeDayInfo(date.Day, (E_Month)date.Month, date.Year, level.currentLevelTotalTiles, level.tilesAmount, false, false);
    }

    private static string GetFileName(DailyChallengeDayInfo day) =>
        $"DailyChallenge_{day.Year}_{(int)day.Month}_{day.Day}_{day.Level}_Status.json";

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
        RegisterDailyChallengeDayInfo(day.Day, day.Month, day.Year, level.currentLevelTotalTiles, level.tilesAmount, false, false);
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
        {
            Profile.IncreaseDailyChallengeCompletedVariable();
            Inventory.IncreaseWisdomAndPiggyBank();
            ObjectivesRegistry.IncreaseDailyChallengeLevelsCounterAndIncreaseMatchTilesCounter(totalTiles);
            justEarnedMedal = true;
            medalEarnedDate = day.Date;
        }
        if (goldenTiles > 0 && Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
        {
            ObjectivesRegistry.PlayedGoldenTournament();
            MorvaneGame.App.Preferences.Set(UnreportedWinKey, $"{day.DateFormated} {goldenTiles}");
            MorvaneGame.App.Tasks.Run(Tournaments.ValidateGoldenTiles(goldenTiles, counted => ReportWin(day.DateFormated, counted)));
        }
        else
            ReportWin(day.DateFormated);

        SaveCurrentDailyChallengeDate(totalTiles, 0, true);
        if (!DidReplayLevel && IsMonthCompleted(day.Year, day.Month))
            Profile.IncreaseTrophiesWonVariable();
        DeleteDailyChallengeLevel(day);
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
        if (MorvaneGame.App.Preferences.GetText(UnreportedWinKey).Split(' ') is [{ Length: > 0 } date, .. var tiles])
            ReportWin(date, tiles is [var number] && int.TryParse(number, CultureInfo.InvariantCulture, out var count) ? count : 0);
    }
}
