namespace Morvane.Rules;

/// <summary>How the three tiles of a triple are spread over the depth of a board.</summary>
/// <param name="TriplesSplitted">The share of triples of which a part is dealt later, and so deeper.</param>
/// <param name="ProbabilityToPlace2Tiles">How often the first part of a split triple is two tiles, not one.</param>
/// <param name="UpperLimitToChoose3Tiles">How often a whole triple lies open at the same time.</param>
/// <param name="UpperLimitToChose2Tiles">Up to here one tile lies under the first two, above it two lie under the first.</param>
/// <param name="ChancesToPopTilesFromQueueBetweenIterations">Above this a split triple is finished before the next one.</param>
public sealed record DifficultySetting(
    float TriplesSplitted,
    float ProbabilityToPlace2Tiles,
    float UpperLimitToChoose3Tiles,
    float UpperLimitToChose2Tiles,
    float ChancesToPopTilesFromQueueBetweenIterations)
{
    public static readonly DifficultySetting VeryEasy = new(0, 1, 1, 1, 0.5f);
    public static readonly DifficultySetting Easy = new(0.5f, 0.5f, 0.75f, 0.85f, 0.5f);
    public static readonly DifficultySetting Medium = new(0.65f, 0.6f, 0.85f, 0.92f, 0.45f);
    public static readonly DifficultySetting Hard = new(0.8f, 0.7f, 0.95f, 1, 0.4f);
    public static readonly DifficultySetting VeryHard = new(0.975f, 0.3f, 0.7f, 1, 0.4f);

    /// <summary>Whatever is no difficulty counts as Medium.</summary>
    public static DifficultySetting Of(E_GameDifficulty difficulty) => difficulty switch
    {
        E_GameDifficulty.VeryEasy => VeryEasy,
        E_GameDifficulty.Easy => Easy,
        E_GameDifficulty.Hard => Hard,
        E_GameDifficulty.VeryHard => VeryHard,
        _ => Medium,
    };

    /// <summary>The first ten levels teach the game and have their own rhythm; all later ones are Easy.</summary>
    public static E_GameDifficulty OfLevel(int level) => level switch
    {
        1 or 7 or 10 => E_GameDifficulty.VeryEasy,
        4 or 6 or 8 => E_GameDifficulty.Medium,
        _ => E_GameDifficulty.Easy,
    };
}
