namespace Morvane.Rules;

// These names are written to files, sent to the server and used to find texts and pictures: they never change.

public enum E_BoosterName { undo, magic_wand, shuffle, thunder, skip }

/// <summary>How a used booster is paid.</summary>
public enum E_BoosterOrigin { inventory, ad, coins }

/// <summary>The phase of a level, also for crash reports. Up to gameplay it is undecided.</summary>
public enum E_GameplayStatus
{
    /// <summary>It is read, dealt and laid.</summary>
    initialization,

    /// <summary>Its tiles arrive. Those that lie there can be taken.</summary>
    intro_animation,

    /// <summary>Lightning turns some of them to gold.</summary>
    thunders_sequence,
    gameplay,

    /// <summary>It is booked, and its last tiles still fly.</summary>
    game_over_win,

    /// <summary>The queue is full, until the player revives, plays again or leaves.</summary>
    game_over_lose,

    /// <summary>There is none, or it was left.</summary>
    none,

    /// <summary>The results of a won or skipped one come.</summary>
    finished,
}

public enum E_RewardType { none, coin, thunder, undo, magic_wand, shuffle, golden_tile, flower, zen_silver }

public enum E_TilesetName { original = 1, mahjong, country, animals, candy, sealife }

public enum E_LevelType { Regular, DailyChallenge }

/// <summary>How kindly the icons of a level are dealt.</summary>
public enum E_GameDifficulty { VeryEasy, Easy, Medium, Hard, VeryHard }
