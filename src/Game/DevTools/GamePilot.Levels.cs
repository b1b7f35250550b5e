using System.Globalization;
using Morvane.Rules;

namespace Morvane.Game.DevTools;

// Pilot commands that start, win or unlock levels.
public static partial class GamePilot
{
    private const int FirstLevelWithGifts = 4;

    private static int ParseLevelNumber(string text) =>
        int.TryParse(text, CultureInfo.InvariantCulture, out var level) && level is >= 1 and <= LevelNumbering.MAX_LEVEL
            ? level
            : throw new PilotException($"\"{text}\" is not a level from 1 to {LevelNumbering.MAX_LEVEL}");

    private static void UnlockLevelsUpTo(Pilot pilot, string levelNumber, bool addEarnings = false)
    {
        var level = ParseLevelNumber(levelNumber);
        WaitForDashboard(pilot);
        if (addEarnings)
            CreditLevelEarnings(Progress.LastAvailableLevel, level);
        for (var wonLevel = 1; wonLevel < level; wonLevel++)
            Progress.UpdateLevelStatus(new LevelStatus { levelIndex = wonLevel, numberOfStars = 1 + wonLevel % 3, completed = true });
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = level;
        Progress.CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: false);
        Progress.SaveChapters();
        Progress.ClearCurrentLevelStatus();
        SkipGiftTutorial(level);
    }

    private static void CreditLevelEarnings(int firstLevel, int endLevelExclusive)
    {
        const int TilesOnABoard = 72;
        var inventory = Inventory;
        var objectives = ObjectivesRegistry;
        for (var wonLevel = firstLevel; wonLevel < endLevelExclusive; wonLevel++)
        {
            inventory.Inventory.wisdom += WinRewards.Wisdom(TilesOnABoard);
            inventory.Inventory.piggyBankCoins = WinRewards.PiggyBank(inventory.PiggybankCoins, wonLevel);
            objectives.IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(LevelNumbering.GetChapterOfLevel(wonLevel), wonLevel, TilesOnABoard);
        }
        inventory.SavePlayerInventory();
    }

    /// <summary>Marks the tutorial about the daily gift as seen if the player is past the level that unlocks the gift.</summary>
    private static void SkipGiftTutorial(int level)
    {
        if (level > FirstLevelWithGifts)
            TutorialSO.MarkSeen(TutorialSO.DailyGift);
    }

    private static void PlayLevel(Pilot pilot, string levelNumber, bool isTimed = false)
    {
        var level = ParseLevelNumber(levelNumber);
        WaitForDashboard(pilot);
        Progress.LastAvailableLevel = Math.Max(Progress.LastAvailableLevel, level);
        Progress.CurrentlyPlayingLevel = level;
        SkipGiftTutorial(level);
        if (isTimed)
        {
            Progress.LastAvailableLevel = level;
            Progress.ResumeTimerChallenge();
        }
        // Update the current chapter, otherwise the next win would seem to complete a subchapter.
        Progress.CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: false);
        var chapter = PlayerProgressSO.RealChapterFromLevel(level);
        if (!ContentPacksManager.Instance.IsChapterDownloaded(chapter))
            ContentPacksManager.Instance.DownloadChapter(chapter);
        if (!pilot.WaitFor(() => ContentPacksManager.Instance.IsChapterDownloaded(chapter), MaxStartupSeconds))
            throw new PilotException($"Chapter {chapter} can't be downloaded");
        StartLevelAndWait(pilot, SidebarsManager.Instance!.sidebarCenterGroupController.StartLevel);
    }

    private static void StartBoard(Pilot pilot, string tileTypeNames)
    {
        const int Columns = 6;
        WaitForDashboard(pilot);
        List<E_TileType> tiles = [.. tileTypeNames.Split(' ').SelectMany(kind => Enumerable.Repeat(Enum.Parse<E_TileType>(kind), 3))];
        var level = new LevelStructure { levelIndex = Progress.CurrentlyPlayingLevel, tilesAmount = tiles.Count, currentLevelTotalTiles = tiles.Count };
        level.layers.Add(new LayerStructure
        {
            stones = [.. tiles.Select((_, i) => new System.Numerics.Vector2(i % Columns, i / Columns))],
            tilesDataList = [.. tiles.Select((kind, i) => new TileData(true, false, kind, i / 3 + 1))],
        });
        Progress.SaveCurrentLevelState(level);
        StartLevelAndWait(pilot, SidebarsManager.Instance!.sidebarCenterGroupController.StartLevel);
    }

    private static void PlayDailyChallenge(Pilot pilot, string dateText)
    {
        if (!DateTime.TryParseExact(dateText, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date))
            throw new PilotException($"\"{dateText}\" is not a date, such as 2026-01-31");
        WaitForDashboard(pilot);
        StartLevelAndWait(pilot, () => DailyChallengeManager.Instance!.LoadDailyChallengeLevel(date.Year, (E_Month)date.Month, date.Day));
    }

    private static void WaitForDashboard(Pilot pilot)
    {
        if (!pilot.WaitFor(SceneNames.Dashboard, MaxStartupSeconds))
            throw new PilotException("The game does not start");
        // The game takes new players straight to the first level. Wait for that level, otherwise it would open while the command runs.
        while (GameManager.CurrentGameState == E_CurrentGameState.none)
            pilot.RunFrame();
    }

    /// <summary>Starts a level from any screen, and waits until its board exists.</summary>
    private static void StartLevelAndWait(Pilot pilot, Action startLevel)
    {
        var previousBoard = MorvaneBoardManager.Instance;
        startLevel();
        if (pilot.WaitFor(() => AdsMediatorManager.Instance.IsAdBeingShown || IsNewBoardLoaded(), MaxStartupSeconds) && !IsNewBoardLoaded())
            new LevelPlayer(pilot).CloseAd();
        if (!pilot.WaitFor(IsNewBoardLoaded, MaxStartupSeconds))
            throw new PilotException("The level does not start");

        bool IsNewBoardLoaded() => MorvaneBoardManager.Instance is { } board && board != previousBoard;
    }

    private static void WinLevel(string arguments)
    {
        int? GetNumber(int index) => int.TryParse(arguments.Split(' ').ElementAtOrDefault(index), CultureInfo.InvariantCulture, out var number) ? number : null;
        if (MorvaneBoardManager.Instance is not { } board || !Gameplay.playerIsInGameplay)
            throw new PilotException("There is no current level");
        Gameplay.currentLevel.currentStarsWon = GetNumber(0) ?? 3;
        Gameplay.GoldenTilesCounter = GetNumber(1) ?? Gameplay.GoldenTilesCounter;
        board.HideBoard(p_saveState: false);
        board.FinishLevel(cancelAd: true);
    }
}
