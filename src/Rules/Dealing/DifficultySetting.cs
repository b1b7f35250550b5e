namespace Morvane.Rules;

/// <summary>
/// Determines how the icons of a level are dealt. The deeper the tiles of a triple lie below each other, the more difficult the level is.
/// </summary>
/// <param name="TriplesSplitted">
/// Share of triples that are split: one or two of their icons are dealt later than the others, and so usually lie deeper. All other triples are dealt
/// whole.
/// </param>
/// <param name="ProbabilityToPlace2Tiles">Probability that the first part of a split triple has two icons instead of one.</param>
/// <param name="UpperLimitToChoose3Tiles">
/// A random number from 0 to 1 decides how deep the tiles of a whole triple lie. Up to this limit, no tile of the triple lies under another.
/// </param>
/// <param name="UpperLimitToChose2Tiles">
/// If the random number for a triple is between <paramref name="UpperLimitToChoose3Tiles"/> and this limit, one of its tiles lies under another. Above
/// this limit, two tiles lie under the first. If the board has no suitable tiles, fewer tiles lie under others.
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
