using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// All places of the game, such as the dashboard and the shop, one per row. Values that a row doesn't set are the defaults of <see cref="PlaceRow"/>.
/// </summary>
public static class PlaceTable
{
    public static readonly PlaceRow[] Rows =
    [
        new(dashboard)
        {
            TopBarVisibility = "++--+++-", BottomBarVisibility = "+++-", CoversDashboard = false, OnBackButton = null, OnBackKey = Exit.AskToQuit,
        },
        new(game) { TopBarVisibility = "--++--+-", CoversDashboard = false, OnBackButton = Exit.LeaveLevel, OnBackKey = Exit.LeaveLevelByBackKey },
        new(game_result)
            { TopBarVisibility = ".---...-", BottomBarVisibility = "....", CoversDashboard = false, HidesLevelResults = false, OnBackButton = null },
        new(game_result_final)
        {
            TopBarVisibility = "++-.+.+-", BottomBarVisibility = "+++.", CoversDashboard = false, HidesLevelResults = false,
            OnBackButton = null, OnBackKey = Exit.LeaveResultsScreen,
        },
        new(subchapterChange) { TopBarVisibility = "--..-..-", CoversDashboard = false, OnBackButton = null },

        new(chapter_overview, E_ScreenName.ChapterOverview) { TopBarVisibility = "--+.----", CoversDashboard = false },
        new(subchapter_overview, E_ScreenName.SubchapterOverview)
            { TopBarVisibility = ".......-", BottomBarVisibility = "....", CoversDashboard = false, HidesLevelResults = false },
        new(settings, E_ScreenName.Settings) { TopBarVisibility = "--+-----", HidesLevelResults = false },
        new(shop, E_ScreenName.Shop)
        {
            TopBarVisibility = "--+---+-", HidesLevelResults = false, OnBackButton = SidebarTopController.LeaveShop,
            OnBackKey = SidebarTopController.CloseShopAction,
        },
        new(edit_tileset, E_ScreenName.EditTilesets)
            { TopBarVisibility = "--+.---+", BottomBarVisibility = "....", CoversDashboard = false, HidesLevelResults = false },
        new(weekly_objectives, E_ScreenName.WeeklyObjectives),

        new(daily_challenge_calendar, E_ScreenName.DailyChallengeCalendar)
            { TopBarVisibility = "--+-----", OnBackButton = SidebarTopController.CloseDailyChallengeCalendar },
        new(zenEvent, E_ScreenName.ZenEvent),
        new(golden_tile_tournament, E_ScreenName.GoldenTileTournament)
            { TopBarVisibility = "--+-----", BottomBarVisibility = "....", OnBackButton = static () => GoldenTileTournamentScreen.Leave() },
        new(club_tournament, E_ScreenName.ClubTournamentScreen)
            { TopBarVisibility = "--+-----", BottomBarVisibility = "....", OnBackButton = static () => ClubTournamentScreen.Leave() },

        new(leaderboard, E_ScreenName.Leaderboards),
        new(profile, E_ScreenName.PlayerProfile),
        new(clubFindCreate, E_ScreenName.ClubsFindCreate),
        new(clubOverview, E_ScreenName.ClubOverview),
        new(clubProfile, E_ScreenName.ClubProfile) { TopBarVisibility = ".......-", BottomBarVisibility = "....", CoversDashboard = false },
        new(clubEdit, E_ScreenName.ClubEdit) { TopBarVisibility = ".......-", BottomBarVisibility = "....", CoversDashboard = false },
    ];
}
