namespace Morvane.Player;

/// <summary>Where the player is. The names are told to crash reports.</summary>
public enum E_CurrentGameState
{
    none,
    hide,
    dashboard,
    backToDashboard,
    game,
    shop,
    game_result,
    game_result_final,
    leaderboard,
    profile,
    clubFindCreate,
    clubProfile,
    clubOverview,
    clubEdit,
    clubChat,
    subchapterChange,
    chapter_overview,
    subchapter_overview,
    daily_challenge_calendar,
    golden_tile_tournament,
    club_tournament,
    settings,
    zenEvent,
    edit_tileset,
    weekly_objectives,
}
