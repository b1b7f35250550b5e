using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Updates the progress from the server. If the server has a different next level, the player has played on another device. The server's progress
// then replaces the local one.
public sealed partial class PlayerProgressSO
{
    private readonly TaskSlot _updateTask = new(MorvaneGame.App);

    /// <summary>True while the loading screen connects and logs in. Won levels that the server sends in this time are processed afterwards.</summary>
    public bool IsInLoadingScreen;

    /// <summary>Whether the loading screen has to update the progress from <see cref="LevelsInfoToBeUpdatedOnLoadingScreen"/>.</summary>
    public bool UpdatePlayerProgressOnLoadingScreen;

    /// <summary>Won levels that the server has sent while the loading screen was open. Null if there are none, or they are already processed.</summary>
    public LevelsInfoList? LevelsInfoToBeUpdatedOnLoadingScreen;

    /// <summary>Raised with a progress text for the loading screen. The text is empty at the end.</summary>
    public static Signal<string> LevelDownloadProgressed { get; } = new();

    /// <summary>Raised when the server's progress has replaced the local one. This usually changes the next level.</summary>
    public static Signal NextLevelChanged { get; } = new();

    /// <summary>Updates the progress from the server's list of won levels. While the game starts, only stores the list for the loading screen.</summary>
    internal void ApplyServerLevels(LevelsInfoList list)
    {
        // Ignore this list. It doesn't contain a level that was just won here, so it would undo the win. A complete list will follow soon.
        if (HasUnconfirmedWin)
            return;
        if (IsInLoadingScreen)
        {
            UpdatePlayerProgressOnLoadingScreen = true;
            LevelsInfoToBeUpdatedOnLoadingScreen = list;
        }
        else
            UpdatePlayerProgress(list.levels);
    }

    public void UpdatePlayerProgress(List<LevelInfo> levels) => _updateTask.Run(() => C_UpdatePlayerProgress(levels));

    public IEnumerator<Wait> C_UpdatePlayerProgress(List<LevelInfo> levels)
    {
        var lastWonLevel = levels.Count == 0 ? 0 : Math.Clamp(levels[^1].level, 0, MAX_LEVEL);
        var nextLevel = Math.Min(lastWonLevel + 1, MAX_LEVEL);
        if (lastWonLevel > 0 && nextLevel == LastAvailableLevel)
        {
            AddMissingLevels(levels);
            yield break;
        }
        Log.Breadcrumb($"UPDATING LOCAL LEVEL INFO LastAvailableLevel {LastAvailableLevel}, serverCurrentLevel {nextLevel}");

        // Create the new records separately and replace the old ones in one frame, so that nothing is lost if the game is closed.
        var resultsByLevel = levels.DistinctBy(static info => info.level).ToDictionary(static info => info.level);
        List<ChapterStatus> records = [];
        for (var level = 1; level <= lastWonLevel; level++)
        {
            var result = resultsByLevel.GetValueOrDefault(level) ?? new LevelInfo(level, stars: 0, points: 0);
            GetOrAddSubchapterLevels(records, level).Add(CreateWonLevel(result, totalTime: 0));
            if (LevelNumbering.IsLastChapterLevel(level))
            {
                ReportDownloadProgress(level + 1, nextLevel);
                yield return Wait.NextFrame;
            }
        }
        // The player has just won another level, which these records don't contain.
        if (HasUnconfirmedWin)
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

    /// <param name="totalTime">Playing time in seconds; 0 or -1 if unknown.</param>
    private static LevelStatus CreateWonLevel(LevelInfo result, float totalTime) => new()
    {
        levelIndex = result.level,
        numberOfStars = result.stars,
        score = result.points,
        totalTime = totalTime,
        completed = true,
    };

    private void ReplaceProgress(List<ChapterStatus> records, int nextLevel)
    {
        ClearCurrentLevelStatus();
        ClearLevelsDataDirectory();
        chaptersStatus = records;
        LastAvailableLevel = nextLevel;
        CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: false);
        SaveChapters();
    }

    /// <summary>
    /// Adds stars won on another computer, and levels that are missing because a file was damaged. Otherwise, the map would show the missing levels as
    /// locked.
    /// </summary>
    private void AddMissingLevels(List<LevelInfo> levels)
    {
        var hasChanged = false;
        foreach (var info in levels.Where(static info => info.level is > 0 and <= MAX_LEVEL))
        {
            var known = FindLevelStatus(info.level);
            if (known is null || !known.completed)
                UpdateLevelStatus(CreateWonLevel(info, totalTime: -1));
            else if (info.stars > known.numberOfStars)
                known.numberOfStars = info.stars;
            else
                continue;
            hasChanged = true;
        }
        if (hasChanged)
        {
            SortLevels();
            SaveChapters();
        }
    }

    /// <summary>Sorts levels, subchapters and chapters, as the map expects them in ascending order.</summary>
    private void SortLevels()
    {
        foreach (var chapter in chaptersStatus)
        {
            foreach (var subchapter in chapter.subchapters)
                subchapter.levels.Sort(static (a, b) => a.levelIndex - b.levelIndex);
            chapter.subchapters.Sort(static (a, b) => a.subchapterIndex - b.subchapterIndex);
        }
        chaptersStatus.Sort(static (a, b) => a.chapterIndex - b.chapterIndex);
    }

    private static void ReportDownloadProgress(int reachedLevel, int targetLevel)
    {
        var percentage = Math.Round(reachedLevel * 100.0 / targetLevel);
        LevelDownloadProgressed.Raise(Text("downloading_level", ("number", reachedLevel), ("number2", percentage)));
    }
}
