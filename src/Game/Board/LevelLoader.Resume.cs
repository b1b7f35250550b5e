using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// A level that was left goes on: the same tiles, queue, clock and stars.
public sealed partial class LevelLoader
{
    private void Resume(LevelStructure saved, Func<IEnumerator<Wait>> afterInitialization)
    {
        GoesOn = true;
        _loading.Run(() => C_ResumeLevel(saved, afterInitialization), bound: Object);
    }

    private IEnumerator<Wait> C_ResumeLevel(LevelStructure saved, Func<IEnumerator<Wait>> afterInitialization)
    {
        yield return Wait.Frame;
        Log.Breadcrumb($"{saved.levelIndex} {Times}");
        TakeSaved(saved);
        QuestionMarkTiles.CheckIfCurrentLevelIsQuestionMark();
        yield return Wait.For(C_JoinTournament());

        var board = Board.Resume(saved);
        MakeArtCommon(board);
        yield return Wait.For(C_PlaceTiles(board));
        foreach (var tile in AllTiles)
            tile.Initialize(p_inQueue: !Board.Pile.Has(tile.Number));
        yield return Wait.For(C_ResizeCameraAndBackground());
        SymbolsToBeUsed = [.. AllTiles.Select(tile => new TripleSetupConfiguration(tile.Type, tile.SequenceIndex)).Distinct()];
        ContentPacksManager.Instance.TileTypesInstead = new LevelIcons(matchableControl.GetAllBoardTilesTypes()).NewOriginalTilePairs;
        yield return Wait.Frame;

        yield return Wait.For(C_Show(afterInitialization));
        foreach (var tile in InSavedOrder(saved.queueTilesOrder))
            MorvaneBoardManager.Instance!.PutBackIntoQueue(tile);
        // Not before: a level without its queue could never be won.
        changesWereMade = true;
        FinishInitialization();
        // Art that has become common may have met its new kind there.
        if (Gameplay.QueueOnScreen().CountBy(tile => tile.Type).Any(static kind => kind.Value >= 3))
            MorvaneBoardManager.Instance!.RegroupQueue();
    }

    /// <summary>The picture of the art tile exists only in the first tileset, and must have come: without it these tiles become common ones.</summary>
    private static void MakeArtCommon(Board board)
    {
        if (Settings.selectedTileset == E_TilesetName.original && AIArtTiles.GetAIArtSprite() is not null)
            return;
        for (var tile = 0; tile < board.Count; tile++)
            if (board[tile].type == E_TileType.ai_art)
                board[tile].type = MorvaneTile.InsteadOfArt;
    }

    private static void TakeSaved(LevelStructure saved)
    {
        (Gameplay.currentLevelIndex, Gameplay.currentLevel) = (saved.levelIndex, saved);
        (Gameplay.GoldenTilesCounter, Gameplay.MatchesCounter) = (saved.goldenTileCounter, 0);
        Gameplay.shouldTriggerOutOfThunderPopUp = saved.outOfThunderOnThislevel;
        Gameplay.levelIsAlreadyParticipatingForTournament = saved.levelAlreadyParticipatingForTournament;
        (Gameplay.reviveUsed, Gameplay.coolWordShown) = (saved.reviveUsed, saved.coolWordShown);
        if (saved.remainingSeconds > 0 && !IsDaily)
            Progress.ResumeTimerChallenge();
        Gameplay.tilesCachedQueue.Clear();
        Gameplay.ClearClearAnimationHelpers();
    }

    /// <summary>The tournament began after the level.</summary>
    private static IEnumerator<Wait> C_JoinTournament()
    {
        if (!Tournaments.IsTournamentActiveAndCurrentLevelParticipates || Gameplay.levelIsAlreadyParticipatingForTournament)
            yield break;
        var answered = false;
        APIManager.InternetChecker(_ => answered = true, () => answered = true, showNoInternetPopup: false,
            disableCanvasInteraction: false, waitingTime: 0.25f);
        var end = MorvaneGame.App.Clock.Seconds + 1;
        yield return Wait.Until(() => answered || MorvaneGame.App.Clock.Seconds > end);
        Gameplay.levelIsAlreadyParticipatingForTournament = true;
    }

    /// <summary>What the file names twice, or what is not there, is passed over.</summary>
    private IEnumerable<MorvaneTile> InSavedOrder(List<Vector3> order) => order
        .Select(entry => AllTiles.Find(tile => tile.InQueue && tile.SortingLayer == (int)entry.Z
            && Vector2.DistanceSquared(tile.originalPosition, new Vector2(entry.X, entry.Y)) < 1e-10f))
        .OfType<MorvaneTile>().Distinct();
}
