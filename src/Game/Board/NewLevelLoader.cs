using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game;

/// <summary>
/// Loads a level that wasn't saved: reads its file, deals its tiles, and waits for the server and the player where necessary.
/// </summary>
/// <param name="level">Number of the regular level or, in a daily challenge, of the daily level.</param>
internal sealed class NewLevelLoader(LevelLoader loader, LevelThunders thunders, int level)
{
    private const string LastDailyChallengeKey = "LastDailyPlayed", LastDailyChallengeDifficultyKey = "LastDailyDifficulty";

    private readonly App _app = loader.App;

    public IEnumerator<Wait> C_LoadLevel(Func<IEnumerator<Wait>> afterInitialization)
    {
        LevelLoader.LogWithTimes($"Loading level {level}.");
        yield return Wait.NextFrame;
        // A daily challenge has its own difficulty, which must not change that of the regular levels.
        E_GameDifficulty? dailyDifficulty = Gameplay.IsDailyChallenge ? ChooseDailyChallengeDifficulty() : null;

        var file = _app.Content.Load<string>(GetLevelAssetAddress());
        yield return Wait.Until(() => file.IsDone);
        var text = file.Asset;
        file.Release();
        if (!Json.TryRead<LevelStructure>(text, out var structure) || structure.layers.Count == 0)
        {
            HandleLoadingError(file.Error);
            yield break;
        }
        Log.Breadcrumb($"[{nameof(LevelLoader)}][{nameof(C_LoadLevel)}] Level loaded: {text}");
        // Despite its name, this method sets Settings.gameDifficulty.
        if (!Gameplay.IsDailyChallenge)
            Settings.GetDifficultyForLevel(level);
        InitializeGameplayState(structure);
        QuestionMarkTiles.RaffleCurrentlyPlayingLevel(structure);
        ReportLevelStart();
        if (!Progress.IsCurrentLevelTimerChallenge)
            yield return Wait.For(C_WaitForTournament());

        yield return Wait.For(loader.C_PlaceTiles(new Board(structure)));
        yield return Wait.For(loader.C_ResizeCameraAndBackground());
        DealTiles(dailyDifficulty ?? Settings.gameDifficulty);
        // Save a daily challenge even if the player hasn't picked a tile yet. Otherwise, it would have different tiles the next time.
        loader.changesWereMade = Gameplay.IsDailyChallenge;
        LevelLoader.LogWithTimes("Finished Initialization.");
        yield return Wait.NextFrame;

        if (Progress.IsCurrentLevelTimerChallenge)
            yield return Wait.For(C_OfferTimerChallenge());
        yield return Wait.For(loader.C_ShowLevel(afterInitialization));
        if (thunders.BoosterCount > 0)
            yield return Wait.For(thunders.C_TriggerThunders());
        if (!Gameplay.IsDailyChallenge)
            ShowTutorialIfDue();
        LevelLoader.FinishInitialization();
    }

    /// <summary>Chooses a random difficulty, or returns the previous one if the last opened daily challenge is opened again.</summary>
    private E_GameDifficulty ChooseDailyChallengeDifficulty()
    {
        if (_app.Preferences.GetInt(LastDailyChallengeKey) != level)
        {
            var randomDifficulty = _app.Random.Fraction > 0.5f ? E_GameDifficulty.Easy : E_GameDifficulty.Medium;
            _app.Preferences.Set(LastDailyChallengeDifficultyKey, (int)randomDifficulty);
        }
        _app.Preferences.Set(LastDailyChallengeKey, level);
        return (E_GameDifficulty)_app.Preferences.GetInt(LastDailyChallengeDifficultyKey, (int)E_GameDifficulty.Easy);
    }

    private string GetLevelAssetAddress() => Gameplay.IsDailyChallenge
        ? LevelGenerator.GetDailyLevelAssetAddress(level)
        : LevelGenerator.GetLevelAssetAddress(MasterLevelTable.GetLevelWithSameBoard(level));

    /// <summary>Shows an error and returns to the dashboard if the level can't be loaded.</summary>
    private void HandleLoadingError(Exception? error)
    {
        LevelLoader.LogWithTimes($"ERROR: level {level} failed. {error?.Message}");
        FirebaseManager.CrashlyticsLogException(new IOException("level_couldnt_be_loaded_on_downloaded_chapter_on_level_load", error));
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);
        if (GameManager.CurrentGameState == E_CurrentGameState.game)
            MorvaneBoardManager.Instance?.HideBoard(true);
        SidebarTopController.BackToDashboardButton();
    }

    private void InitializeGameplayState(LevelStructure structure)
    {
        structure.currentStarsWon = 3;
        structure.currentLevelTotalTiles = structure.layers.Sum(layer => layer.stones.Count);
        structure.timeLimitFor3Stars = LevelLoader.Calculate3StarsTimeLimit(structure.currentLevelTotalTiles);
        Gameplay.StartLevel(level, structure);
        LevelLoader.ShuffleUsed = 0;
    }

    /// <summary>
    /// Reports the start of the level to the server. In a level with a timer
    /// challenge, the screen that offers the challenge reports the start instead.
    /// </summary>
    private void ReportLevelStart()
    {
        Tournaments.ServerRespondedLevelStart = false;
        if (Gameplay.IsDailyChallenge)
            APIManager.GameplayAPI.LevelStartDailyChallenge(DailyChallenges.CurrentDateDailyChallenge!.DateFormated);
        else if (!Progress.IsCurrentLevelTimerChallenge)
            APIManager.GameplayAPI.LevelStartRegular(level, coinsPaidForTimeLimit: 0);
    }

    /// <summary>
    /// During a tournament, waits up to a second for the server to confirm the start of the level. Doesn't wait without a connection.
    /// </summary>
    private IEnumerator<Wait> C_WaitForTournament()
    {
        if (!Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
            yield break;
        var deadline = _app.Clock.ElapsedSeconds + 1;
        yield return Wait.Until(() => Tournaments.ServerRespondedLevelStart || !APIManager.IsConnected || _app.Clock.ElapsedSeconds >= deadline);
        LevelLoader.LogWithTimes("Finished waiting for the server.");
    }

    private void DealTiles(E_GameDifficulty difficulty)
    {
        thunders.PrepareBoosters();
        loader.SymbolsToBeUsed = ChooseTriples(difficulty);
        var hasArt = AIArtTiles.HasAIArtTiles();
        FairDeal.DealUntilWinnable(loader.Board, Deal, _app.Random);

        foreach (var tile in loader.AllTiles)
        {
            // The tournament's free triple is golden from the start. Other golden tiles look ordinary until lightning strikes them.
            var isFreeGoldenTile = thunders.HasFreeBooster && tile.SequenceIndex == 1;
            tile.Initialize(p_isUndercoverGolden: tile.Type == E_TileType.golden_stone && !isFreeGoldenTile);
        }

        void Deal()
        {
            var isVeryFirstLevel = !Gameplay.IsDailyChallenge && level == 1;
            var dealer = new Dealer(loader.Board, DifficultySetting.Get(difficulty), _app.Random)
            {
                TileHasQuestionMark = tile => loader.AllTiles[tile].IsQuestionMarkTile,
            };
            dealer.Deal(loader.SymbolsToBeUsed, startWithFreeTriple: isVeryFirstLevel);
            if (hasArt)
                dealer.AddArtTriples();
        }
    }

    /// <summary>Chooses the icons that appear in this level, and forms triples of them for all tiles.</summary>
    private List<TripleSetupConfiguration> ChooseTriples(E_GameDifficulty difficulty)
    {
        // A daily challenge has the icons of the player's current regular level, but none that were added to the game later.
        var regularLevel = Progress.CurrentlyPlayingLevel;
        var includeNewIcons = !Gameplay.IsDailyChallenge && Settings.selectedTileset == E_TilesetName.original;
        var iconCount = LevelIconCounts.GetAmountOfDifferentIcon(regularLevel, difficulty);
        var icons = new LevelIcons(regularLevel, includeNewIcons, iconCount, _app.Random);
        MainGameUIController.Instance?.topDisplayer.differentIcons = icons.Icons.Count;
        ContentPacksManager.Instance.ReplacementTileTypes = icons.NewOriginalTilePairs;
        return icons.GetSymbolPairsToUse(loader.Board.TileCount, goldenTriples: thunders.BoosterCount);
    }

    private IEnumerator<Wait> C_OfferTimerChallenge()
    {
        var challenge = TimerChallenge;
        var screens = ScreensManager.Instance;
        if (screens?.FindOrCreate(E_ScreenName.TimerChallenge) is null)
        {
            Progress.RemoveTimerChallengeFromLevel();
            yield break;
        }
        challenge.TimerScreenWinActive = false;
        challenge.TimerChallengeScreenIsOpen = true;
        screens.ShowScreen(E_ScreenName.TimerChallenge);
        TransitionLock.Release();
        yield return Wait.Until(() => !challenge.TimerChallengeScreenIsOpen);
        TransitionLock.Acquire();
        if (Progress.IsCurrentLevelTimerChallenge)
            loader.changesWereMade = true;
        else
            // The player has declined the time limit, so there is no clock, and the board can use its space.
            loader.ResizeCamera();
        yield return Wait.Seconds(0.5f);
        yield return Wait.For(C_WaitForTournament());
    }

    /// <summary>Shows the tutorial of the level, if it has one. The first level has its own tutorial screen.</summary>
    private void ShowTutorialIfDue()
    {
        if (level != 1)
            Tutorials.TryTriggerTutorialOnStart(level);
        else if (ScreensManager.Instance?.FindOrCreate(E_ScreenName.FTUETutorial) is not null)
            ScreensManager.Instance.ShowScreen(E_ScreenName.FTUETutorial);
    }
}
