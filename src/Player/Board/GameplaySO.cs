using System.Numerics;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>State of the level that is being played or about to start.</summary>
public sealed class GameplaySO
{
    public E_LevelType selectedLevelType;
    public int currentLevelIndex;

    /// <summary>Layout of the level, and the player's progress in it.</summary>
    public LevelStructure currentLevel = new();

    /// <summary>Phase of the level. Only changed by <c>MorvaneBoardManager.SetStatus</c>.</summary>
    public E_GameplayStatus Status { get; internal set; } = E_GameplayStatus.none;

    public bool IsDailyChallenge => selectedLevelType == E_LevelType.DailyChallenge;
    public bool LevelLoaded => Status is not (E_GameplayStatus.none or E_GameplayStatus.initialization);

    /// <summary>True from the end of the level's intro until its results appear or the player leaves.</summary>
    public bool playerIsInGameplay => Status is E_GameplayStatus.gameplay or E_GameplayStatus.game_over_win or E_GameplayStatus.game_over_lose;
    public bool triggeringThundersAnimation => Status == E_GameplayStatus.thunders_sequence;
    public bool gameFailedQueueIsFull => Status == E_GameplayStatus.game_over_lose;
    public bool BoardFinished => Status == E_GameplayStatus.finished;

    /// <summary>True while the board is covered by the shop, the settings or a dialog.</summary>
    public bool Paused;

    /// <summary>
    /// True during a shuffle, and while the game prepares the bonus for a triple of art tiles, which is another triple. The player can't pick tiles then.
    /// </summary>
    public bool boosterSequenceActive;

    /// <summary>Whether the player has used the revive in this level. There is only one per level.</summary>
    public bool reviveUsed;

    /// <summary>Whether the praise for two quick triples has been shown. It appears at most once per level.</summary>
    public bool coolWordShown;

    public bool levelIsAlreadyParticipatingForTournament;

    /// <summary>Index of the praise shown after the last win. The next win shows a different one.</summary>
    public int LastPraiseIndex = -1;

    /// <summary>Scale that fits the board into the available space. Saved with the level.</summary>
    public float boardSizeMultiplier = 1;

    /// <summary>Position of the board that centres its tiles in the available space. Saved with the level.</summary>
    public Vector3 boardPosition;

    /// <summary>Scale of the board. Particle effects on the board are scaled by the same factor.</summary>
    public float currentBoardTotalScale = 1;

    /// <summary>True if the player has used their last thunder booster in this level. After the level, the game offers to sell them more.</summary>
    public bool shouldTriggerOutOfThunderPopUp;

    /// <summary>
    /// Tiles that the player has picked, without those of completed triples. A completed triple is removed immediately, although the queue bar still
    /// shows it for a moment.
    /// </summary>
    public List<ITile> tilesCachedQueue { get; } = [];

    /// <summary>Highest number of different tile types that were in the queue at once since a triple last emptied it.</summary>
    public int MaxAmountOfTypesOnQueue;

    /// <summary>
    /// Type of the triple after which to praise the player for emptying the queue. Only set if the queue had held at least three types of tiles at
    /// once, otherwise <see cref="E_TileType.empty_stone"/>.
    /// </summary>
    public E_TileType ShouldShowClearAnimationAfterThisMatch;

    public Signal MatchesCounterUpdated { get; } = new();

    /// <summary>Number of triples that have disappeared from the queue bar, since the level was started or resumed.</summary>
    public int MatchesCounter
    {
        get;
        set
        {
            field = value;
            MatchesCounterUpdated.Raise();
        }
    }

    public int CurrentScore
    {
        get => currentLevel.currentScore;
        set => currentLevel.currentScore = value;
    }

    /// <summary>Seconds played in this level since the first triple, excluding pauses.</summary>
    public int ElapsedTime
    {
        get => currentLevel.elapsedTime;
        set => currentLevel.elapsedTime = value;
    }

    /// <summary>The booster whose use the player is asked to confirm.</summary>
    public E_BoosterName SelectedBoosterToBeConfirmed { get; set; }

    /// <summary>Number of golden tiles collected in this level that count for the tournaments.</summary>
    public int GoldenTilesCounter { get; set; }

    public DifficultySetting Difficulty => DifficultySetting.Get(Settings.gameDifficulty);

    /// <returns>Number of tiles of this type in the queue. The caller removes them when there are three.</returns>
    public int EnqueueTile(ITile p_tileToEnqueue)
    {
        var countOfSameType = TileQueue.Enqueue(tilesCachedQueue, p_tileToEnqueue);
        var typeCount = tilesCachedQueue.Select(tile => tile.Type).Distinct().Count();
        MaxAmountOfTypesOnQueue = Math.Max(MaxAmountOfTypesOnQueue, typeCount);
        return countOfSameType;
    }

    /// <summary>
    /// Called when a triple has emptied the queue. The player is praised when this triple has vanished, but only if the queue had held at least three types
    /// of tiles at once.
    /// </summary>
    public void PreparePraiseForEmptyingQueue(E_TileType lastTripleType)
    {
        if (MaxAmountOfTypesOnQueue >= 3)
            ShouldShowClearAnimationAfterThisMatch = lastTripleType;
        ClearClearAnimationHelpers();
    }

    public void ClearClearAnimationHelpers() => MaxAmountOfTypesOnQueue = 0;

    /// <summary>
    /// Values for the subchapter's progress bar: won levels before and after the last win, and the total number of levels. The bar is full once the
    /// last level of the game is won.
    /// </summary>
    public (int PreviousWinCount, int WinCount, int LevelCount) GetLevelProgress()
    {
        var isLastLevelWon = Progress.CurrentlyPlayingLevel == Progress.MaxAvailableLevel && Progress.CheckIfLastLevelAvailablePlayed();
        return isLastLevelWon ? (15, 16, 16) : LevelNumbering.GetLevelProgress(Progress.CurrentlyPlayingLevel - 1);
    }
}
