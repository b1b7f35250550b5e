using System.Globalization;
using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Player;

// The level of a day: begun, left, taken up again, won.
public sealed partial class DailyChallengeSO
{
    /// <summary>A day whose win waits for an answer on golden tiles before it is reported.</summary>
    private const string UnreportedDay = "unreported_daily_challenge_win";

    internal static bool HasUnreportedWin => MorvaneGame.App.Preferences.Has(UnreportedDay);

    private DailyChallengeDatabase dailyChallengeDB
    {
        get
        {
            if (field is null)
            {
                field = new DailyChallengeDatabase();
                field.RegisterRandomLevelsToDays([.. Enumerable.Range(1, LevelMaker.DailyLevels)]);
            }
            return field;
        }
    }

    /// <summary>The saved level as it was last looked at.</summary>
    public LevelStructure? JustLoadedDailyChallengeLevel { get; private set; }

    public void StartDailyChallenge(int year, E_Month month, int day)
    {
        CurrentDateDailyChallenge = new DailyChallengeDayInfo(year, month, day, dailyChallengeDB.GetLevel(year % 2 == 0, (int)month, day));
        DidReplayLevel = IsCurrentDateChallengeCompleted;
    }

    /// <summary>How far the days are that were left in the middle of their level: their boards know, and the calendar is not saved with each pick.</summary>
    private void TakeBegunDays()
    {
        foreach (var file in MorvaneGame.App.Files.List(DAILY_CHALLENGE_DIRECTORY))
            if (file.Split('_') is [_, var year, var month, var day, _, _]
                && DateTime.TryParseExact($"{year}-{month}-{day}", "yyyy-M-d", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date)
                && Json.TryRead<LevelStructure>(SaveLoadManager.LoadFile(file, DAILY_CHALLENGE_DIRECTORY), out var level) && level.tilesAmount > 0)
                RegisterDailyChallengeDayInfo(date.Day, (E_Month)date.Month, date.Year, level.currentLevelTotalTiles, level.tilesAmount, false, false);
    }

    private static string FileOf(DailyChallengeDayInfo day) =>
        $"DailyChallenge_{day.Year}_{(int)day.Month}_{day.Day}_{day.Level}_Status.json";

    public bool DoesThisDailyChallengeExists(DailyChallengeDayInfo day) => SaveLoadManager.FileExists(FileOf(day), DAILY_CHALLENGE_DIRECTORY);

    /// <summary>An empty level if there is none, or a damaged one.</summary>
    public LevelStructure LoadDailyChallengeLevel(DailyChallengeDayInfo day) =>
        Json.TryRead<LevelStructure>(SaveLoadManager.LoadFile(FileOf(day), DAILY_CHALLENGE_DIRECTORY), out var level) ? level : new();

    /// <summary>The day begins anew, and the calendar doesn't show any more how far it was.</summary>
    public void DeleteDailyChallengeLevel(DailyChallengeDayInfo day)
    {
        SaveLoadManager.DeleteFile(FileOf(day), DAILY_CHALLENGE_DIRECTORY);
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

    /// <summary>Whether the day was left in the middle of its level. A saved one of no use is forgotten.</summary>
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

    /// <summary>Keeps the board of the day that is played, and shows in the calendar how far it is.</summary>
    public void SaveCurrentLevelState(LevelStructure level)
    {
        if (CurrentDateDailyChallenge is not { } day)
            return;
        RegisterDailyChallengeDayInfo(day.Day, day.Month, day.Year, level.currentLevelTotalTiles, level.tilesAmount, false, false);
        SaveLoadManager.SaveFile(Json.Write(level), FileOf(day), DAILY_CHALLENGE_DIRECTORY);
    }

    /// <summary>Books a win, once, when the level is won. A day that had been won before is only reported.</summary>
    /// <param name="totalTiles">Of the level.</param>
    /// <param name="goldenTiles">Collected in it; 0 unless they count for a tournament.</param>
    public void SetCurrentDailyChallengeDateAsCompleted(int totalTiles, int goldenTiles)
    {
        if (CurrentDateDailyChallenge is not { } day)
            return;
        if (!DidReplayLevel)
        {
            Profile.IncreaseDailyChallengeCompletedVariable();
            Inventory.IncreaseWisdomAndPiggyBank();
            ObjectivesRegister.IncreaseDailyChallengeLevelsCounterAndIncreaseMatchTilesCounter(totalTiles);
            (justEarnedMedal, medalEarnedDate) = (true, day.Date);
        }
        if (goldenTiles > 0 && Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
        {
            ObjectivesRegister.PlayedGoldenTournament();
            MorvaneGame.App.Preferences.Set(UnreportedDay, $"{day.DateFormated} {goldenTiles}");
            MorvaneGame.App.Tasks.Run(Tournaments.AskForConnection(goldenTiles, counted => Report(day.DateFormated, counted)));
        }
        else
            Report(day.DateFormated);

        SaveCurrentDailyChallengeDate(totalTiles, 0, true);
        if (!DidReplayLevel && IsMonthCompleted(day.Year, day.Month))
            Profile.IncreaseTrophiesWonVariable();
        DeleteDailyChallengeLevel(day);
    }

    private static void Report(string date, int goldenTiles = 0)
    {
        MorvaneGame.App.Preferences.Delete(UnreportedDay);
        APIManager.GameplayAPI.LevelCompleteDailyChallenge(date, goldenTiles);
    }

    /// <summary>The game ended before the server could be asked: in doubt the golden tiles count.</summary>
    private static void ReportDayLeftOver()
    {
        if (MorvaneGame.App.Preferences.GetText(UnreportedDay).Split(' ') is [{ Length: > 0 } date, .. var tiles])
            Report(date, tiles is [var number] && int.TryParse(number, CultureInfo.InvariantCulture, out var count) ? count : 0);
    }
}
