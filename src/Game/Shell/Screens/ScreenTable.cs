using Morvane.Game.DevTools;
using static Morvane.Game.E_ScreenType;

namespace Morvane.Game;

using static E_ScreenName;

/// <summary>Types and factories of all screens that are opened by name.</summary>
public static class ScreenTable
{
    /// <summary>
    /// Functions that create the screens when they are opened for the first time. Add new screens here, or to <see cref="PlaceTable"/>. If a screen has
    /// the same name as a class, write it with the prefix <c>E_ScreenName</c>, otherwise the name refers to the class.
    /// </summary>
    private static readonly Dictionary<E_ScreenName, Func<ScreenBase>> _factories = new()
    {
        [Settings] = static () => new SettingsScreen(),
        [ChangeLanguage] = static () => new ChangeLanguageScreenController(),
        [ChangeScoreSystem] = static () => new ChangeScoreSystemScreenController(),
        [ChangeIntroAnimation] = static () => new ChangeIntroAnimationScreenController(),
        [PrivacyPolicyImproved] = static () => new PrivacyOptionsImproved(),
        [ChapterOverview] = static () => new ChapterOverviewScreenController(),
        [SubchapterOverview] = static () => new SubchapterOverviewScreenController(),
        [E_ScreenName.AnnouncementPopup] = static () => new AnnouncementPopup(),
        [E_ScreenName.WeeklyObjectives] = static () => new WeeklyObjectives(),
        [DailyReward] = static () => new DailyRewardScreen(),
        [HolidayGift] = static () => new HolidayGiftScreen(),
        [DailyChallengeCalendar] = static () => new DailyChallengeScreenController(),
        [DailyChallengeTrophyWon] = static () => new DailyChallengeTrophyWonScreen(),
        [ZenEvent] = static () => new ZenEventScreen(),
        [PurchaseZenPass] = static () => new PurchaseZenEventPass(),
        [Shop] = static () => new ShopScreenController(),
        [EditTilesets] = static () => new EditTilesetScreen(),
        [NewTilesetPurchased] = static () => new NewTilesetPurchasedScreen(),
        [PiggyBank] = static () => new PiggyBankScreen(),
        [AfterShop] = static () => new AfterShopScreenController(),
        [FeaturedOffer] = static () => new SpecialOfferScreenController(),
        [RemoveAdsScreen] = static () => new RemoveAdsPopupsScreen(),
        [OutOfThunder] = static () => new OutOfThunderScreen(),
        [GoldenTileIntroPopup] = static () => new GoldenTileTournamentPopupScreen(),
        [GoldenTileTournament] = static () => new GoldenTileTournamentScreen(),
        [GoldenTileTournamentEnd] = static () => new GoldenTileTournamentEndPopupScreen(),
        [EndOfSeasonPopup] = static () => new EndOfSeasonPopupScreen(),
        [E_ScreenName.ClubTournamentScreen] = static () => new ClubTournamentScreen(),
        [E_ScreenName.ClubTournamentIntroPopup] = static () => new ClubTournamentIntroPopup(),
        [E_ScreenName.ClubTournamentEndPopup] = static () => new ClubTournamentEndPopup(),
        [E_ScreenName.Tutorial] = static () => new TutorialScreenController(),
        [NoMoreMoves] = static () => new NoMoreMovesScreen(),
        [FTUETutorial] = static () => new FTUETutorialScreen(),
        [TimerChallenge] = static () => new TimerScreenController(),
        [InviteFriends] = static () => new InviteFriendsScreen(),
        [PlayerProfile] = static () => new PlayerProfileScreenController(),
        [PlayerProfileEdit] = static () => new EditPlayerProfileScreenController(),
        [ClubsFindCreate] = static () => new ClubsFindCreateScreenController(),
        [ClubsInfo] = static () => new ClubsInfoScreenController(),
        [ClubProfile] = static () => new ClubprofileScreenController(),
        [ClubOverview] = static () => new ClubOverviewScreenController(),
        [ClubEdit] = static () => new ClubEditScreenController(),
        [Leaderboards] = static () => new LeaderboardsScreenController(),
        [SignInWithAppleOrGoogle] = static () => new SignInRewardScreenController(),
        [AskForReview] = static () => new AskForReviewScreenController(),
        [DevelopersPanel] = static () => new DevelopersPanelController(),
        [E_ScreenName.DEV_HardSelectABTests] = static () => new DEV_HardSelectABTests(),
        [MoreGames] = static () => new MoreGamesScreenController(),
    };

    /// <summary>Returns the type and factory of a screen. Null if no screen has this name.</summary>
    public static ScreenRow? FindRow(E_ScreenName name)
    {
        var isForDevelopers = name is DevelopersPanel or E_ScreenName.DEV_HardSelectABTests;
        if (isForDevelopers && !GameManager.Instance.InDevelopment)
            return null;
        var factory = _factories.GetValueOrDefault(name) ?? Places.Find(name)?.ScreenFactory;
        return factory is null ? null : new ScreenRow(GetScreenType(name), factory);
    }

    public static E_ScreenType GetScreenType(E_ScreenName name)
    {
        if (Places.Find(name) is not null)
            return BehindUI;
        return name is FTUETutorial or TimerChallenge ? FullScreen : AboveUI;
    }
}
