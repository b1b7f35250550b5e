namespace Morvane.Rules;

/// <summary>
/// Types of objectives. Each type counts an action of the player. Texts and pictures are looked up by these names, and most of the names are also
/// used in messages to the server. Saved files contain the numeric values, so never change them.
/// </summary>
public enum E_ObjectiveType
{
    None,
    complete_levels,
    match_tiles,
    use_boosters,
    get_zen,
    /// <summary>Unused. Removing it would change the numeric values of the types below.</summary>
    complete_zen_event,
    discarded_dontuse_this_objetive,
    help_club_members,
    request_help,
    complete_daily_challenges,
    claim_daily_gift,
    change_your_portrait,
    change_your_username,
    join_a_club,
    lets_chat,
    use_magic_wand,
    view_a_profile,
    use_shuffle,
    use_undo,
    /// <summary>Win all levels of a chapter. Each chapter has its own objective.</summary>
    complete_country,
    match_golden_tiles,
    play_golden_tile_tournament,
    claim_reward_in_zen_event,
    complete_zen_event_time,
    change_full_month_daily_challenges,
    change_your_tileset,
    rank_1st_golden_tile_tournament,
    secure_your_account,
}

/// <summary>The list to which an objective belongs.</summary>
public enum E_ObjectiveTemporality { alltime, weekly }
