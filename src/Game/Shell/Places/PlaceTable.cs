using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>All places, one per row. Values that a row doesn't set are the defaults of <see cref="PlaceRow"/>.</summary>
public static class PlaceTable
{
    public static readonly PlaceRow[] Rows =
    [
        new(dashboard) { Top = "++--+++-", Bottom = "+++-", CoversHome = false, Back = null, BackKey = Leaving.Game },
        new(game) { Top = "--++--+-", CoversHome = false, Back = Leaving.Board, BackKey = Leaving.Level },
        new(game_result) { Top = ".---...-", Bottom = "....", CoversHome = false, CoversResult = false, Back = null },
        new(game_result_final) { Top = "++-.+.+-", Bottom = "+++.", CoversHome = false, CoversResult = false, Back = null, BackKey = Leaving.Result },
        new(subchapterChange) { Top = "--..-..-", CoversHome = false, Back = null },

        new(chapter_overview, E_ScreenName.ChapterOverview) { Top = "--+.----", CoversHome = false },
        new(subchapter_overview, E_ScreenName.SubchapterOverview) { Top = ".......-", Bottom = "....", CoversHome = false, CoversResult = false },
        new(settings, E_ScreenName.Settings) { Top = "--+-----", CoversResult = false },
        new(shop, E_ScreenName.Shop)
            { Top = "--+---+-", CoversResult = false, Back = SidebarTopController.LeaveShop, BackKey = SidebarTopController.CloseShopAction },
        new(edit_tileset, E_ScreenName.EditTilesets) { Top = "--+.---+", Bottom = "....", CoversHome = false, CoversResult = false },
        new(weekly_objectives, E_ScreenName.WeeklyObjectives),

        new(daily_challenge_calendar, E_ScreenName.DailyChallengeCalendar) { Top = "--+-----", Back = SidebarTopController.CloseDailyChallengeCalendar },
        new(zenEvent, E_ScreenName.ZenEvent),
        new(golden_tile_tournament, E_ScreenName.GoldenTileTournament)
            { Top = "--+-----", Bottom = "....", Back = static () => GoldenTileTournamentScreen.Leave() },
        new(club_tournament, E_ScreenName.ClubTournamentScreen)
            { Top = "--+-----", Bottom = "....", Back = static () => ClubTournamentScreen.Leave() },

        new(leaderboard, E_ScreenName.Leaderboards),
        new(profile, E_ScreenName.PlayerProfile),
        new(clubFindCreate, E_ScreenName.ClubsFindCreate),
        new(clubOverview, E_ScreenName.ClubOverview),
        new(clubProfile, E_ScreenName.ClubProfile) { Top = ".......-", Bottom = "....", CoversHome = false },
        new(clubEdit, E_ScreenName.ClubEdit) { Top = ".......-", Bottom = "....", CoversHome = false },
    ];
}
