using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Resumes a saved level with the same tiles, queue, time and stars.</summary>
internal sealed class SavedLevelLoader(LevelLoader loader, LevelStructure savedLevel)
{
    public IEnumerator<Wait> C_ResumeLevel(Func<IEnumerator<Wait>> afterInitialization)
    {
        yield return Wait.NextFrame;
        LevelLoader.LogWithTimes($"{savedLevel.levelIndex}");
        RestoreGameplayState();
        QuestionMarkTiles.CheckIfCurrentLevelIsQuestionMark();
        yield return Wait.For(C_JoinTournament());

        var board = Board.Restore(savedLevel);
        ReplaceUnavailableArtTiles(board);
        yield return Wait.For(loader.C_PlaceTiles(board));
        foreach (var tile in loader.AllTiles)
            tile.Initialize(p_inQueue: !board.RemainingTiles.Contains(tile.IndexOnBoard));
        yield return Wait.For(loader.C_ResizeCameraAndBackground());
        loader.SymbolsToBeUsed = [.. loader.AllTiles.Select(tile => new TripleSetupConfiguration(tile.Type, tile.SequenceIndex)).Distinct()];
        ContentPacksManager.Instance.ReplacementTileTypes = new LevelIcons(loader.matchableControl.GetAllBoardTilesTypes()).NewOriginalTilePairs;
        yield return Wait.NextFrame;

        yield return Wait.For(loader.C_ShowLevel(afterInitialization));
        foreach (var tile in FindQueuedTiles())
            MorvaneBoardManager.Instance!.PutBackIntoQueue(tile);
        // Don't allow saving any earlier: a level that was saved without its queued tiles could never be won.
        loader.changesWereMade = true;
        LevelLoader.FinishInitialization();
        // Art tiles that were replaced with ordinary tiles may have completed a triple in the queue.
        if (Gameplay.GetQueuedTiles().CountBy(tile => tile.Type).Any(static kind => kind.Value >= 3))
            MorvaneBoardManager.Instance!.RegroupQueue();
    }

    /// <summary>
    /// Replaces art tiles with ordinary ones if the selected tileset has no picture for art tiles, or if the picture hasn't been downloaded.
    /// </summary>
    private static void ReplaceUnavailableArtTiles(Board board)
    {
        if (Settings.selectedTileset == E_TilesetName.original && AIArtTiles.GetAIArtSprite() is not null)
            return;
        for (var tile = 0; tile < board.TileCount; tile++)
            if (board[tile].type == E_TileType.ai_art)
                board[tile].type = MorvaneTile.ReplacementForArtTiles;
    }

    private void RestoreGameplayState()
    {
        Gameplay.StartLevel(savedLevel.levelIndex, savedLevel);
        if (savedLevel.remainingSeconds > 0 && !Gameplay.IsDailyChallenge)
            Progress.ResumeTimerChallenge();
    }

    /// <summary>
    /// If a tournament has started since the level was saved, waits up to a second for the server, and marks the level as part of the tournament, even
    /// if the server hasn't responded.
    /// </summary>
    private static IEnumerator<Wait> C_JoinTournament()
    {
        if (!Tournaments.IsTournamentActiveAndCurrentLevelParticipates || Gameplay.levelIsAlreadyParticipatingForTournament)
            yield break;
        var hasAnswer = false;
        APIManager.InternetChecker(_ => hasAnswer = true, () => hasAnswer = true, showNoInternetPopup: false,
            disableCanvasInteraction: false, timeoutSeconds: 0.25f);
        var deadline = MorvaneGame.App.Clock.ElapsedSeconds + 1;
        yield return Wait.Until(() => hasAnswer || MorvaneGame.App.Clock.ElapsedSeconds > deadline);
        Gameplay.levelIsAlreadyParticipatingForTournament = true;
    }

    /// <summary>Returns the tiles in the queue, in their saved order. Skips duplicates and missing tiles.</summary>
    private IEnumerable<MorvaneTile> FindQueuedTiles()
    {
        return savedLevel.queueTilesOrder.Select(FindQueuedTile).OfType<MorvaneTile>().Distinct();

        MorvaneTile? FindQueuedTile(Vector3 saved)
        {
            var position = new Vector2(saved.X, saved.Y);
            var sortingOrder = (int)saved.Z;
            return loader.AllTiles.Find(tile =>
                tile.InQueue && tile.SortingLayer == sortingOrder && Vector2.DistanceSquared(tile.originalPosition, position) < 1e-10f);
        }
    }
}
