using System.Globalization;
using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>Pilot commands that start, win or unlock levels.</summary>
internal static class LevelCommands
{
    private const int FirstLevelWithGifts = 4;

    public static void AddTo(Pilot pilot)
    {
        pilot.AddCommand("level N", "starts a level, and unlocks all levels up to it", number => PlayLevel(pilot, number));
        pilot.AddCommand("timed N", "starts a level that is offered with a time limit", number => PlayLevel(pilot, number, isTimed: true));
        pilot.AddCommand("lay KINDS", "starts a board with three tiles of each kind, side by side: lay flame bell rose", kinds => StartBoard(pilot, kinds));
        pilot.AddCommand("daily DATE", "starts the daily challenge of a day: daily 2026-01-31", date => PlayDailyChallenge(pilot, date));
        pilot.AddCommand("reach N", "marks all levels before this one as won", number => UnlockLevelsUpTo(pilot, number));
        pilot.AddCommand("career N", "like reach, but also adds the wisdom, piggy bank coins and progress of objectives that the player would have earned",
            number => UnlockLevelsUpTo(pilot, number, addEarnings: true));
        pilot.AddCommand("win [STARS TILES]", "wins the current level at once, with so many stars, and golden tiles for the tournament", WinLevel);
    }

    private static int ParseLevelNumber(string text)
    {
        if (!int.TryParse(text, CultureInfo.InvariantCulture, out var level) || level is < 1 or > LevelNumbering.MAX_LEVEL)
            throw new PilotException($"\"{text}\" is not a level from 1 to {LevelNumbering.MAX_LEVEL}");
        return level;
    }

    private static void UnlockLevelsUpTo(Pilot pilot, string levelNumber, bool addEarnings = false)
    {
        var level = ParseLevelNumber(levelNumber);
        GamePilot.WaitForDashboard(pilot);
        if (addEarnings)
            CreditLevelEarnings(Progress.LastAvailableLevel, level);
        for (var wonLevel = 1; wonLevel < level; wonLevel++)
            Progress.UpdateLevelStatus(new LevelStatus { levelIndex = wonLevel, numberOfStars = 1 + wonLevel % 3, completed = true });
        Progress.LastAvailableLevel = level;
        Progress.CurrentlyPlayingLevel = level;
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
        GamePilot.WaitForDashboard(pilot);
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
        DownloadChapter(pilot, PlayerProgressSO.RealChapterFromLevel(level));
        StartLevelAndWait(pilot, SidebarsManager.Instance!.sidebarCenterGroupController.StartLevel);
    }

    private static void DownloadChapter(Pilot pilot, int chapter)
    {
        var packs = ContentPacksManager.Instance;
        if (!packs.IsChapterDownloaded(chapter))
            packs.DownloadChapter(chapter);
        if (!pilot.WaitFor(() => packs.IsChapterDownloaded(chapter), GamePilot.MaxStartupSeconds))
            throw new PilotException($"Chapter {chapter} can't be downloaded");
    }

    /// <summary>Starts a level with a flat board, which has three tiles of each of the given types.</summary>
    private static void StartBoard(Pilot pilot, string tileTypeNames)
    {
        const int Columns = 6;
        GamePilot.WaitForDashboard(pilot);
        var layer = new LayerStructure();
        foreach (var name in tileTypeNames.Split(' '))
        {
            var type = Enum.Parse<E_TileType>(name);
            for (var i = 0; i < 3; i++)
            {
                var tileIndex = layer.stones.Count;
                layer.stones.Add(new System.Numerics.Vector2(tileIndex % Columns, tileIndex / Columns));
                layer.tilesDataList.Add(new TileData(active: true, inQueue: false, type, sequenceIndex: tileIndex / 3 + 1));
            }
        }
        var tileCount = layer.stones.Count;
        var level = new LevelStructure { levelIndex = Progress.CurrentlyPlayingLevel, tilesAmount = tileCount, currentLevelTotalTiles = tileCount };
        level.layers.Add(layer);
        Progress.SaveCurrentLevelState(level);
        StartLevelAndWait(pilot, SidebarsManager.Instance!.sidebarCenterGroupController.StartLevel);
    }

    private static void PlayDailyChallenge(Pilot pilot, string dateText)
    {
        if (!DateTime.TryParseExact(dateText, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date))
            throw new PilotException($"\"{dateText}\" is not a date, such as 2026-01-31");
        GamePilot.WaitForDashboard(pilot);
        StartLevelAndWait(pilot, () => DailyChallengeManager.Instance!.LoadDailyChallengeLevel(date.Year, (E_Month)date.Month, date.Day));
    }

    /// <summary>Starts a level from any screen, and waits until its board exists.</summary>
    private static void StartLevelAndWait(Pilot pilot, Action startLevel)
    {
        var previousBoard = MorvaneBoardManager.Instance;
        startLevel();
        // An ad may be shown before the level.
        pilot.WaitFor(() => AdsMediatorManager.Instance.IsAdBeingShown || IsNewBoardLoaded(), GamePilot.MaxStartupSeconds);
        if (AdsMediatorManager.Instance.IsAdBeingShown && !IsNewBoardLoaded())
            new LevelPlayer(pilot).CloseAd();
        if (!pilot.WaitFor(IsNewBoardLoaded, GamePilot.MaxStartupSeconds))
            throw new PilotException("The level does not start");

        bool IsNewBoardLoaded() => MorvaneBoardManager.Instance is { } board && board != previousBoard;
    }

    private static void WinLevel(string arguments)
    {
        if (MorvaneBoardManager.Instance is not { } board || !Gameplay.playerIsInGameplay)
            throw new PilotException("There is no current level");
        Gameplay.currentLevel.currentStarsWon = GetNumber(0) ?? 3;
        Gameplay.GoldenTilesCounter = GetNumber(1) ?? Gameplay.GoldenTilesCounter;
        board.HideBoard(p_saveState: false);
        board.FinishLevel(cancelAd: true);

        int? GetNumber(int index)
        {
            var word = arguments.Split(' ').ElementAtOrDefault(index);
            return int.TryParse(word, CultureInfo.InvariantCulture, out var number) ? number : null;
        }
    }
}
