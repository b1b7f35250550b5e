using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Where the server knows another next level than this device, the server is right: the player has been playing elsewhere.
public sealed partial class PlayerProgressSO
{
    private readonly TaskSlot _serverUpdate = new(MorvaneGame.App);

    /// <summary>While the game loads, lists of levels wait for their turn there.</summary>
    public bool IsInLoadingScreen;
    public bool UpdatePlayerProgressOnLoadingScreen;
    public LevelsInfoList? LevelsInfoToBeUpdatedOnLoadingScreen;

    /// <summary>What the loading screen is to say about it; at the end nothing.</summary>
    public static Signal<string> DownloadingLevel { get; } = new();

    /// <summary>The player goes on with another level than a moment ago: he has been playing elsewhere.</summary>
    public static Signal LevelTaken { get; } = new();

    /// <summary>The server has told which levels are won.</summary>
    internal void TakeLevels(LevelsInfoList list)
    {
        // It doesn't know yet of a level won here, which must not be taken back; it sends another list soon.
        if (ServerMissesWin)
            return;
        if (IsInLoadingScreen)
            (UpdatePlayerProgressOnLoadingScreen, LevelsInfoToBeUpdatedOnLoadingScreen) = (true, list);
        else
            UpdatePlayerProgress(list.levels);
    }

    public void UpdatePlayerProgress(List<LevelInfo> levels) => _serverUpdate.Run(() => C_UpdatePlayerProgress(levels));

    public IEnumerator<Wait> C_UpdatePlayerProgress(List<LevelInfo> levels)
    {
        var last = levels.Count == 0 ? 0 : Math.Clamp(levels[^1].level, 0, MAX_LEVEL);
        var next = Math.Min(last + 1, MAX_LEVEL);
        if (last > 0 && next == LastAvailableLevel)
        {
            AddMissing(levels);
            yield break;
        }
        Log.Breadcrumb($"UPDATING LOCAL LEVEL INFO " +
            $"LastAvailableLevel {LastAvailableLevel}, serverCurrentLevel {next}");

        // The new records are made beside the old ones and take their place in one frame: a game that ends meanwhile loses nothing.
        var known = levels.DistinctBy(info => info.level).ToDictionary(info => info.level);
        List<ChapterStatus> records = [];
        for (var level = 1; level <= last; level++)
        {
            var info = known.GetValueOrDefault(level);
            LevelsBeside(records, level).Add(new LevelStatus
            {
                levelIndex = level, numberOfStars = info?.stars ?? 0, score = info?.points ?? 0, totalTime = 0, completed = true,
            });
            if (!LevelNumbering.IsLastChapterLevel(level))
                continue;
            TellProgress(level + 1, next);
            yield return Wait.Frame;
        }
        if (ServerMissesWin)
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
            LevelTaken.Raise();
            yield break;
        }
        CurrentlyPlayingLevel = next;
        ObjectivesRegister.SaveObjectivesData();
        Inventory.IsPiggyBankIntroduced |= LastAvailableLevel > TutorialSO.PiggyBank;
        DownloadingLevel.Raise("");
        LevelTaken.Raise();
    }

    /// <summary>A chapter whose file was damaged would stay locked, though its levels are won; and stars may have been won on another computer.</summary>
    private void AddMissing(List<LevelInfo> levels)
    {
        var hasMore = false;
        foreach (var info in levels.Where(static info => info.level is > 0 and <= MAX_LEVEL))
        {
            if (Find(info.level) is not { completed: true } known)
                UpdateLevelStatus(new LevelStatus { levelIndex = info.level, numberOfStars = info.stars, score = info.points, completed = true });
            else if (info.stars > known.numberOfStars)
                known.numberOfStars = info.stars;
            else
                continue;
            hasMore = true;
        }
        if (!hasMore)
            return;
        // The map goes by their order.
        foreach (var subchapter in chaptersStatus.SelectMany(chapter => chapter.subchapters))
            subchapter.levels.Sort((a, b) => a.levelIndex - b.levelIndex);
        foreach (var chapter in chaptersStatus)
            chapter.subchapters.Sort((a, b) => a.subchapterIndex - b.subchapterIndex);
        chaptersStatus.Sort((a, b) => a.chapterIndex - b.chapterIndex);
        SaveChapters();
    }

    private static void TellProgress(int level, int next) => DownloadingLevel.Raise(Text("downloading_level",
        ("number", level),
        ("number2", Math.Round(level * 100.0 / next))));
}
