using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Updates the progress from the server. If the server has a different next level, the player has played on another device. The server's progress
// then replaces the local one.
public sealed partial class PlayerProgressSO
{
    private readonly TaskSlot _updateTask = new(MorvaneGame.App);

    /// <summary>
    /// True while the game connects at the start. Levels from the server are then only stored, and the loading screen applies them later.
    /// </summary>
    public bool IsInLoadingScreen;

    /// <summary>Whether the loading screen has to apply levels from the server.</summary>
    public bool UpdatePlayerProgressOnLoadingScreen;

    /// <summary>Levels from the server that the loading screen has to apply; null if there are none.</summary>
    public LevelsInfoList? LevelsInfoToBeUpdatedOnLoadingScreen;

    /// <summary>Raised with a progress text for the loading screen. The text is empty at the end.</summary>
    public static Signal<string> LevelDownloadProgressed { get; } = new();

    /// <summary>Raised when progress from the server has replaced the local progress.</summary>
    public static Signal NextLevelChanged { get; } = new();

    /// <summary>Applies the won levels from the server or, while the game starts, stores them for the loading screen.</summary>
    internal void ApplyServerLevels(LevelsInfoList list)
    {
        // Ignore this list. It doesn't contain a level that was just won here, so it would undo the win. A complete list will follow soon.
        if (HasUnconfirmedWin)
            return;
        if (IsInLoadingScreen)
            (UpdatePlayerProgressOnLoadingScreen, LevelsInfoToBeUpdatedOnLoadingScreen) = (true, list);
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
            GetOrAddLevels(records, level).Add(new LevelStatus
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
    /// Adds stars won on another computer, and levels that are missing because a file was damaged. The map would show these levels as locked.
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
