using System.Runtime.CompilerServices;
using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

/// <summary>Connects to the game server, sends requests, and distributes the responses.</summary>
public sealed partial class APIManager : Behaviour
{
    // The state that several parts of this class share is declared here.
    private readonly APIModules _modules = new(MorvaneGame.App);
    private readonly PlayerDataRequester _playerDataRequester = new(MorvaneGame.App);
    internal WebSocketManager webSocketManager = null!;
    private ServerLogin _login = null!;
    private PlayerDataUpdate _playerDataUpdate = null!;
    private ImmediateRequests _immediateRequests = null!;

    /// <summary>The current attempt to connect and log in.</summary>
    private readonly TaskSlot _initializeHandle = new(MorvaneGame.App);

    /// <summary>Value of <see cref="Clock.ElapsedSeconds"/> when the last message from the server was received.</summary>
    private double _lastMessageTime;

    /// <summary>The last error in a response since the login or the loss of the connection.</summary>
    private E_APIError _apiError;

    private BuiltInServer _builtInServer = null!;
    private BuiltInServerConnection? _builtInServerConnection;

    public static APIManager Instance { get; private set; } = null!;

    internal ProcessedRequests ProcessedRequests { get; } = new();

    public static PlayerInventoryAPI InventoryAPI => GetModule<PlayerInventoryAPI>();
    public static PlayerSettingsAPI SettingsAPI => GetModule<PlayerSettingsAPI>();
    public static PlayerProgressAPI GameplayAPI => GetModule<PlayerProgressAPI>();
    public static ShopAPIModule ShopApiModule => GetModule<ShopAPIModule>();
    public static InviteFriendsAPI FriendsAPI => GetModule<InviteFriendsAPI>();
    public static FirebaseEventsAPI FirebaseEventsAPI => GetModule<FirebaseEventsAPI>();
    public static ABTestsAPI ABTestsAPI => GetModule<ABTestsAPI>();
    public static AccountConnectAPI AccountConnectAPI => GetModule<AccountConnectAPI>();
    public static AdsAPIModule AdsAPIModule => GetModule<AdsAPIModule>();
    public static PlayerProfileAPI PlayerProfileAPI => GetModule<PlayerProfileAPI>();
    public static LeaderboardsAPI LeaderboardsAPI => GetModule<LeaderboardsAPI>();
    public static ClubsAPI ClubsAPI => GetModule<ClubsAPI>();
    public static ClubChatAPI ClubChatAPI => GetModule<ClubChatAPI>();
    public static AdIdsAPI AdIdsAPI => GetModule<AdIdsAPI>();
    public static TournamentsAPI TournamentAPI => GetModule<TournamentsAPI>();
    public static ZenEventAPI ZenEventAPI => GetModule<ZenEventAPI>();
    public static ObjectivesAPI ObjectivesAPI => GetModule<ObjectivesAPI>();
    public static LevelReviveAPI LevelReviveAPI => GetModule<LevelReviveAPI>();
    public static AnnouncementsAPI AnnouncementsAPI => GetModule<AnnouncementsAPI>();
    public static RandomRewardAPI RandomRewardAPI => GetModule<RandomRewardAPI>();

    private static T GetModule<T>() where T : APIModule => Instance._modules.Get<T>();

    /// <summary>
    /// True for five seconds after the built-in server couldn't write its data file. The cause is a full disk or missing access rights, not the
    /// connection.
    /// </summary>
    public static bool HasServerDataFileError => Instance._builtInServer.HasDataFileError;

    protected override void OnCreated()
    {
        Instance = this;
        // This property is static, so it may be left from a previous game in this process.
        StayOffline = false;
        _builtInServer = new BuiltInServer(App);
        _login = new ServerLogin(App, this);
        _playerDataUpdate = new PlayerDataUpdate(App, _modules, _playerDataRequester, HandleMessage);
        _immediateRequests = new ImmediateRequests(App, this);
        webSocketManager = new WebSocketManager(App, CreateConnection);
        Listen(GameManager.TimerTicked, TickBuiltInServer);
        // A restart destroys the objects that wait for the responses.
        Listen(GameManager.GameRestarting, _immediateRequests.Discard);
        Log.Breadcrumb("Created");
    }

    /// <summary>Starts the built-in server while the game loads, but not before the first frame.</summary>
    protected override void OnStart()
    {
        var usesBuiltInServer = !MorvaneGame.Settings.HasRemoteServer && !webSocketManager.Simulation.IsDisconnected;
        if (usesBuiltInServer)
            App.Tasks.RunDelayed(0, StartBuiltInServer);
    }

    /// <summary>Gives the built-in server some empty work, as the server only starts when it is first used.</summary>
    private void StartBuiltInServer() => _builtInServer.Execute(
        work: static _ => true,
        onCompleted: static _ => { },
        onFailed: static _ => { /* Connecting fails, too, and reports the error. */ });

    protected override void OnDestroyed() => _builtInServer.Dispose();

    /// <summary>Creates a connection to the server named in the settings, or to the built-in one if there is none.</summary>
    private ServerConnection CreateConnection()
    {
        if (MorvaneGame.Settings.HasRemoteServer)
            return new WebSocketConnection(App, MorvaneGame.Settings.ServerAddress);
        _builtInServerConnection = new BuiltInServerConnection(_builtInServer);
        return _builtInServerConnection;
    }

    /// <summary>Lets the built-in server send push messages. Called once a second.</summary>
    private void TickBuiltInServer()
    {
        if (_builtInServerConnection is { State: ConnectionState.Open })
            _builtInServerConnection.Tick();
    }

    /// <summary>Queries the built-in server directly, for data that no request of the protocol returns.</summary>
    internal static void QueryBuiltInServer<T>(Func<GameWorld, T> query, Action<T> onResult, Action<Exception>? onFailed = null) =>
        Instance._builtInServer.Query(query, onResult, onFailed);

    /// <summary>
    /// Logs a message about the connection or a request, if such messages are enabled. The text may contain names of requests, but not their
    /// parameters.
    /// </summary>
    internal static void Trace(string text, [CallerMemberName] string method = "", [CallerFilePath] string file = "")
    {
        if (GameManager.Instance.enableAPIDebugs)
            Log.Debug(text, method, file);
    }
}
