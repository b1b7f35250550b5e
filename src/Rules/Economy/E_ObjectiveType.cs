namespace Morvane.Rules;

/// <summary>What an objective counts. The names find its texts and pictures, and most of them are the server's; the files hold the numbers.</summary>
public enum E_ObjectiveType
{
    None,
    complete_levels,
    match_tiles,
    use_boosters,
    get_zen,
    /// <summary>Known to the server, but counted by nobody.</summary>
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
    /// <summary>All levels of one chapter; each chapter has an objective of its own.</summary>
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

/// <summary>The list that an objective is on.</summary>
public enum E_ObjectiveTemporality { alltime, weekly }
