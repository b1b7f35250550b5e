using System.Numerics;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>On some levels a few tiles hide what they are until they are taken. This draws them, and remembers them until the level is won.</summary>
public sealed class QuestionMarkTilesSO
{
    public const string QUESTION_MARK_TILES_LEVELS_REGISTRY_FILE_NAME = "question_mark_tiles_levels_registry.qdrk";
    public const int MAX_QUESTION_MARK_TILES_PER_LEVEL = 5;

    private const float Chance = 0.1f;

    private readonly StoredRecord<QuestionMarkTilesLevelsRegistry> _file = new(QUESTION_MARK_TILES_LEVELS_REGISTRY_FILE_NAME);

    /// <summary>Of the level that is played; none if all of it is open.</summary>
    private QuestionMarkTilesLevelRegistry? _cachedLevelQMRegistry;

    private static int Level => Progress.CurrentlyPlayingLevel;
    private static bool IsActive => ABTests.ShouldUseQuestionMarkTiles && Gameplay.selectedLevelType == E_LevelType.Regular;

    private QuestionMarkTilesLevelsRegistry LevelsRegistry => _file.Record;

    private void SaveQuestionMarkTilesLevels() => _file.Save();

    /// <summary>A level begins: it has the marks that it had, or draws whether it gets some.</summary>
    public void RaffleCurrentlyPlayingLevel(LevelStructure level)
    {
        CheckIfCurrentLevelIsQuestionMark();
        var random = MorvaneGame.App.Random;
        var developers = ABTests.developersPanelSO;
        var forced = GameManager.Instance.InDevelopment && developers.ForceQuestionMarkTilesChances;
        if (!IsActive || _cachedLevelQMRegistry is not null || random.Value < 1 - Chance && !forced || !LevelsRegistry.IsSelectable(Level, forced))
            return;
        var most = GameManager.Instance.InDevelopment && developers.Force20QMTiles ? 4 * MAX_QUESTION_MARK_TILES_PER_LEVEL : MAX_QUESTION_MARK_TILES_PER_LEVEL;
        _cachedLevelQMRegistry = LevelsRegistry.Mark(Level, level, most, random);
        SaveQuestionMarkTilesLevels();
    }

    /// <summary>A level goes on.</summary>
    public void CheckIfCurrentLevelIsQuestionMark() => _cachedLevelQMRegistry = IsActive ? LevelsRegistry.Find(Level) : null;

    /// <param name="layer">Of the tile.</param>
    /// <param name="position">Its place as the level file gives it.</param>
    public bool IsThisStoneQuestionMark(int layer, Vector2 position) => _cachedLevelQMRegistry?.Has(layer, position) == true;

    /// <summary>The player has seen what it is.</summary>
    public void RemoveTileFromCache(int layer, Vector2 position)
    {
        if (_cachedLevelQMRegistry?.Remove(layer, position) == true)
            SaveQuestionMarkTilesLevels();
    }

    /// <summary>A shuffle hides others instead: ask again which.</summary>
    /// <returns>Whether this level has any.</returns>
    public bool NewRaffleOnShuffle(IEnumerable<QuestionMarkTile> tilesOnBoard)
    {
        if (_cachedLevelQMRegistry is not { } marks)
            return false;
        marks.NewRaffleOnShuffle([.. tilesOnBoard], MorvaneGame.App.Random);
        SaveQuestionMarkTilesLevels();
        return true;
    }

    /// <summary>The level is won.</summary>
    public void RemoveFinishedLevelFromRegistry()
    {
        if (_cachedLevelQMRegistry is { } marks && LevelsRegistry.questionMarkTilesLevelRegistry.Remove(marks))
            SaveQuestionMarkTilesLevels();
        CleanCachedLevelRegistry();
    }

    public void CleanCachedLevelRegistry() => _cachedLevelQMRegistry = null;
}
