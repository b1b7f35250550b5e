using static Morvane.Game.BarParts;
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
            ShownParts = SettingsButton | ChaptersButton | ObjectivesButton | OfferButton | Coins | ProfileButton | ClubButton | LeaderboardsButton,
            UnchangedParts = None, CoversDashboard = false, OnBackButton = null, OnBackKey = Exit.AskToQuit,
        },
        new(game)
        {
            ShownParts = BackButton | LevelSettingsButton | Coins, UnchangedParts = None, CoversDashboard = false,
            OnBackButton = Exit.LeaveLevel, OnBackKey = Exit.LeaveLevelByBackKey,
        },
        new(game_result)
        {
            ShownParts = None, UnchangedParts = SettingsButton | ObjectivesButton | OfferButton | Coins | BottomBar,
            CoversDashboard = false, HidesLevelResults = false, OnBackButton = null,
        },
        new(game_result_final)
        {
            ShownParts = SettingsButton | ChaptersButton | ObjectivesButton | Coins | ProfileButton | ClubButton | LeaderboardsButton,
            UnchangedParts = LevelSettingsButton | OfferButton | FeedbackQuestion,
            CoversDashboard = false, HidesLevelResults = false, OnBackButton = null, OnBackKey = Exit.LeaveResultsScreen,
        },
        new(subchapterChange)
        {
            ShownParts = None, UnchangedParts = BackButton | LevelSettingsButton | OfferButton | Coins, CoversDashboard = false, OnBackButton = null,
        },

        new(chapter_overview, E_ScreenName.ChapterOverview) { CoversDashboard = false },
        new(subchapter_overview, E_ScreenName.SubchapterOverview)
            { ShownParts = None, UnchangedParts = ~ZenSilver, CoversDashboard = false, HidesLevelResults = false },
        new(settings, E_ScreenName.Settings) { UnchangedParts = None, HidesLevelResults = false },
        new(shop, E_ScreenName.Shop)
        {
            ShownParts = BackButton | Coins, UnchangedParts = None, HidesLevelResults = false,
            OnBackButton = SidebarTopController.LeaveShop, OnBackKey = SidebarTopController.CloseShopAction,
        },
        new(edit_tileset, E_ScreenName.EditTilesets)
        {
            ShownParts = BackButton | ZenSilver, UnchangedParts = LevelSettingsButton | BottomBar, CoversDashboard = false, HidesLevelResults = false,
        },
        new(weekly_objectives, E_ScreenName.WeeklyObjectives),

        new(daily_challenge_calendar, E_ScreenName.DailyChallengeCalendar)
            { UnchangedParts = None, OnBackButton = SidebarTopController.CloseDailyChallengeCalendar },
        new(zenEvent, E_ScreenName.ZenEvent),
        new(golden_tile_tournament, E_ScreenName.GoldenTileTournament)
            { UnchangedParts = BottomBar, OnBackButton = static () => GoldenTileTournamentScreen.Leave() },
        new(club_tournament, E_ScreenName.ClubTournamentScreen)
            { UnchangedParts = BottomBar, OnBackButton = static () => ClubTournamentScreen.Leave() },

        new(leaderboard, E_ScreenName.Leaderboards),
        new(profile, E_ScreenName.PlayerProfile),
        new(clubFindCreate, E_ScreenName.ClubsFindCreate),
        new(clubOverview, E_ScreenName.ClubOverview),
        new(clubProfile, E_ScreenName.ClubProfile) { ShownParts = None, UnchangedParts = ~ZenSilver, CoversDashboard = false },
        new(clubEdit, E_ScreenName.ClubEdit) { ShownParts = None, UnchangedParts = ~ZenSilver, CoversDashboard = false },
    ];
}
