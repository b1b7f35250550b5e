using Morvane.Engine;
using System.Numerics;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The level that is being played, or about to be.</summary>
public sealed class GameplaySO
{
    public E_LevelType selectedLevelType;
    public int currentLevelIndex;

    /// <summary>Its places, and what the player has achieved on them.</summary>
    public LevelStructure currentLevel = new();

    /// <summary>How far it is. Only <c>MorvaneBoardManager.Enter</c> changes it.</summary>
    public E_GameplayStatus Status { get; internal set; } = E_GameplayStatus.none;

    /// <summary>The board lies there.</summary>
    public bool LevelLoaded => Status is not (E_GameplayStatus.none or E_GameplayStatus.initialization);

    /// <summary>Until the results come, or the player leaves.</summary>
    public bool playerIsInGameplay => Status is E_GameplayStatus.gameplay or E_GameplayStatus.game_over_win or E_GameplayStatus.game_over_lose;
    public bool triggeringThundersAnimation => Status == E_GameplayStatus.thunders_sequence;
    public bool gameFailedQueueIsFull => Status == E_GameplayStatus.game_over_lose;
    public bool BoardFinished => Status == E_GameplayStatus.finished;

    /// <summary>The shop, the settings or a question lie over the board.</summary>
    public bool Paused;

    /// <summary>A booster moves tiles by itself.</summary>
    public bool boosterSequenceActive;

    /// <summary>There is one revive in a level.</summary>
    public bool reviveUsed;

    /// <summary>The word of praise for a quick second match comes once in a level.</summary>
    public bool coolWordShown;

    public bool levelIsAlreadyParticipatingForTournament;

    /// <summary>The word for the last won level: the next one gets another.</summary>
    public int LastPraise = -1;

    // How the board was fitted into its room.
    public float boardSizeMultiplier = 1;
    public Vector3 boardPosition;

    /// <summary>How large the board is drawn; effects on it follow.</summary>
    public float currentBoardTotalScale = 1;

    /// <summary>The player had no thunder when the level called for some: an offer is due after it.</summary>
    public bool shouldTriggerOutOfThunderPopUp;

    /// <summary>What the player has taken and not yet matched, as the rules see it. The bar shows a triple a little longer.</summary>
    public List<ITile> tilesCachedQueue { get; } = [];

    /// <summary>How many kinds of tiles the queue held at most since it was last empty.</summary>
    public int MaxAmountOfTypesOnQueue;

    /// <summary>The triple of this kind clears a queue that was well filled: worth a word. None is the blank stone.</summary>
    public E_TileType ShouldShowClearAnimationAfterThisMatch;

    public Signal MatchesCounterUpdated { get; } = new();

    /// <summary>Triples that have vanished from the queue bar.</summary>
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

    /// <summary>Seconds of play.</summary>
    public int ElapsedTime
    {
        get => currentLevel.elapsedTime;
        set => currentLevel.elapsedTime = value;
    }

    /// <summary>The player is asked whether to use it.</summary>
    public E_BoosterName SelectedBoosterToBeConfirmed { get; set; }

    /// <summary>Won in this level for the golden-tile tournament.</summary>
    public int GoldenTilesCounter { get; set; }

    public DifficultySetting Difficulty => DifficultySetting.Of(Settings.gameDifficulty);

    /// <returns>How many of its kind are in the queue now. Whoever calls clears a triple.</returns>
    public int EnqueueTile(ITile p_tileToEnqueue)
    {
        var count = TileQueue.Enqueue(tilesCachedQueue, p_tileToEnqueue);
        MaxAmountOfTypesOnQueue = Math.Max(MaxAmountOfTypesOnQueue, tilesCachedQueue.Select(tile => tile.Type).Distinct().Count());
        return count;
    }

    public void ClearClearAnimationHelpers() => MaxAmountOfTypesOnQueue = 0;

    /// <summary>How the level just won moved the player on in its subchapter; a full bar when there is nothing left to win.</summary>
    public (int From, int To, int Of) GetLevelProgress()
    {
        return Progress.CurrentlyPlayingLevel == Progress.MaxAvailableLevel && Progress.CheckIfLastLevelAvailablePlayed()
            ? (15, 16, 16)
            : LevelNumbering.GetLevelProgress(Progress.CurrentlyPlayingLevel - 1);
    }
}
