using System.Globalization;
using Morvane.Rules;

namespace Morvane.Game.DevTools;

// The ways into a level, and out of it.
public static partial class GamePilot
{
    private const int FirstLevelWithGifts = 4;

    private static int LevelOf(string number) =>
        int.TryParse(number, CultureInfo.InvariantCulture, out var level) && level is >= 1 and <= LevelNumbering.MAX_LEVEL
            ? level
            : throw new PilotException($"\"{number}\" is no level; they go from 1 to {LevelNumbering.MAX_LEVEL}");

    private static string? Reach(Pilot pilot, string number, bool earned = false)
    {
        var level = LevelOf(number);
        WaitForHome(pilot);
        if (earned)
            Earn(Progress.LastAvailableLevel, level);
        for (var won = 1; won < level; won++)
            Progress.UpdateLevelStatus(new LevelStatus { levelIndex = won, numberOfStars = 1 + won % 3, completed = true });
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = level;
        Progress.CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: false);
        Progress.SaveChapters();
        Progress.ClearCurrentLevelStatus();
        KnowGifts(level);
        return null;
    }

    private static void Earn(int first, int level)
    {
        const int TilesOnABoard = 72;
        var (wallet, objectives) = (Inventory, ObjectivesRegister);
        for (var won = first; won < level; won++)
        {
            wallet.Inventory.wisdom += Winnings.Wisdom(TilesOnABoard);
            wallet.Inventory.piggyBankCoins = Winnings.PiggyBank(wallet.PiggybankCoins, won);
            objectives.IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(LevelNumbering.GetChapterOfLevel(won), won, TilesOnABoard);
        }
        wallet.SavePlayerInventory();
    }

    /// <summary>Who has come so far knows the gift of the day.</summary>
    private static void KnowGifts(int level)
    {
        if (level > FirstLevelWithGifts)
            TutorialSO.MarkSeen(TutorialSO.DailyGift);
    }

    private static string? PlayLevel(Pilot pilot, string number, bool timed = false)
    {
        var level = LevelOf(number);
        WaitForHome(pilot);
        Progress.LastAvailableLevel = Math.Max(Progress.LastAvailableLevel, level);
        Progress.CurrentlyPlayingLevel = level;
        KnowGifts(level);
        if (timed)
        {
            Progress.LastAvailableLevel = level;
            Progress.ResumeTimerChallenge();
        }
        // Otherwise the next win would find that a subchapter had ended.
        Progress.CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: false);
        var chapter = PlayerProgressSO.RealChapterFromLevel(level);
        if (!ContentPacksManager.Instance.IsChapterDownloaded(chapter))
            ContentPacksManager.Instance.DownloadChapter(chapter);
        if (!pilot.WaitFor(() => ContentPacksManager.Instance.IsChapterDownloaded(chapter), LongestStart))
            throw new PilotException($"Chapter {chapter} can't be had");
        return Play(pilot, SidebarsManager.Instance!.sidebarCenterGroupController.StartLevel);
    }

    private static string? Lay(Pilot pilot, string kinds)
    {
        const int Columns = 6;
        WaitForHome(pilot);
        List<E_TileType> tiles = [.. kinds.Split(' ').SelectMany(kind => Enumerable.Repeat(Enum.Parse<E_TileType>(kind), 3))];
        var level = new LevelStructure { levelIndex = Progress.CurrentlyPlayingLevel, tilesAmount = tiles.Count, currentLevelTotalTiles = tiles.Count };
        level.layers.Add(new LayerStructure
        {
            stones = [.. tiles.Select((_, i) => new System.Numerics.Vector2(i % Columns, i / Columns))],
            tilesDataList = [.. tiles.Select((kind, i) => new TileData(true, false, kind, i / 3 + 1))],
        });
        Progress.SaveCurrentLevelState(level);
        return Play(pilot, SidebarsManager.Instance!.sidebarCenterGroupController.StartLevel);
    }

    private static string? PlayDay(Pilot pilot, string text)
    {
        if (!DateTime.TryParseExact(text, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date))
            throw new PilotException($"\"{text}\" is no date; one looks like 2026-01-31");
        WaitForHome(pilot);
        return Play(pilot, () => DailyChallengeManager.Instance!.LoadDailyChallengeLevel(date.Year, (E_Month)date.Month, date.Day));
    }

    private static void WaitForHome(Pilot pilot)
    {
        if (!pilot.WaitFor(SceneNames.Dashboard, LongestStart))
            throw new PilotException("The game does not start");
        // A new player is led into the first level: that way is taken over.
        while (GameManager.CurrentGameState == E_CurrentGameState.none)
            pilot.Frame();
    }

    /// <summary>From wherever the player is.</summary>
    private static string? Play(Pilot pilot, Action start)
    {
        var last = MorvaneBoardManager.Instance;
        start();
        if (pilot.WaitFor(() => AdsMediatorManager.Instance.IsAdBeingShown || IsThere(), LongestStart) && !IsThere())
            new LevelPlayer(pilot).PassAd();
        if (!pilot.WaitFor(IsThere, LongestStart))
            throw new PilotException("The level does not start");
        return null;

        bool IsThere() => MorvaneBoardManager.Instance is { } board && board != last;
    }

    private static string? Win(string words)
    {
        int? Word(int at) => int.TryParse(words.Split(' ').ElementAtOrDefault(at), CultureInfo.InvariantCulture, out var number) ? number : null;
        if (MorvaneBoardManager.Instance is not { } board || !Gameplay.playerIsInGameplay)
            throw new PilotException("No level is played");
        Gameplay.currentLevel.currentStarsWon = Word(0) ?? 3;
        Gameplay.GoldenTilesCounter = Word(1) ?? Gameplay.GoldenTilesCounter;
        board.HideBoard(p_saveState: false);
        board.FinishLevel(cancelAd: true);
        return null;
    }
}
