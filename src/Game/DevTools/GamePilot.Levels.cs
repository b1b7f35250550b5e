using System.Globalization;
using Morvane.Rules;

namespace Morvane.Game.DevTools;

// Pilot commands that start or end levels. Their methods return null, because these commands print nothing.
public static partial class GamePilot
{
    private const int FirstLevelWithGifts = 4;

    private static int ParseLevel(string number) =>
        int.TryParse(number, CultureInfo.InvariantCulture, out var level) && level is >= 1 and <= LevelNumbering.MAX_LEVEL
            ? level
            : throw new PilotException($"\"{number}\" is not a level from 1 to {LevelNumbering.MAX_LEVEL}");

    private static string? UnlockLevels(Pilot pilot, string number, bool addEarnings = false)
    {
        var level = ParseLevel(number);
        WaitForDashboard(pilot);
        if (addEarnings)
            AddEarnings(Progress.LastAvailableLevel, level);
        for (var won = 1; won < level; won++)
            Progress.UpdateLevelStatus(new LevelStatus { levelIndex = won, numberOfStars = 1 + won % 3, completed = true });
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = level;
        Progress.CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: false);
        Progress.SaveChapters();
        Progress.ClearCurrentLevelStatus();
        SkipGiftTutorial(level);
        return null;
    }

    private static void AddEarnings(int firstLevel, int level)
    {
        const int TilesOnABoard = 72;
        var (wallet, objectives) = (Inventory, ObjectivesRegister);
        for (var won = firstLevel; won < level; won++)
        {
            wallet.Inventory.wisdom += WinRewards.Wisdom(TilesOnABoard);
            wallet.Inventory.piggyBankCoins = WinRewards.PiggyBank(wallet.PiggybankCoins, won);
            objectives.IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(LevelNumbering.GetChapterOfLevel(won), won, TilesOnABoard);
        }
        wallet.SavePlayerInventory();
    }

    /// <summary>Marks the tutorial about the daily gift as seen if the player is past the level that unlocks the gift.</summary>
    private static void SkipGiftTutorial(int level)
    {
        if (level > FirstLevelWithGifts)
            TutorialSO.MarkSeen(TutorialSO.DailyGift);
    }

    private static string? PlayLevel(Pilot pilot, string number, bool isTimed = false)
    {
        var level = ParseLevel(number);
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
        if (!pilot.WaitFor(() => ContentPacksManager.Instance.IsChapterDownloaded(chapter), MaxStartTime))
            throw new PilotException($"Chapter {chapter} can't be downloaded");
        return StartAndWait(pilot, SidebarsManager.Instance!.sidebarCenterGroupController.StartLevel);
    }

    private static string? StartBoard(Pilot pilot, string tileTypes)
    {
        const int Columns = 6;
        WaitForDashboard(pilot);
        List<E_TileType> tiles = [.. tileTypes.Split(' ').SelectMany(kind => Enumerable.Repeat(Enum.Parse<E_TileType>(kind), 3))];
        var level = new LevelStructure { levelIndex = Progress.CurrentlyPlayingLevel, tilesAmount = tiles.Count, currentLevelTotalTiles = tiles.Count };
        level.layers.Add(new LayerStructure
        {
            stones = [.. tiles.Select((_, i) => new System.Numerics.Vector2(i % Columns, i / Columns))],
            tilesDataList = [.. tiles.Select((kind, i) => new TileData(true, false, kind, i / 3 + 1))],
        });
        Progress.SaveCurrentLevelState(level);
        return StartAndWait(pilot, SidebarsManager.Instance!.sidebarCenterGroupController.StartLevel);
    }

    private static string? PlayDailyChallenge(Pilot pilot, string text)
    {
        if (!DateTime.TryParseExact(text, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date))
            throw new PilotException($"\"{text}\" is not a date, such as 2026-01-31");
        WaitForDashboard(pilot);
        return StartAndWait(pilot, () => DailyChallengeManager.Instance!.LoadDailyChallengeLevel(date.Year, (E_Month)date.Month, date.Day));
    }

    private static void WaitForDashboard(Pilot pilot)
    {
        if (!pilot.WaitFor(SceneNames.Dashboard, MaxStartTime))
            throw new PilotException("The game does not start");
        // The game takes new players straight to the first level. Wait until it has done so, otherwise it would interrupt the command.
        while (GameManager.CurrentGameState == E_CurrentGameState.none)
            pilot.RunFrame();
    }

    /// <summary>Starts a level from any screen, and waits until its board exists.</summary>
    private static string? StartAndWait(Pilot pilot, Action start)
    {
        var previousBoard = MorvaneBoardManager.Instance;
        start();
        if (pilot.WaitFor(() => AdsMediatorManager.Instance.IsAdBeingShown || IsNewBoardLoaded(), MaxStartTime) && !IsNewBoardLoaded())
            new LevelPlayer(pilot).CloseAd();
        if (!pilot.WaitFor(IsNewBoardLoaded, MaxStartTime))
            throw new PilotException("The level does not start");
        return null;

        bool IsNewBoardLoaded() => MorvaneBoardManager.Instance is { } board && board != previousBoard;
    }

    private static string? WinLevel(string arguments)
    {
        int? GetNumber(int index) => int.TryParse(arguments.Split(' ').ElementAtOrDefault(index), CultureInfo.InvariantCulture, out var number) ? number : null;
        if (MorvaneBoardManager.Instance is not { } board || !Gameplay.playerIsInGameplay)
            throw new PilotException("There is no current level");
        Gameplay.currentLevel.currentStarsWon = GetNumber(0) ?? 3;
        Gameplay.GoldenTilesCounter = GetNumber(1) ?? Gameplay.GoldenTilesCounter;
        board.HideBoard(p_saveState: false);
        board.FinishLevel(cancelAd: true);
        return null;
    }
}
