using Morvane.Engine;

namespace Morvane.Player;

// Opens and closes the connection. If the connection is lost, the next request that needs it connects again.
public sealed partial class APIManager
{
    /// <summary>
    /// Seconds after which an unfinished login is cancelled. The timeout for responses isn't enough, as any message from the server cancels that timeout.
    /// </summary>
    private const float LoginTimeoutSeconds = 10;

    /// <summary>
    /// Minimum delay before the first attempt to reconnect to a busy server. The minimum doubles with each further attempt. The actual delay is random,
    /// and up to twice as long.
    /// </summary>
    private const float MinReconnectDelaySeconds = 10;

    /// <summary>Maximum delay before an attempt to reconnect, without the random part that <see cref="ReconnectLater"/> adds.</summary>
    private const float MaxReconnectDelaySeconds = 160;

    internal WebSocketManager webSocketManager = null!;

    /// <summary>The current attempt to connect and log in.</summary>
    private readonly TaskSlot _initializeHandle = new(MorvaneGame.App);

    private readonly TaskSlot _reconnectTask = new(MorvaneGame.App);
    private float _reconnectDelaySeconds = MinReconnectDelaySeconds;

    public static bool IsConnected => Instance.webSocketManager.IsOpen;

    /// <summary>
    /// True if an announcement from the server requires the game to stay offline. No connection is opened until the program restarts.
    /// </summary>
    public static bool StayOffline { get; set; }

    private bool IsServerBusy => webSocketManager.Fault == ConnectionFault.Busy;

    public static Signal OnGameGotDisconnected { get; } = new();

    /// <summary>Connects and logs in. If an attempt is already running, waits for its result instead.</summary>
    /// <param name="connectionCallback">Called with the result, but never if <see cref="StayOffline"/> is set.</param>
    /// <param name="connectTimeoutSeconds">Seconds to wait for the connection to open.</param>
    public static IEnumerator<Wait> InitializeAsync(Action<ConnectionStatus>? connectionCallback = null, float connectTimeoutSeconds = 5)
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
        yield return Wait.Until(() => !attempt.IsRunning);
        connectionCallback?.Invoke(Instance.GetConnectionStatus());
    }

    private ConnectionStatus GetConnectionStatus()
    {
        var fault = IsConnected ? ConnectionFault.None : webSocketManager.Fault;
        return new ConnectionStatus(IsConnected, IsPlayerAuthed, _updateType, _apiError, fault);
    }

    private IEnumerator<Wait> Connect(float connectTimeoutSeconds)
    {
        ResetLoginState();
        // Drop unprocessed messages from the previous connection. Stored requests whose responses are dropped will be sent again.
        _delayedMessages.Clear();
        ProcessedRequests.StopResending();
        webSocketManager.Initialize(connectTimeoutSeconds, MessageReceivedHandler, WebSocketErrorHandler, WebSocketCloseHandler);
        yield return Wait.Until(() => webSocketManager.Status != ConnectionState.Connecting);
        if (!IsConnected)
        {
            Trace("[APIManager][_internal_initialize_async] NOT CONNECTED");
            if (IsServerBusy)
                _reconnectTask.Run(ReconnectLater);
            yield break;
        }

        var loginTimeout = App.Tasks.RunDelayed(LoginTimeoutSeconds, CloseConnection);
        yield return Wait.For(LogIn());
        loginTimeout.Kill();
        if (IsGameUpdateRequired)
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
        Instance._delayedMessages.Clear();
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
        IsPlayerAuthed = false;
        playerUpdated = false;
        _immediateRequests.FailAll();
        OnGameGotDisconnected.Raise();
        _apiError = E_APIError.none;
    }
}
