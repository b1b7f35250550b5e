using static Morvane.Game.TutorialMoment;
using static Morvane.Game.TutorialPointer;

namespace Morvane.Game;

using static E_ScreenName;

/// <summary>
/// All tutorials, and the offers that new players see once. If several are due at the same time, the first one in this list takes priority.
/// </summary>
public static class TutorialTable
{
    public static readonly Tutorial[] All =
    [
        new(TutorialSO.RemoveAds, LevelStart)
        {
            TargetScreen = Shop, Text = "tutorial_step_9_desc",
            FindElement = () => Sidebars?.sidebarTopBarController.shopAnimationElement.Rect, HasConfirmButton = true,
            // The shop no longer sells the removal of ads to players who have bought it.
            IsDue = static () => !Inventory.AreAdsRemoved, VisibilityChanged = DisableBoostersDuringTutorial,
        },
        new(TutorialSO.StarterPack, LevelStart) { TargetScreen = FeaturedOffer, OpenOfferRoutine = FirstOffers.C_TryTriggerStarterPack },
        new(TutorialSO.WelcomeGift, LevelStart) { OpensWelcomeGift = true },

        new(TutorialSO.RemoveAdsOffer, Result) { TargetScreen = FeaturedOffer, OpenOfferRoutine = FirstOffers.C_TryTriggerRemoveAds },
        new(TutorialSO.PiggyBank, Result) { TargetScreen = PiggyBank, OpenOfferRoutine = FirstOffers.C_TryTriggerPiggyBank },
        new(TutorialSO.Clubs, Result)
        {
            TargetScreen = ClubOverview, Text = "tutorial_step_18_desc", IsDue = () => !DataStores.Tutorials.IsLevelFeedbackRequested,
            FindElement = () => Sidebars?.sidebarBottomGroupController.ClubButton, Pointer = Tail, HasConfirmButton = true,
            VisibilityChanged = static shown => Sidebars?.sidebarBottomGroupController.HighlightClub(shown),
        },

        new(TutorialSO.ZenEvent, Home)
        {
            TargetScreen = ZenEvent, Text = "tutorial_zen_event_intro", FindElement = () => LeftColumn?.GetButton(E_SocialEvent.zenEvent),
            Pointer = SidewaysTail,
        },
        new(TutorialSO.GoldenTileTournament, Home)
        {
            TargetScreen = GoldenTileTournament, Text = "tutorial_golden_tile_tournament_intro", FindElement = () => PlayerTournamentButton,
            Pointer = SidewaysTail,
        },
        new(TutorialSO.TournamentRank, Home)
        {
            TargetScreen = GoldenTileTournament, Text = "tutorial_check_out_rank_prizes", FindElement = () => PlayerTournamentButton,
            Pointer = SidewaysTail, HasConfirmButton = true, Dismissed = Tutorials.CheckForDashboardButtonTutorial,
            IsDue = () => TutorialSO.IsSeen(TutorialSO.GoldenTileTournament) && APIManager.IsConnected
                && DataStores.GoldenTileTournament.PlayerIsParticipating,
        },
        new(TutorialSO.ClubTournament, Home)
        {
            TargetScreen = E_ScreenName.ClubTournamentScreen, Text = "tutorial_club_tournament", FindElement = () => TournamentButtons?.clubTournamentRT,
            Pointer = SidewaysTail, HasConfirmButton = true,
            IsDue = () => TutorialSO.IsSeen(TutorialSO.TournamentRank) && APIManager.IsConnected && DataStores.Club.IsPlayerInAClub
                && DataStores.ClubTournament is { PlayerIsParticipating: true, PlayerHasCompletedTournament: false },
        },
        new(TutorialSO.DailyGift, Home)
        {
            TargetScreen = DailyReward, Text = "daily_reward_intro_description", FindElement = () => Sidebars?.sidebarMiddleRightController.DailyRewardButton,
            Pointer = SidewaysTail,
        },

        // Asks the player to choose a name.
        new(TutorialSO.Leaderboard, OnRequest) { Text = "tutorial_step_7_desc", IsDue = static () => !Profiles.HasPlayerChosenName },
        new(TutorialSO.AskForHelp, OnRequest) { Text = "clubs_tutorial_ask_help", Dismissed = ClubOverviewScreenController.ContinueHelpTutorial },
        new(TutorialSO.GiveHelp, OnRequest) { Text = "club_tutorial_help" },
    ];

    private static SidebarsManager? Sidebars => SidebarsManager.Instance;
    private static SidebarMiddleLeftController? LeftColumn => Sidebars?.sidebarMiddleLeftController;

    /// <summary>Buttons of both tournaments. Null while they are hidden.</summary>
    private static GTTAndClubButtonsController? TournamentButtons =>
        LeftColumn?.GetButton(E_SocialEvent.goldenTileTournament) is null ? null : LeftColumn.TournamentButtons;

    /// <summary>
    /// Button of the tournament between players. Null while the button is hidden,
    /// e.g. because the player has to claim rewards of the zen event first.
    /// </summary>
    private static UIRect? PlayerTournamentButton =>
        DataStores.Tournaments.GoldenTournamentShouldBeDisplayed ? TournamentButtons?.goldenTileTournamentButtonController.Rect : null;

    /// <summary>Disables the boosters while a tutorial is shown in the level, and enables them afterwards.</summary>
    private static void DisableBoostersDuringTutorial(bool isTutorialShown) =>
        MainGameUIController.Instance?.boosterButtons.EnableBoosterButtons(!isTutorialShown);
}
