namespace Morvane.Rules;

/// <summary>Difficulty of a level: determines how deep the tiles of a triple lie below each other.</summary>
/// <param name="TriplesSplitted">
/// Share of triples that are split: one or two of their tiles are dealt later than the others, and so lie deeper. All other triples are dealt whole.
/// </param>
/// <param name="ProbabilityToPlace2Tiles">Probability that the first part of a split triple has two tiles instead of one.</param>
/// <param name="UpperLimitToChoose3Tiles">Probability that none of the three tiles of a whole triple lies under another one.</param>
/// <param name="UpperLimitToChose2Tiles">
/// Probability that none or one of the three tiles of a whole triple lies under the others. In all other cases, two tiles lie under the first one.
/// </param>
/// <param name="ChancesToPopTilesFromQueueBetweenIterations">Probability that the next whole triple is dealt before the rest of a split one.</param>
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

    /// <summary>Returns Medium for undefined values.</summary>
    public static DifficultySetting Get(E_GameDifficulty difficulty) => difficulty switch
    {
        E_GameDifficulty.VeryEasy => VeryEasy,
        E_GameDifficulty.Easy => Easy,
        E_GameDifficulty.Hard => Hard,
        E_GameDifficulty.VeryHard => VeryHard,
        _ => Medium,
    };

    /// <summary>
    /// Returns the difficulty of a level. The first ten levels introduce the game, and have individual difficulties. All later levels are Easy.
    /// </summary>
    public static E_GameDifficulty GetLevelDifficulty(int level) => level switch
    {
        1 or 7 or 10 => E_GameDifficulty.VeryEasy,
        4 or 6 or 8 => E_GameDifficulty.Medium,
        _ => E_GameDifficulty.Easy,
    };
}
