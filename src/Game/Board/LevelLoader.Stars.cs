namespace Morvane.Game;

// Decides which levels award stars, and how much time the player has to win all three.
public sealed partial class LevelLoader
{
    /// <summary>First level that awards stars. Earlier levels are too easy.</summary>
    private const int FirstLevelWithStars = 4;

    public static bool AwardsStars(int level) => Settings.scoreSystem == E_ScoreSystem.StarsAndTime && level >= FirstLevelWithStars;

    /// <summary>Returns the time limit for winning three stars, in seconds. Experienced players get less time per tile.</summary>
    public static int Calculate3StarsTimeLimit(int p_totalTiles) =>
        (int)MathF.Round(GetTileTimeMultiplier(Progress.LastAvailableLevel) * p_totalTiles);

    /// <summary>Returns the time limit for winning three stars, in seconds per tile. 0 means that there is no limit.</summary>
    /// <param name="level">The player's highest available level, not the one that is played.</param>
    public static float GetTileTimeMultiplier(int level) => level switch
    {
        < FirstLevelWithStars => 0,
        <= 6 => 3,
        <= 12 => 2,
        <= 32 => 1.5f,
        <= 80 => 1.25f,
        < 320 => 1,
        <= 960 => 0.9f,
        <= 2000 => 0.85f,
        _ => 0.8f,
    };
}
