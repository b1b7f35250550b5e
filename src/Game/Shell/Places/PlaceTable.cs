using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// All places of the game, such as the dashboard and the shop, one per row. Values that a row doesn't set are the defaults of <see cref="PlaceRow"/>.
/// </summary>
public static class PlaceTable
{
    public static readonly PlaceRow[] Rows =
    [
        new(dashboard) { TopBar = "++--+++-", BottomBar = "+++-", CoversHome = false, OnBack = null, OnBackKey = Exit.Game },
        new(game) { TopBar = "--++--+-", CoversHome = false, OnBack = Exit.Board, OnBackKey = Exit.Level },
        new(game_result) { TopBar = ".---...-", BottomBar = "....", CoversHome = false, CoversResult = false, OnBack = null },
        new(game_result_final)
            { TopBar = "++-.+.+-", BottomBar = "+++.", CoversHome = false, CoversResult = false, OnBack = null, OnBackKey = Exit.Result },
        new(subchapterChange) { TopBar = "--..-..-", CoversHome = false, OnBack = null },

        new(chapter_overview, E_ScreenName.ChapterOverview) { TopBar = "--+.----", CoversHome = false },
        new(subchapter_overview, E_ScreenName.SubchapterOverview) { TopBar = ".......-", BottomBar = "....", CoversHome = false, CoversResult = false },
        new(settings, E_ScreenName.Settings) { TopBar = "--+-----", CoversResult = false },
        new(shop, E_ScreenName.Shop)
            { TopBar = "--+---+-", CoversResult = false, OnBack = SidebarTopController.LeaveShop, OnBackKey = SidebarTopController.CloseShopAction },
        new(edit_tileset, E_ScreenName.EditTilesets) { TopBar = "--+.---+", BottomBar = "....", CoversHome = false, CoversResult = false },
        new(weekly_objectives, E_ScreenName.WeeklyObjectives),

        new(daily_challenge_calendar, E_ScreenName.DailyChallengeCalendar) { TopBar = "--+-----", OnBack = SidebarTopController.CloseDailyChallengeCalendar },
        new(zenEvent, E_ScreenName.ZenEvent),
        new(golden_tile_tournament, E_ScreenName.GoldenTileTournament)
            { TopBar = "--+-----", BottomBar = "....", OnBack = static () => GoldenTileTournamentScreen.Leave() },
        new(club_tournament, E_ScreenName.ClubTournamentScreen)
            { TopBar = "--+-----", BottomBar = "....", OnBack = static () => ClubTournamentScreen.Leave() },

        new(leaderboard, E_ScreenName.Leaderboards),
        new(profile, E_ScreenName.PlayerProfile),
        new(clubFindCreate, E_ScreenName.ClubsFindCreate),
        new(clubOverview, E_ScreenName.ClubOverview),
        new(clubProfile, E_ScreenName.ClubProfile) { TopBar = ".......-", BottomBar = "....", CoversHome = false },
        new(clubEdit, E_ScreenName.ClubEdit) { TopBar = ".......-", BottomBar = "....", CoversHome = false },
    ];
}
