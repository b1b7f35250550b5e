using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Updates the progress from the server. If the server has a different next level, the player has played on another device. The server's progress
// then replaces the local one.
public sealed partial class PlayerProgressSO
{
    /// <summary>Runs <see cref="C_UpdatePlayerProgress"/>, except on the loading screen.</summary>
    private readonly TaskSlot _serverUpdateTask = new(MorvaneGame.App);

    /// <summary>True while the loading screen connects and logs in. Won levels that the server sends in this time are processed afterwards.</summary>
    public bool IsInLoadingScreen;

    /// <summary>Won levels that the server has sent while the loading screen was open. Null if there are none, or they are already processed.</summary>
    public LevelsInfoList? LevelsInfoToBeUpdatedOnLoadingScreen;

    /// <summary>Whether the loading screen has to update the progress from <see cref="LevelsInfoToBeUpdatedOnLoadingScreen"/>.</summary>
    public bool UpdatePlayerProgressOnLoadingScreen => LevelsInfoToBeUpdatedOnLoadingScreen is not null;

    /// <summary>Raised with a progress text for the loading screen. The text is empty at the end.</summary>
    public static Signal<string> LevelDownloadProgressed { get; } = new();

    /// <summary>Raised when the server's progress has replaced the local one. This usually changes the next level.</summary>
    public static Signal NextLevelChanged { get; } = new();

    /// <summary>Updates the progress from the server's list of won levels. While the game starts, only stores the list for the loading screen.</summary>
    internal void ApplyServerLevels(LevelsInfoList list)
    {
        // Ignore this list. It doesn't contain a level that was just won here, so it would undo the win. A complete list will follow soon.
        if (RegularWin.IsAnyUnconfirmed)
            return;
        if (IsInLoadingScreen)
            LevelsInfoToBeUpdatedOnLoadingScreen = list;
        else
            UpdatePlayerProgress(list.levels);
    }

    public void UpdatePlayerProgress(List<LevelInfo> levels) => _serverUpdateTask.Run(() => C_UpdatePlayerProgress(levels));

    /// <summary>Replaces the local progress with the server's if the next level differs. Otherwise, only adds missing wins and stars.</summary>
    /// <param name="levels">The levels that are won on the server, in ascending order.</param>
    public IEnumerator<Wait> C_UpdatePlayerProgress(List<LevelInfo> levels)
    {
        var lastWonLevel = levels.Count == 0 ? 0 : Math.Clamp(levels[^1].level, 0, MAX_LEVEL);
        var nextLevel = Math.Min(lastWonLevel + 1, MAX_LEVEL);
        if (lastWonLevel > 0 && nextLevel == LastAvailableLevel)
        {
            _levelRecords.AddMissingWins(levels);
            yield break;
        }
        Log.Breadcrumb($"UPDATING LOCAL LEVEL INFO LastAvailableLevel {LastAvailableLevel}, serverCurrentLevel {nextLevel}");

        // Create the new records separately and replace the old ones in one frame, so that nothing is lost if the game is closed.
        var records = new LevelRecords();
        yield return Wait.For(AddAllLevels(records, levels, lastWonLevel, nextLevel));
        // The player has just won another level, which these records don't contain.
        if (RegularWin.IsAnyUnconfirmed)
            yield break;
        ReplaceProgress(records, nextLevel);

        if (lastWonLevel == 0)
            Streak = 0;
        else
        {
            CurrentlyPlayingLevel = nextLevel;
            ObjectivesRegistry.SaveObjectivesData();
            if (LastAvailableLevel > TutorialSO.PiggyBank)
                Inventory.IsPiggyBankIntroduced = true;
            LevelDownloadProgressed.Raise("");
        }
        NextLevelChanged.Raise();
    }

    /// <summary>
    /// Adds all levels up to the last won one. Levels that are missing in the server's list get no stars. Waits for the next frame after each chapter.
    /// </summary>
    private static IEnumerator<Wait> AddAllLevels(LevelRecords records, List<LevelInfo> levels, int lastWonLevel, int nextLevel)
    {
        var resultsByLevel = levels.DistinctBy(static info => info.level).ToDictionary(static info => info.level);
        for (var level = 1; level <= lastWonLevel; level++)
        {
            var result = resultsByLevel.GetValueOrDefault(level) ?? new LevelInfo(level, stars: 0, points: 0);
            records.Add(result.ToStatus(totalTime: 0));
            if (LevelNumbering.IsLastChapterLevel(level))
            {
                ReportDownloadProgress(level + 1, nextLevel);
                yield return Wait.NextFrame;
            }
        }
    }

    private static void ReportDownloadProgress(int reachedLevel, int targetLevel)
    {
        var percentage = Math.Round(reachedLevel * 100.0 / targetLevel);
        LevelDownloadProgressed.Raise(Text("downloading_level", ("number", reachedLevel), ("number2", percentage)));
    }

    private void ReplaceProgress(LevelRecords records, int nextLevel)
    {
        ClearCurrentLevelStatus();
        ClearLevelsDataDirectory();
        _levelRecords = records;
        LastAvailableLevel = nextLevel;
        // The time limit belonged to the previous level.
        _lastAvailableLevelIsChallenge = false;
        CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: false);
        records.Save();
    }
}
