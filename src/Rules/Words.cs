namespace Morvane.Rules;

// These names are written to files, sent to the server and used to find texts and pictures: they never change.

public enum E_BoosterName { undo, magic_wand, shuffle, thunder, skip }

/// <summary>How a used booster is paid.</summary>
public enum E_BoosterOrigin { inventory, ad, coins }

/// <summary>The phase of the level being played, as crash reports tell it.</summary>
public enum E_GameplayStatus { initialization, intro_animation, thunders_sequence, gameplay, game_over_win, game_over_lose, none }

public enum E_RewardType { none, coin, thunder, undo, magic_wand, shuffle, golden_tile, flower, zen_silver }

public enum E_TilesetName { original = 1, mahjong, country, animals, candy, sealife }

public enum E_LevelType { Regular, DailyChallenge }

/// <summary>How kindly the icons of a level are dealt.</summary>
public enum E_GameDifficulty { VeryEasy, Easy, Medium, Hard, VeryHard }
