using System.Numerics;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>
/// Selects the question mark tiles, which hide their icon until the player picks them. Only some levels have them. The selection is saved until
/// the level is won.
/// </summary>
public sealed class QuestionMarkTilesSO
{
    public const string QUESTION_MARK_TILES_LEVELS_REGISTRY_FILE_NAME = "question_mark_tiles_levels_registry.qdrk";
    public const int MAX_QUESTION_MARK_TILES_PER_LEVEL = 5;

    private const float QuestionMarkLevelProbability = 0.1f;

    private readonly StoredRecord<QuestionMarkTilesLevelsRegistry> _storedLevels = new(QUESTION_MARK_TILES_LEVELS_REGISTRY_FILE_NAME);

    /// <summary>Question mark tiles of the current level; null if it has none.</summary>
    private QuestionMarkTilesLevelRegistry? _cachedLevelQMRegistry;

    private static int CurrentLevel => Progress.CurrentlyPlayingLevel;
    private static bool IsActive => ABTests.ShouldUseQuestionMarkTiles && Gameplay.selectedLevelType == E_LevelType.Regular;

    private QuestionMarkTilesLevelsRegistry LevelsRegistry => _storedLevels.Record;

    /// <summary>Called when a level begins. Restores its question mark tiles, or decides at random whether it gets some.</summary>
    public void RaffleCurrentlyPlayingLevel(LevelStructure level)
    {
        CheckIfCurrentLevelIsQuestionMark();
        if (!IsActive || _cachedLevelQMRegistry is not null)
            return;

        var random = MorvaneGame.App.Random;
        var isInDevelopment = GameManager.Instance.InDevelopment;
        var isForced = isInDevelopment && ABTests.developersPanelSO.ForceQuestionMarkTilesChances;
        var isChosen = random.Fraction >= 1 - QuestionMarkLevelProbability || isForced;
        if (!isChosen || !LevelsRegistry.CanHaveQuestionMarks(CurrentLevel, ignoreLevelSpacing: isForced))
            return;

        var maxTileCount = MAX_QUESTION_MARK_TILES_PER_LEVEL;
        if (isInDevelopment && ABTests.developersPanelSO.Force20QMTiles)
            maxTileCount = 20;
        _cachedLevelQMRegistry = LevelsRegistry.AddQuestionMarks(CurrentLevel, level, maxTileCount, random);
        SaveQuestionMarkTilesLevels();
    }

    /// <summary>Loads the saved question mark tiles of the current level, if it has any.</summary>
    public void CheckIfCurrentLevelIsQuestionMark() => _cachedLevelQMRegistry = IsActive ? LevelsRegistry.Find(CurrentLevel) : null;

    /// <param name="position">Position of the tile in the level file.</param>
    public bool IsThisStoneQuestionMark(int layer, Vector2 position) => _cachedLevelQMRegistry?.Contains(layer, position) == true;

    /// <summary>Saves that a question mark tile is revealed. Called when the player picks the tile.</summary>
    public void RemoveTileFromCache(int layer, Vector2 position)
    {
        if (_cachedLevelQMRegistry?.Remove(layer, position) == true)
            SaveQuestionMarkTilesLevels();
    }

    /// <summary>Selects new question mark tiles after a shuffle. The caller has to update the tiles on the board.</summary>
    /// <returns>Whether the level has question mark tiles.</returns>
    public bool NewRaffleOnShuffle(IEnumerable<QuestionMarkTile> tilesOnBoard)
    {
        if (_cachedLevelQMRegistry is not { } marks)
            return false;
        marks.NewRaffleOnShuffle([.. tilesOnBoard], MorvaneGame.App.Random);
        SaveQuestionMarkTilesLevels();
        return true;
    }

    /// <summary>Deletes the saved question mark tiles of the level that was just won.</summary>
    public void RemoveFinishedLevelFromRegistry()
    {
        if (_cachedLevelQMRegistry is { } marks && LevelsRegistry.questionMarkTilesLevelRegistry.Remove(marks))
            SaveQuestionMarkTilesLevels();
        CleanCachedLevelRegistry();
    }

    public void CleanCachedLevelRegistry() => _cachedLevelQMRegistry = null;

    private void SaveQuestionMarkTilesLevels() => _storedLevels.Save();
}
