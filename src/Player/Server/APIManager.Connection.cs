using Morvane.Engine;

namespace Morvane.Player;

// Opens and closes the connection. If the connection is lost, the next request that needs it connects again.
public sealed partial class APIManager
{
    /// <summary>
    /// Preference with the id of the last user who was registered or recovered. If all copies of the credentials are lost, this id shows that the player
    /// had an account.
    /// </summary>
    public const string PLAYER_ALREADY_REGISTERED_FLAG = "player_alredy_registered_flag";

    /// <summary>
    /// Seconds without data from the server after which the connection is closed, for requests whose response no player is waiting for. A slow server
    /// needs this time: closing the connection earlier would discard its response, and the next connection would have to log in again.
    /// </summary>
    internal const float SlowServerTimeoutSeconds = 10;

    /// <summary>
    /// Seconds after which an unfinished login is cancelled. The timeout for responses isn't enough, as any message from the server cancels that timeout.
    /// Enough for the two responses of a slow server to a new player.
    /// </summary>
    private const float LoginTimeoutSeconds = 2 * SlowServerTimeoutSeconds;

    /// <summary>
    /// Seconds without data from the server after which a running login counts as slow. The login then continues in the background, unless the game needs
    /// the player's data.
    /// </summary>
    private const float MaxLoginWaitSeconds = 3;

    /// <summary>
    /// Minimum delay before the first attempt to reconnect to a busy server. The minimum doubles with each further attempt. The actual delay is random,
    /// and up to twice as long.
    /// </summary>
    private const float MinReconnectDelaySeconds = 10;

    /// <summary>Maximum delay before an attempt to reconnect, without the random part that <see cref="ReconnectLater"/> adds.</summary>
    private const float MaxReconnectDelaySeconds = 160;

    private readonly TaskSlot _reconnectTask = new(MorvaneGame.App);
    private float _reconnectDelaySeconds = MinReconnectDelaySeconds;

    /// <summary>Value of <see cref="Clock.ElapsedSeconds"/> when the login on the current connection started. Null until the connection is open.</summary>
    private double? _loginStartTime;

    public static bool IsConnected => Instance.webSocketManager.IsOpen;

    /// <summary>True while the game is logging in, and the server takes so long to respond that players should go on without it.</summary>
    internal static bool IsLoginSlow => IsConnected && !playerUpdated && Instance._loginStartTime is { } startTime
        && Instance.GetSecondsWithoutData(since: startTime) >= MaxLoginWaitSeconds;

    /// <inheritdoc cref="ServerLogin.IsPlayerAuthed"/>
    public static bool IsPlayerAuthed => Instance._login.IsPlayerAuthed;

    /// <inheritdoc cref="PlayerDataUpdate.IsCompleted"/>
    public static bool playerUpdated => Instance._playerDataUpdate.IsCompleted;

    /// <inheritdoc cref="ServerLogin.NewUserRegistered"/>
    public static bool NewUserRegistered => Instance._login.NewUserRegistered;

    /// <inheritdoc cref="ServerLogin.UserResetDetected"/>
    public static string UserResetDetected => Instance._login.UserResetDetected;

    /// <inheritdoc cref="ServerLogin.UsesConsentManagement"/>
    public static bool useCMP => Instance._login.UsesConsentManagement;

    /// <inheritdoc cref="ServerLogin.HasSimulatedPlayers"/>
    public static bool HasSimulatedPlayers => Instance._login.HasSimulatedPlayers;

    /// <inheritdoc cref="ServerLogin.IsGameUpdateRequired"/>
    public static bool IsGameUpdateRequired => Instance._login.IsGameUpdateRequired;

    /// <summary>
    /// True if an announcement from the server requires the game to stay offline. No connection is opened until the program restarts.
    /// </summary>
    public static bool StayOffline { get; set; }

    private bool IsServerBusy => webSocketManager.Fault == ConnectionFault.Busy;

    public static Signal OnGameGotDisconnected { get; } = new();

    /// <summary>
    /// Connects and logs in. If an attempt is already running, waits for its result instead. Ends early if the server is slow; the login then continues
    /// in the background.
    /// </summary>
    /// <param name="connectionCallback">Called with the result, but never if <see cref="StayOffline"/> is set.</param>
    /// <param name="connectTimeoutSeconds">Seconds to wait for the connection to open.</param>
    /// <param name="needsPlayerData">Whether to wait until the login has ended, even if the server is slow.</param>
    public static IEnumerator<Wait> InitializeAsync(Action<ConnectionStatus>? connectionCallback = null, float connectTimeoutSeconds = 5,
        bool needsPlayerData = false)
    {
        if (StayOffline)
        {
            Trace("[APIManager] StayOffline is true, we don't initialize API");
            yield return Wait.NextFrame;
            yield break;
        }
        var attempt = Instance._initializeHandle;
        if (attempt.IsRunning)
            Trace("[APIManager] InitializeAsync Aborted, already running");
        else
            attempt.Run(() => Instance.Connect(connectTimeoutSeconds));
        yield return Wait.Until(() => !attempt.IsRunning || (IsLoginSlow && !needsPlayerData));
        connectionCallback?.Invoke(Instance.GetConnectionStatus());
    }

    private ConnectionStatus GetConnectionStatus()
    {
        var fault = webSocketManager.Fault;
        if (IsConnected)
            fault = IsLoginSlow ? ConnectionFault.Busy : ConnectionFault.None;
        return new ConnectionStatus(IsConnected, IsPlayerAuthed, _login.UpdateType, _apiError, fault);
    }

    private IEnumerator<Wait> Connect(float connectTimeoutSeconds)
    {
        _loginStartTime = null;
        _login.Reset();
        _playerDataUpdate.HandleConnectionChange();
        _apiError = E_APIError.none;
        // Drop unprocessed messages from the previous connection. Stored requests whose responses are dropped will be sent again.
        _playerDataUpdate.DiscardDelayedMessages();
        ProcessedRequests.StopResending();
        webSocketManager.Initialize(connectTimeoutSeconds, MessageReceivedHandler, WebSocketErrorHandler, WebSocketCloseHandler);
        yield return Wait.Until(() => webSocketManager.Status != ConnectionState.Connecting);
        if (!IsConnected)
        {
            Trace("[APIManager][_internal_initialize_async] NOT CONNECTED");
            // The server is unreachable instead of slow, so players shouldn't wait longer than usual for the next attempts.
            _login.ResponseSeconds = 0;
            if (IsServerBusy)
                _reconnectTask.Run(ReconnectLater);
            yield break;
        }

        _loginStartTime = App.Clock.ElapsedSeconds;
        var loginTimeout = App.Tasks.RunDelayed(LoginTimeoutSeconds, CloseConnection);
        yield return Wait.For(_login.C_LogIn());
        loginTimeout.Kill();
        if (_login.UpdateType == E_UpdateType.Forced)
            // An outdated game doesn't load the player's data. Close the connection, otherwise pending requests would wait for that data for ever.
            CloseConnection();
        if (!IsConnected)
        {
            if (IsServerBusy && !DataManager.Instance.IsPlayerRegistered)
                _reconnectTask.Run(ReconnectLater);
            yield break;
        }

        _reconnectDelaySeconds = MinReconnectDelaySeconds;
        yield return Wait.For(InternalQueueProcessing());
        Trace($"[APIManager][_internal_initialize_async] CONNECTED {IsConnected} AUTHED {IsPlayerAuthed}");
    }

    /// <summary>
    /// Connects again later, if the server was slow or full, e.g. just after its restart. Otherwise a new player would stay unregistered until the
    /// next request.
    /// </summary>
    private IEnumerator<Wait> ReconnectLater()
    {
        // The random part prevents all clients from connecting again at the same time.
        yield return Wait.Seconds(_reconnectDelaySeconds * (1 + App.Random.Fraction));
        _reconnectDelaySeconds = Math.Min(2 * _reconnectDelaySeconds, MaxReconnectDelaySeconds);
        if (!IsConnected)
            yield return Wait.For(InitializeAsync());
    }

    /// <summary>Closes the connection. The next request that needs one opens it again.</summary>
    public static void CloseConnection() => Instance.webSocketManager.CloseManuallySocketConnection();

    /// <summary>
    /// Closes the connection and discards all pending responses, because the game changes to another account. A late response for the previous account
    /// could have the same id as a new request.
    /// </summary>
    internal static void CloseConnectionAndDiscardResponses()
    {
        Instance._immediateRequests.Discard();
        Instance._playerDataUpdate.DiscardDelayedMessages();
        CloseConnection();
    }

    public static void WebSocketErrorHandler(string reason)
    {
        Trace($"Reason {reason}");
        Instance.ClosedConnectionActions();
    }

    public static void WebSocketCloseHandler(ushort code, string message)
    {
        Trace($"Code {code} Message {message}");
        Instance.ClosedConnectionActions();
    }

    /// <summary>Fails all requests that the player is waiting for. The stored requests are sent again on the next connection.</summary>
    internal void ClosedConnectionActions()
    {
        _modules.ClearImmediateReceivers();
        _login.IsPlayerAuthed = false;
        _playerDataUpdate.HandleConnectionChange();
        _immediateRequests.FailAll();
        OnGameGotDisconnected.Raise();
        _apiError = E_APIError.none;
    }

    /// <summary>Saves the id of the registered user. If all copies of the credentials are lost, <see cref="UserResetDetected"/> contains this id.</summary>
    public static void SetRegisteredCredentialsFlag(string userId) => Instance.App.Preferences.Set(PLAYER_ALREADY_REGISTERED_FLAG, userId);
}
