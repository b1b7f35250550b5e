using static Morvane.Game.TutorialMoment;
using static Morvane.Game.TutorialPointer;

namespace Morvane.Game;

using static E_ScreenName;

/// <summary>All tutorials and first offers. If several are due at the same time, the first one in this list is shown.</summary>
public static class TutorialTable
{
    public static readonly Tutorial[] Rows =
    [
        new(TutorialSO.RemoveAds, LevelStart)
        {
            LeadsTo = Shop, Text = "tutorial_step_9_desc",
            Lifted = () => Bars?.sidebarTopBarController.shopAnimationElement.Rect, Shown = RestBoosters, HasGotIt = true,
        },
        new(TutorialSO.StarterPack, LevelStart) { LeadsTo = FeaturedOffer, Offer = FirstOffers.C_TryTriggerStarterPack },
        new(TutorialSO.WelcomeGift, LevelStart) { IsWindow = true },

        new(TutorialSO.RemoveAdsOffer, Result) { LeadsTo = FeaturedOffer, Offer = FirstOffers.C_TryTriggerRemoveAds },
        new(TutorialSO.PiggyBank, Result) { LeadsTo = PiggyBank, Offer = FirstOffers.C_TryTriggerPiggyBank },
        new(TutorialSO.Clubs, Result)
        {
            LeadsTo = ClubOverview, Text = "tutorial_step_18_desc", IsDue = () => !Stores.Tutorials.LevelFeedbackIsAsked,
            Lifted = () => Bars?.sidebarBottomGroupController.ClubButton, Pointer = Tail, HasGotIt = true,
            Shown = static shown => Bars?.sidebarBottomGroupController.LiftClub(shown),
        },

        new(TutorialSO.ZenEvent, Home)
        {
            LeadsTo = ZenEvent, Text = "tutorial_zen_event_intro", Lifted = () => LeftColumn?.ButtonOf(E_SocialEvent.zenEvent), Pointer = SidewaysTail,
        },
        new(TutorialSO.GoldenTileTournament, Home)
        {
            LeadsTo = GoldenTileTournament, Text = "tutorial_golden_tile_tournament_intro", Lifted = () => PlayersTournament,
            Pointer = SidewaysTail,
        },
        new(TutorialSO.TournamentRank, Home)
        {
            LeadsTo = GoldenTileTournament, Text = "tutorial_check_out_rank_prizes", Lifted = () => PlayersTournament,
            Pointer = SidewaysTail, HasGotIt = true, Left = Tutorials.CheckForDashboardButtonTutorial,
            IsDue = () => TutorialSO.IsSeen(TutorialSO.GoldenTileTournament) && APIManager.IsConnected
                && Stores.GoldenTileTournament.PlayerIsParticipating,
        },
        new(TutorialSO.ClubTournament, Home)
        {
            LeadsTo = E_ScreenName.ClubTournamentScreen, Text = "tutorial_club_tournament", Lifted = () => Tournaments?.clubTournamentRT,
            Pointer = SidewaysTail, HasGotIt = true,
            IsDue = () => TutorialSO.IsSeen(TutorialSO.TournamentRank) && APIManager.IsConnected && Stores.Club.IsPlayerInAClub
                && Stores.ClubTournament is { PlayerIsParticipating: true, PlayerHasCompletedTournament: false },
        },
        new(TutorialSO.DailyGift, Home)
        {
            LeadsTo = DailyReward, Text = "daily_reward_intro_description", Lifted = () => Bars?.sidebarMiddleRightController.DailyGiftButton,
            Pointer = SidewaysTail,
        },

        new(TutorialSO.Leaderboard, OnItsScreen) { Text = "tutorial_step_7_desc" },
        new(TutorialSO.AskForHelp, OnItsScreen) { Text = "clubs_tutorial_ask_help", Left = ClubOverviewScreenController.LookForHelpToGive },
        new(TutorialSO.GiveHelp, OnItsScreen) { Text = "club_tutorial_help" },
    ];

    private static SidebarsManager? Bars => SidebarsManager.Instance;
    private static SidebarMiddleLeftController? LeftColumn => Bars?.sidebarMiddleLeftController;
    private static ITournamentButtons? Tournaments => LeftColumn is { } column && column.ButtonOf(E_SocialEvent.goldenTileTournament) is not null
        ? column.TournamentButtons : null;

    /// <summary>
    /// Button of the tournament between players. Null while it is hidden, e.g. because the player has unclaimed rewards of the zen event.
    /// </summary>
    private static UIRect? PlayersTournament => Stores.Tournaments.GoldenTournamentShouldBeDisplayed ? Tournaments?.goldenTilesTournamentRT : null;

    /// <summary>Disables the boosters while a tutorial is shown in the level.</summary>
    private static void RestBoosters(bool shown) => MainGameUIController.Instance?.functionsManager.EnableBoosterButtons(!shown);
}
