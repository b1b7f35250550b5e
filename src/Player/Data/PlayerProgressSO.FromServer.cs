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
        var last = levels.Count == 0 ? 0 : Math.Clamp(levels[^1].level, 0, MAX_LEVEL);
        var next = Math.Min(last + 1, MAX_LEVEL);
        if (last > 0 && next == LastAvailableLevel)
        {
            AddMissingLevels(levels);
            yield break;
        }
        Log.Breadcrumb($"UPDATING LOCAL LEVEL INFO " +
            $"LastAvailableLevel {LastAvailableLevel}, serverCurrentLevel {next}");

        // Create the new records separately and replace the old ones in one frame, so that nothing is lost if the game is closed.
        var known = levels.DistinctBy(info => info.level).ToDictionary(info => info.level);
        List<ChapterStatus> records = [];
        for (var level = 1; level <= last; level++)
        {
            var info = known.GetValueOrDefault(level);
            GetOrAddSubchapterLevels(records, level).Add(new LevelStatus
            {
                levelIndex = level, numberOfStars = info?.stars ?? 0, score = info?.points ?? 0, totalTime = 0, completed = true,
            });
            if (!LevelNumbering.IsLastChapterLevel(level))
                continue;
            ReportDownloadProgress(level + 1, next);
            yield return Wait.NextFrame;
        }
        if (HasUnconfirmedWin)
            yield break;

        ClearCurrentLevelStatus();
        ClearLevelsDataDirectory();
        chaptersStatus = records;
        LastAvailableLevel = next;
        CheckIfAdvancedChapterOrSubchapter(false);
        foreach (var chapter in records)
            SaveChapter(chapter);
        if (last == 0)
        {
            Streak = 0;
            NextLevelChanged.Raise();
            yield break;
        }
        CurrentlyPlayingLevel = next;
        ObjectivesRegistry.SaveObjectivesData();
        Inventory.IsPiggyBankIntroduced |= LastAvailableLevel > TutorialSO.PiggyBank;
        LevelDownloadProgressed.Raise("");
        NextLevelChanged.Raise();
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
            if (FindLevelStatus(info.level) is not { completed: true } known)
                UpdateLevelStatus(new LevelStatus { levelIndex = info.level, numberOfStars = info.stars, score = info.points, completed = true });
            else if (info.stars > known.numberOfStars)
                known.numberOfStars = info.stars;
            else
                continue;
            hasChanged = true;
        }
        if (!hasChanged)
            return;
        // The map expects levels, subchapters and chapters in ascending order.
        foreach (var subchapter in chaptersStatus.SelectMany(chapter => chapter.subchapters))
            subchapter.levels.Sort((a, b) => a.levelIndex - b.levelIndex);
        foreach (var chapter in chaptersStatus)
            chapter.subchapters.Sort((a, b) => a.subchapterIndex - b.subchapterIndex);
        chaptersStatus.Sort((a, b) => a.chapterIndex - b.chapterIndex);
        SaveChapters();
    }

    private static void ReportDownloadProgress(int reachedLevel, int targetLevel) => LevelDownloadProgressed.Raise(Text("downloading_level",
        ("number", reachedLevel),
        ("number2", Math.Round(reachedLevel * 100.0 / targetLevel))));
}
