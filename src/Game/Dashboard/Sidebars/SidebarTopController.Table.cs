using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

// What the states do with the bar.
public sealed partial class SidebarTopController
{
    /// <summary>
    /// A sign for each part: settings, chapters, back, settings of a level, objectives, offer, coins, zen silver. States that are
    /// missing here change nothing.
    /// </summary>
    private static readonly Dictionary<E_CurrentGameState, string> Table = new()
    {
        [dashboard] =                "++--+++-",
        [game] =                     "--++--+-",
        [shop] =                     "--+--..-",
        [game_result] =              ".---...-",
        [game_result_final] =        "++-.+.+-",
        [leaderboard] =              "--+.----",
        [profile] =                  "--+.----",
        [clubFindCreate] =           "--+.----",
        [clubOverview] =             "--+.----",
        [clubProfile] =              ".......-",
        [clubEdit] =                 ".......-",
        [subchapterChange] =         "--..-..-",
        [chapter_overview] =         "--+.----",
        [subchapter_overview] =      ".......-",
        [daily_challenge_calendar] = "--+--.--",
        [golden_tile_tournament] =   "--+--.--",
        [club_tournament] =          "--+--.--",
        [settings] =                 "--+-----",
        [zenEvent] =                 "--+.----",
        [edit_tileset] =             "--+.---+",
        [weekly_objectives] =        "--+.----",
    };

    private Action? WayBackFrom(E_CurrentGameState state) => state switch
    {
        game => BackToDashboardButton,
        shop => LeaveShop,
        chapter_overview => CloseChapterOverview,
        subchapter_overview => CloseSubchapterOverview,
        daily_challenge_calendar => CloseDailyChallengeCalendar,
        clubEdit => CloseClubEdit,
        leaderboard or profile or clubFindCreate or clubOverview or clubProfile or golden_tile_tournament or club_tournament or settings or zenEvent
            or edit_tileset or weekly_objectives => () => CloseFullScreen(false),
        _ => null,
    };
}
