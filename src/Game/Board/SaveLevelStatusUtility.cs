using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Captures the state of a level in progress, so that it can be saved and resumed.</summary>
public static class SaveLevelStatusUtility
{
    /// <summary>Returns the current state of the level, but doesn't save it.</summary>
    public static LevelStructure CaptureState(GameplaySO gameplay, Board board)
    {
        var level = gameplay.currentLevel;
        var queue = gameplay.GetQueuedTiles();
        return new LevelStructure
        {
            levelIndex = gameplay.currentLevelIndex,
            tilesAmount = board.RemainingTiles.Count,
            layers = board.ToSavedLayers([.. queue.Select(tile => tile.IndexOnBoard)]),
            elapsedTime = gameplay.ElapsedTime,
            currentScore = gameplay.CurrentScore,
            progressStarted = level.progressStarted,
            barProgress = level.barProgress,
            goldenTileCounter = gameplay.GoldenTilesCounter,
            timeLimitFor3Stars = level.timeLimitFor3Stars,
            currentStarsWon = level.currentStarsWon,
            currentLevelTotalTiles = level.currentLevelTotalTiles,
            outOfThunderOnThislevel = gameplay.shouldTriggerOutOfThunderPopUp,
            levelAlreadyParticipatingForTournament = gameplay.levelIsAlreadyParticipatingForTournament,
            reviveUsed = gameplay.reviveUsed,
            boardSizeMulti = gameplay.boardSizeMultiplier,
            boardPosition = gameplay.boardPosition,
            queueTilesOrder = [.. queue.Select(tile => new Vector3(tile.originalPosition, tile.SortingLayer))],
            queueTilesOriginPositions = [.. queue.Select(tile => new Vector3(tile.animableTile.startingPos, 0))],
            totalSeconds = level.totalSeconds,
            remainingSeconds = level.remainingSeconds,
            coolWordShown = gameplay.coolWordShown,
        };
    }
}
