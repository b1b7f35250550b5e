using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// A pick: off the board, into the queue, and what becomes of the level by it.
public sealed partial class MorvaneBoardManager
{
    /// <summary>From this level on the game offers to finish what is plain, with so many tiles on the board.</summary>
    private const int FirstAutoCompleteLevel = 5, MostTilesToAutoComplete = 11;

    private void TileSelectedByFinger(MorvaneTile tile)
    {
        TileSelected(tile);
        SaveCurrentGameStatus();
    }

    /// <param name="selectedTile">Lies on the board.</param>
    /// <param name="byItself">A booster or an art tile takes it: that never loses the level.</param>
    public void TileSelected(MorvaneTile selectedTile, bool byItself = false)
    {
        levelLoader.changesWereMade = true;
        selectedTile.UpdateAdjacentTiles();
        HistoryOfMovesList.Add(selectedTile);
        Encouragement.IncreaseTilesTapped();
        if (Gameplay.EnqueueTile(selectedTile) >= 3)
        {
            Encouragement.RegisterMatch();
            TakeTriple(selectedTile);
        }
        QueueBar.AddTileToQueue(selectedTile, byItself);
        TakeOrderOfBar();
        QueueUpdated.Raise();
        CheckGameStatus(byItself);
        OfferToFinish();
    }

    private void OfferToFinish()
    {
        if (CanAutoComplete)
            ShowAutoCompleteButton.Raise();
    }

    /// <summary>The player sees a triple a little longer, and what comes behind its kind meanwhile stays there.</summary>
    private static void TakeOrderOfBar()
    {
        var queue = Gameplay.tilesCachedQueue;
        queue.Clear();
        queue.AddRange(QueueBar.GetTiles().Where(tile => tile.InQueue));
    }

    private bool CanAutoComplete => Settings.autoComplete && Progress.CurrentlyPlayingLevel >= FirstAutoCompleteLevel
        && Gameplay.tilesCachedQueue.Count < MaxQueueSize && TileCount is > 0 and <= MostTilesToAutoComplete
        && !levelLoader.matchableControl.ThereIsAnyCoveredTile();

    /// <summary>Three of a kind leave the logical queue. The bar lets them go when the last of them has landed.</summary>
    /// <param name="last">The tile that completed them.</param>
    private void TakeTriple(MorvaneTile last)
    {
        var type = last.Type;
        if (!Gameplay.coolWordShown)
            MotivationalWords.StartTimeFrameForQuickMatch(type);
        if (!Gameplay.currentLevel.progressStarted)
        {
            Gameplay.currentLevel.progressStarted = true;
            LetClockFollow();
        }
        List<MorvaneTile> triple = [.. Gameplay.QueueOnScreen().Where(tile => tile.Type == type).Take(3)];
        foreach (var tile in triple)
        {
            tile.InQueue = false;
            Gameplay.tilesCachedQueue.Remove(tile);
            HistoryOfMovesList.Remove(tile);
        }
        if (Gameplay.tilesCachedQueue.Count == 0)
        {
            if (Gameplay.MaxAmountOfTypesOnQueue > 2)
                Gameplay.ShouldShowClearAnimationAfterThisMatch = type;
            Gameplay.ClearClearAnimationHelpers();
        }
        TripleMatch.Raise();
        if (type == E_TileType.golden_stone)
            TakeGold(last);
        else if (type == E_TileType.ai_art && TileCount > 0)
            MatchAnotherTriple();
    }

    /// <summary>Another tileset may have made art tiles common ones, and three of a kind in the queue with it.</summary>
    private void ScreenWasClosed(E_ScreenName closed)
    {
        if (closed == E_ScreenName.EditTilesets && Gameplay.Status == gameplay)
            // The tiles hear of it, too, and change first.
            App.Tasks.Call(0.01f, RegroupQueue, Object);
    }

    /// <summary>Tiles have become others while they stood there.</summary>
    internal void RegroupQueue()
    {
        var tiles = Gameplay.QueueOnScreen();
        Gameplay.tilesCachedQueue.Clear();
        foreach (var tile in tiles)
            if (Gameplay.EnqueueTile(tile) >= 3)
                TakeTriple(tile);
        QueueBar.Regroup();
        QueueUpdated.Raise();
        CheckGameStatus(true);
        SaveCurrentGameStatus();
    }

    /// <summary>A saved level goes on: the tile stands in the queue already.</summary>
    internal void PutBackIntoQueue(MorvaneTile tile)
    {
        HistoryOfMovesList.Add(tile);
        Gameplay.EnqueueTile(tile);
        QueueBar.AddTileToQueueOnResumeLevel(tile);
        QueueBar.CheckForBumpAndLowOnSpace();
    }

    /// <param name="allowQueueOverflow">A full queue does not lose the level this time.</param>
    public void CheckGameStatus(bool allowQueueOverflow)
    {
        if (!allowQueueOverflow && Gameplay.tilesCachedQueue.Count >= MaxQueueSize)
        {
            Enter(game_over_lose);
            ForgetBoard();
            _status.Run(C_Lose, bound: Object);
        }
        else if (gameHasFinished)
        {
            Enter(game_over_win);
            // What is celebrated for a second is won already, whatever happens to the program.
            Book();
            _status.Run(C_Win, bound: Object);
        }
    }

    private IEnumerator<Wait> C_Win()
    {
        TellEnd("Finished");
        Progress.RemovePossibleZeroStreakMark();
        yield return Wait.Until(() => !QueueBar.AnimationsAreGoingOn && !QueueBar.IsCelebrating);
        QueueBar.StopQueueBarBumpAnimation();
        FinishLevel(cancelAd: false);
    }

    private IEnumerator<Wait> C_Lose()
    {
        TellEnd("Failed");
        DisableFunctionButtons.Raise();
        QueueBar.StopQueueBarBumpAnimation();
        // The last slot is taken while the tile is still on its way.
        QueueBar.lowOnSpace?.ShowLowOnSpace(false);
        Progress.MarkStreakToPossibleZero();
        while (QueueBar.AnimationsAreGoingOn)
            yield return Wait.Seconds(0.1f);
        yield return Wait.Seconds(0.3f);
        if (ABTests.ShouldShowRedRibbonWhenNoMoreMoves)
        {
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_no_moves_left);
            GameUI.ribbonsController.ShowNoMoreMovesRibbon();
            yield return Wait.Seconds(1.2f);
        }
        var ads = AdsMediatorManager.Instance;
        if (ads.IsInterstitialAdAvailable)
            ads.ShowInterstitialAd(GoToNoMoreMoves, "Before NoMoreMoves");
        else
            GoToNoMoreMoves();
    }

    public void GoToNoMoreMoves()
    {
        if (!ABTests.ShouldShowRedRibbonWhenNoMoreMoves)
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_no_moves_left);
        foreach (var tile in levelLoader.AllTiles)
            tile.NoMoreMovesScreenShown();
        NoMoreMovesLeft.Raise();
        ScreensManager.Instance?.ShowScreen(E_ScreenName.NoMoreMoves);
    }

    private static void TellEnd(string how) =>
        Log.Breadcrumb($"[MorvaneBoardManager][C_CheckGameStatus] {(IsDaily ? "Daily Challenge" : "Level")} {how} {Level}");
}
