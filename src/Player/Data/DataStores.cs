namespace Morvane.Player;

/// <summary>
/// Short names for the objects that hold the player's data. The game's code can use them without a prefix, e.g.
/// <c>Inventory.Coins</c> or <c>Settings.music</c>.
/// </summary>
public static class DataStores
{
    public static PlayerInventorySO Inventory => DataManager.Instance.Inventory;
    public static PlayerSettingsSO Settings => DataManager.Instance.Settings;
    public static PlayerABTestSO ABTests => DataManager.Instance.abTestData;
    public static PlayerProgressSO Progress => DataManager.Instance.Progress;
    public static InviteFriendsSO InviteFriends => DataManager.Instance.InviteFriends;
    public static ShopDataSO Shop => DataManager.Instance.ShopData;
    /// <summary>The links between the player's account and sign-in providers.</summary>
    public static AccountConnectSO Accounts => DataManager.Instance.AccountConnectData;
    public static PlayerProfileSO Profile => DataManager.Instance.PlayerProfileSO;
    public static LeaderboardsSO Leaderboards => DataManager.Instance.LeaderboardsSO;
    public static ClubDataSO Club => DataManager.Instance.ClubDataSO;
    public static ClubChatSO Chat => DataManager.Instance.ClubChatSO;
    public static ExclamationMarksSO ExclamationMarks => DataManager.Instance.ExclamationMarksSO;
    public static DailyChallengeSO DailyChallenges => DataManager.Instance.DailyChallengeSO;
    public static TimerChallengeSO TimerChallenge => DataManager.Instance.TimerChallengeSO;
    public static TournamentsSO Tournaments => DataManager.Instance.TournamentsSO;
    public static GoldenTileTournamentSO GoldenTileTournament => Tournaments.GoldenTileTournament;
    public static ClubTournamentSO ClubTournament => Tournaments.ClubTournament;
    public static ZenEventSO ZenEvent => DataManager.Instance.ZenEventSO;
    public static TilesetsDataSO Tilesets => DataManager.Instance.TilesetsDataSO;
    public static ContentPacksSO ContentPacks => DataManager.Instance.ContentPacksSO;
    public static PremiumAvatarsSO PremiumAvatars => DataManager.Instance.PremiumAvatarsSO;
    public static WeeklyObjectivesSO Objectives => DataManager.Instance.WeeklyObjectivesSO;
    public static WeeklyObjectivesRegisterySO ObjectivesRegistry => DataManager.Instance.WeeklyObjectivesRegisterySO;
    public static LevelsLocalDatabaseSo LevelsDatabase => DataManager.Instance.LevelsLocalDatabaseSo;
    /// <summary>Finds the boards for levels above 10000.</summary>
    public static MasterLevelsSO MasterLevelTable => DataManager.Instance.MasterLevelsSO;
    public static SubchapterOverviewSO SubchapterOverview => DataManager.Instance.SubchapterOverviewSO;
    public static GameplaySO Gameplay => DataManager.Instance.GameplaySO;
    public static TutorialSO Tutorials => DataManager.Instance.TutorialSO;
    public static EncouragementSO Encouragement => DataManager.Instance.EncouragementSO;
    public static MotivationalWordControllerSO MotivationalWords => DataManager.Instance.MotivationalWords;
    public static DailyRewardSO DailyReward => DataManager.Instance.DailyRewardSO;
    public static AnnouncementSystemSO Announcements => DataManager.Instance.AnnouncementsSO;
    public static AdsRevenueSO AdsRevenue => DataManager.Instance.AdsRevenueSO;
    public static AIArtTilesSO AIArtTiles => DataManager.Instance.AIArtTilesSO;
    public static QuestionMarkTilesSO QuestionMarkTiles => DataManager.Instance.QuestionMarkTilesSO;
}
