namespace Morvane.Game;

// Which levels count stars, and how fast one earns all three.
public sealed partial class LevelLoader
{
    /// <summary>The levels before are too easy.</summary>
    private const int FirstLevelWithStars = 4;

    public static bool CountsStars(int level) => Settings.scoreSystem == E_ScoreSystem.StarsAndTime && level >= FirstLevelWithStars;

    /// <summary>Seconds in which a level of so many tiles earns three stars. Practised players get less.</summary>
    public static int Calculate3StarsTimeLimit(int p_totalTiles) =>
        (int)MathF.Round(GetTileTimeMultiplier(Progress.LastAvailableLevel) * p_totalTiles);

    /// <summary>Seconds for each tile.</summary>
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
