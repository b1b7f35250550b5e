using System.Runtime.CompilerServices;
using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

/// <summary>Connects to the game server, sends requests, and distributes the responses.</summary>
public sealed partial class APIManager : Behaviour
{
    /// <summary>
    /// Each response is passed to the first module that handles it. Only "user_reload" is passed to all modules that handle it, in this order.
    /// </summary>
    private readonly APIModule[] _modules =
    [
        new PlayerInventoryAPI(), new PlayerSettingsAPI(), new PlayerProgressAPI(), new ShopAPIModule(), new InviteFriendsAPI(),
        new FirebaseEventsAPI(), new ABTestsAPI(), new AccountConnectAPI(), new AdsAPIModule(), new PlayerProfileAPI(),
        new LeaderboardsAPI(), new ClubsAPI(), new ClubChatAPI(), new AdIdsAPI(), new TournamentsAPI(),
        new ZenEventAPI(), new ObjectivesAPI(), new LevelReviveAPI(), new AnnouncementsAPI(), new RandomRewardAPI(),
    ];

    private HomeWorld _home = null!;
    private WorldLink? _link;

    public static APIManager Instance { get; private set; } = null!;

    public static PlayerInventoryAPI InventoryAPI => Module<PlayerInventoryAPI>();
    public static PlayerSettingsAPI SettingsAPI => Module<PlayerSettingsAPI>();
    public static PlayerProgressAPI GameplayAPI => Module<PlayerProgressAPI>();
    public static ShopAPIModule ShopApiModule => Module<ShopAPIModule>();
    public static InviteFriendsAPI FriendsAPI => Module<InviteFriendsAPI>();
    public static FirebaseEventsAPI FirebaseEventsAPI => Module<FirebaseEventsAPI>();
    public static ABTestsAPI ABTestsAPI => Module<ABTestsAPI>();
    public static AccountConnectAPI AccountConnectAPI => Module<AccountConnectAPI>();
    public static AdsAPIModule AdsAPIModule => Module<AdsAPIModule>();
    public static PlayerProfileAPI PlayerProfileAPI => Module<PlayerProfileAPI>();
    public static LeaderboardsAPI LeaderboardsAPI => Module<LeaderboardsAPI>();
    public static ClubsAPI ClubsAPI => Module<ClubsAPI>();
    public static ClubChatAPI ClubChatAPI => Module<ClubChatAPI>();
    public static AdIdsAPI AdIdsAPI => Module<AdIdsAPI>();
    public static TournamentsAPI TournamentAPI => Module<TournamentsAPI>();
    public static ZenEventAPI ZenEventAPI => Module<ZenEventAPI>();
    public static ObjectivesAPI ObjectivesAPI => Module<ObjectivesAPI>();
    public static LevelReviveAPI LevelReviveAPI => Module<LevelReviveAPI>();
    public static AnnouncementsAPI AnnouncementsAPI => Module<AnnouncementsAPI>();
    public static RandomRewardAPI RandomRewardAPI => Module<RandomRewardAPI>();

    private static T Module<T>() where T : APIModule => Instance._modules.OfType<T>().Single();

    protected override void OnCreated()
    {
        IsPlayerAuthed = playerUpdated = StayOffline = false;
        Instance = this;
        _home = new HomeWorld(App);
        (_initializeHandle, _comingAgain, _nextReload) = (new TaskSlot(App), new TaskSlot(App), new TaskSlot(App));
        webSocketManager = new WebSocketManager(App, MakeLink);
        Hear(GameManager.TimerTicked, LetWorldGoOn);
        // The restart destroys the objects that wait for these responses.
        Hear(GameManager.GameRestarting, _unanswered.Clear);
        Log.Breadcrumb("Created");
    }

    /// <summary>Starts the built-in server while the game loads, but not before the first frame.</summary>
    protected override void OnStart()
    {
        if (!MorvaneGame.Settings.HasServer && !webSocketManager.Trial.IsCut)
            App.Tasks.Call(0, () => _home.Do(_ => true, _ => { }, _ => { /* Connecting fails, too, and reports the error. */ }));
    }

    protected override void OnDestroyed() => _home.Dispose();

    /// <summary>Creates a link to the server named in the settings, or to the built-in one if there is none.</summary>
    private Link MakeLink() => MorvaneGame.Settings.HasServer ? new SocketLink(App, MorvaneGame.Settings.Server) : _link = new WorldLink(_home);

    /// <inheritdoc cref="HomeWorld.IsStuck"/>
    public static bool IsWorldStuck => Instance._home.IsStuck;

    /// <summary>Queries the built-in server directly, for data that no request of the protocol returns.</summary>
    internal static void AskWorld<T>(Func<GameWorld, T> question, Action<T> answer, Action<Exception>? failed = null) =>
        Instance._home.Ask(question, answer, failed);

    private void LetWorldGoOn()
    {
        if (_link is { State: LinkState.Open })
            _link.Tick();
    }

    /// <summary>Logs a step of the communication, if enabled. The text may name requests, but never contain their parameters.</summary>
    internal static void Trace(string text, [CallerMemberName] string method = "", [CallerFilePath] string file = "")
    {
        if (GameManager.Instance.enableAPIDebugs)
            Log.Debug(text, method, file);
    }
}
