using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Owns the player's data: loads it in a fixed order, and deletes it when the account changes.</summary>
public sealed partial class DataManager(App app)
{
    public const int MAX_GAME_CHAPTERS = LevelNumbering.LastChapterWithOwnBoards;

    private const int LoadingStepsPerFrame = 10;

    private readonly CredentialsStore _credentials = new(app);
    private readonly FirstSessionStore _firstSession = new(app);

    public static DataManager Instance { get; internal set; } = null!;

    public PlayerInventorySO Inventory { get; } = new();
    public PlayerSettingsSO Settings { get; } = new();
    public PlayerABTestSO abTestData { get; } = new();
    public PlayerProgressSO Progress { get; } = new();
    public InviteFriendsSO InviteFriends { get; } = new();
    public ShopDataSO ShopData { get; } = new();
    public AccountConnectSO AccountConnectData { get; } = new();
    public PlayerProfileSO PlayerProfileSO { get; } = new();
    public LeaderboardsSO LeaderboardsSO { get; } = new();
    public ClubDataSO ClubDataSO { get; } = new();
    public ClubChatSO ClubChatSO { get; } = new();
    public ExclamationMarksSO ExclamationMarksSO { get; } = new();
    public DailyChallengeSO DailyChallengeSO { get; } = new();
    public TimerChallengeSO TimerChallengeSO { get; } = new();
    public TournamentsSO TournamentsSO { get; } = new();
    public ZenEventSO ZenEventSO { get; } = new();
    public TilesetsDataSO TilesetsDataSO { get; } = new();
    public ContentPacksSO ContentPacksSO { get; } = new();
    public PremiumAvatarsSO PremiumAvatarsSO { get; } = new();
    public WeeklyObjectivesSO WeeklyObjectivesSO { get; } = new();
    public WeeklyObjectivesRegisterySO WeeklyObjectivesRegisterySO { get; } = new();
    public LevelsLocalDatabaseSo LevelsLocalDatabaseSo { get; } = new();
    public MasterLevelsSO MasterLevelsSO { get; } = new();
    public SubchapterOverviewSO SubchapterOverviewSO { get; } = new();
    public GameplaySO GameplaySO { get; } = new();
    public TutorialSO TutorialSO { get; } = new();
    public EncouragementSO EncouragementSO { get; } = new();
    public MotivationalWordControllerSO MotivationalWords { get; } = new();
    public DailyRewardSO DailyRewardSO { get; } = new();
    public AnnouncementSystemSO AnnouncementsSO { get; } = new();
    public AdsRevenueSO AdsRevenueSO { get; } = new();
    public AIArtTilesSO AIArtTilesSO { get; } = new();
    public QuestionMarkTilesSO QuestionMarkTilesSO { get; } = new();

    public string UserId => _credentials.Credentials.user_id;

    /// <summary>The decrypted token. Needed to log in, and to open web pages with the player's data.</summary>
    public string AccessToken => _credentials.Credentials.access_token;
    public bool IsPlayerRegistered => AccessToken.Length > 0;

    /// <inheritdoc cref="CredentialsStore.Exists"/>
    public bool PlayerCredentialsExists => _credentials.Exists;

    /// <summary>Whether the date of the player's first session on this machine is saved.</summary>
    public bool PlayerInfoSaved => _firstSession.IsSaved;

    /// <summary>
    /// Methods that load the player's data, in this order. Loading is spread over several frames to keep the loading screen responsive.
    /// </summary>
    private Func<IEnumerator<Wait>>[] DataLoaders =>
    [
        C_LoadPlayerCredentials,
        LevelsLocalDatabaseSo.LoadRewardInfoData,
        ReloadSettings,
        Inventory.LoadPlayerInventory,
        Progress.LoadPlayerProgress,
        LeaderboardsSO.LoadLocalLeaderboards,
        ClubChatSO.LoadChatData,
        AccountConnectData.LoadAccountConnectData,
        PlayerProfileSO.LoadPlayerProfile,
        ClubDataSO.LoadClubInfo,
        DailyChallengeSO.LoadDailyChallengeData,
        TournamentsSO.LoadTournaments,
        ZenEventSO.LoadZenEventData,
        TilesetsDataSO.LoadTilesetsData,
        PremiumAvatarsSO.LoadPremiumAvatarsData,
        WeeklyObjectivesSO.LoadObjectivesData,
        ExclamationMarksSO.LoadExclamationMarksData,
        AnnouncementsSO.LoadAnnouncementsData,
        AdsRevenueSO.C_LoadAdsAccumulatedRevenueFile,
    ];

    /// <summary>Loads all data except the settings, which the first scene has already loaded.</summary>
    public IEnumerator<Wait> LoadPlayerDataAsync()
    {
        InviteFriends.Clear();
        var stepCount = 0;
        foreach (var loader in DataLoaders)
        {
            using var loading = RunLoader(loader);
            while (TryMoveNext(loading))
            {
                // Each loader waits for the next frame after a small step. Run several steps per frame, so that loading takes less time.
                var isSmallStep = loading.Current.Equals(Wait.NextFrame);
                if (isSmallStep)
                    stepCount++;
                if (!isSmallStep || stepCount % LoadingStepsPerFrame == 0)
                    yield return loading.Current;
            }
        }
        Log.Debug("Player data loaded");
    }

    /// <summary>Runs a loader. The loader is called in the first step, so that <see cref="TryMoveNext"/> also catches exceptions of this call.</summary>
    private IEnumerator<Wait> RunLoader(Func<IEnumerator<Wait>> loader)
    {
        using var loading = loader();
        while (loading.MoveNext())
            yield return loading.Current;
    }

    /// <summary>Runs the next step of a loader. An exception must not keep the other data from loading, or the game from starting.</summary>
    private bool TryMoveNext(IEnumerator<Wait> loading)
    {
        try
        {
            return loading.MoveNext();
        }
        catch (Exception error)
        {
            app.ReportError(error);
            return false;
        }
    }

    /// <summary>Loads the settings again if a developer has selected A/B test groups, because the selection deletes all data.</summary>
    private IEnumerator<Wait> ReloadSettings()
    {
        if (abTestData.developersPanelSO.UseSelectedABTestByDeveloper)
            yield return Wait.For(Settings.LoadPlayerSettings());
    }

    public IEnumerator<Wait> C_LoadPlayerCredentials()
    {
        _credentials.Load();
        yield break;
    }

    public void SavePlayerCredentials(string userId, string accessToken)
    {
        _credentials.Save(userId, accessToken);
        Log.Breadcrumb($"Player credentials saved: {userId}");
    }

    /// <summary>Saves the current time as that of the player's first session on this machine, unless one is already saved.</summary>
    public void SavePlayerInfo() => _firstSession.LoadOrCreate();

    /// <summary>Local date and time of the player's first session on this machine.</summary>
    public DateTime GetPlayerInfoCompleteDate() => _firstSession.GetDate();
}
