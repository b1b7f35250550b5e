using System.Numerics;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>State of the level that is being played or about to start. <see cref="StartLevel"/> resets it for each level.</summary>
public sealed class GameplaySO
{
    public E_LevelType selectedLevelType;

    /// <summary>Number of the regular level or, in a daily challenge, of the daily level.</summary>
    public int currentLevelIndex { get; private set; }

    /// <summary>Layout of the level, and the player's progress in it.</summary>
    public LevelStructure currentLevel { get; private set; } = new();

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
    public bool Paused { get; internal set; }

    /// <summary>
    /// True during a shuffle, and while the game prepares to clear another triple as a bonus for a triple of art tiles. Meanwhile, the player can't pick
    /// tiles.
    /// </summary>
    public bool boosterSequenceActive { get; internal set; }

    /// <summary>Whether the player has used the revive in this level. There is only one per level.</summary>
    public bool reviveUsed;

    /// <summary>Whether the praise for two quick triples has been shown. It appears at most once per level.</summary>
    public bool coolWordShown;

    /// <summary>Whether the level was part of a tournament when it was started or last resumed.</summary>
    public bool levelIsAlreadyParticipatingForTournament;

    /// <summary>Index of the praise shown after the last win. The next win shows a different one.</summary>
    public int LastPraiseIndex = -1;

    /// <summary>Scale that fits the board into the available space. Saved with the level.</summary>
    public float boardSizeMultiplier = 1;

    /// <summary>Position of the board that centres its tiles in the available space. Saved with the level.</summary>
    public Vector3 boardPosition;

    /// <summary>Scale of particle effects on the board. They are scaled like the board itself.</summary>
    public float currentBoardTotalScale => boardSizeMultiplier;

    /// <summary>True if the player has used their last thunder booster in this level. After the level, the game offers to sell them more.</summary>
    public bool shouldTriggerOutOfThunderPopUp;

    /// <summary>
    /// Tiles that the player has picked, without those of completed triples. A completed triple is removed immediately, although the queue bar still
    /// shows it for a moment.
    /// </summary>
    public List<ITile> tilesCachedQueue { get; } = [];

    /// <summary>
    /// Highest number of different tile types that were in the queue at the same time. Reset when a triple empties the queue, and when a level starts.
    /// </summary>
    public int MaxAmountOfTypesOnQueue { get; private set; }

    /// <summary>
    /// Type of the triple after which to praise the player for emptying the queue. Only set if the queue had held at least three types of tiles at
    /// once, otherwise <see cref="E_TileType.empty_stone"/>.
    /// </summary>
    public E_TileType ShouldShowClearAnimationAfterThisMatch { get; private set; }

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

    /// <summary>Begins a new level, or resumes a saved one.</summary>
    /// <param name="levelIndex">See <see cref="currentLevelIndex"/>.</param>
    /// <param name="level">Layout of the level. If the level is resumed, also the player's progress in it.</param>
    public void StartLevel(int levelIndex, LevelStructure level)
    {
        currentLevelIndex = levelIndex;
        currentLevel = level;
        GoldenTilesCounter = level.goldenTileCounter;
        MatchesCounter = 0;
        shouldTriggerOutOfThunderPopUp = level.outOfThunderOnThislevel;
        levelIsAlreadyParticipatingForTournament = level.levelAlreadyParticipatingForTournament;
        reviveUsed = level.reviveUsed;
        coolWordShown = level.coolWordShown;
        tilesCachedQueue.Clear();
        ClearClearAnimationHelpers();
        // The last triple of the previous level may have emptied the queue without being praised for it.
        ShouldShowClearAnimationAfterThisMatch = E_TileType.empty_stone;
    }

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

    private void ClearClearAnimationHelpers() => MaxAmountOfTypesOnQueue = 0;

    /// <summary>Called when a triple has vanished. Returns whether to praise the player now for emptying the queue with it.</summary>
    public bool TryClaimPraiseForEmptyingQueue(E_TileType vanishedTripleType)
    {
        if (vanishedTripleType != ShouldShowClearAnimationAfterThisMatch)
            return false;
        ShouldShowClearAnimationAfterThisMatch = E_TileType.empty_stone;
        return true;
    }

    /// <summary>
    /// Values for the subchapter's progress bar: won levels before and after the last win, and the total number of levels. The bar is full once the
    /// last level of the game is won.
    /// </summary>
    public (int PreviousWinCount, int WinCount, int LevelCount) GetLevelProgress()
    {
        // After a win, CurrentlyPlayingLevel is already the next level. After the last level of the game, there is no next one.
        var isLastLevelWon = Progress.CurrentlyPlayingLevel == Progress.MaxAvailableLevel && Progress.CheckIfLastLevelAvailablePlayed();
        var lastWonLevel = isLastLevelWon ? Progress.MaxAvailableLevel : Progress.CurrentlyPlayingLevel - 1;
        return LevelNumbering.GetLevelProgress(lastWonLevel);
    }
}
