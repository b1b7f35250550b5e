namespace Morvane.Rules;

// Never change the names or numeric values of these enums. Most of them are saved in files, sent to the server, or used to look up texts and pictures.

public enum E_BoosterName { undo, magic_wand, shuffle, thunder, skip }

/// <summary>How the player paid for a booster.</summary>
public enum E_BoosterOrigin { inventory, ad, coins }

/// <summary>
/// Phase of a level. Up to <see cref="gameplay"/>, the level is neither won nor lost. The names of the phases appear in crash reports.
/// </summary>
public enum E_GameplayStatus
{
    /// <summary>The level is being loaded, and its icons are being dealt.</summary>
    initialization,

    /// <summary>
    /// The tiles appear on the board. In a new level, the player can already pick tiles that have reached their place. In a resumed level, the
    /// player must wait.
    /// </summary>
    intro_animation,

    /// <summary>Lightning strikes some tiles, and turns them golden.</summary>
    thunders_sequence,
    gameplay,

    /// <summary>The win has been saved, and the last tiles are still moving.</summary>
    game_over_win,

    /// <summary>The queue bar is full. This phase ends when the player uses a second chance, restarts the level or leaves it.</summary>
    game_over_lose,

    /// <summary>No level is open.</summary>
    none,

    /// <summary>The level was won or skipped, and its results are about to be shown.</summary>
    finished,
}

public enum E_RewardType { none, coin, thunder, undo, magic_wand, shuffle, golden_tile, flower, zen_silver }

public enum E_TilesetName { original = 1, mahjong, country, animals, candy, sealife }

public enum E_LevelType { Regular, DailyChallenge }

/// <summary>Determines how the icons of a level are distributed among its tiles. See <see cref="DifficultySetting"/>.</summary>
public enum E_GameDifficulty { VeryEasy, Easy, Medium, Hard, VeryHard }
