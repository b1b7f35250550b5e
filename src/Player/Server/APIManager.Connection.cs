using System.Globalization;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Connection and login. If the connection is lost, the next request that needs it connects again.
public sealed partial class APIManager
{
    public const string PLAYER_ALREADY_REGISTERED_FLAG = "player_alredy_registered_flag";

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
    private float _reconnectDelaySeconds = MinReconnectDelaySeconds;

    internal WebSocketManager webSocketManager = null!;

    private TaskSlot _initializeHandle = null!, _reconnectTask = null!;
    private bool _authResponseReceived;
    private E_UpdateType _updateType;
    private E_APIError _apiError;

    public static Signal OnGameGotDisconnected { get; } = new();

    public static bool IsConnected => Instance.webSocketManager.IsOpen;

    /// <summary>True once the server has accepted the player's credentials on this connection.</summary>
    public static bool IsPlayerAuthed { get; private set; }

    /// <summary>True once the game has processed the player's data, which the server sends after the login.</summary>
    public static bool playerUpdated { get; private set; }

    /// <summary>True if a new player was registered on this connection.</summary>
    public static bool NewUserRegistered { get; private set; }

    /// <summary>
    /// Id of the previous user, if a new one had to be registered because all copies of the credentials were lost. Otherwise empty.
    /// </summary>
    public static string UserResetDetected { get; private set; } = "";

    /// <summary>True if the server wants the player to be asked for consent to data processing.</summary>
    public static bool useCMP { get; private set; }

    /// <summary>True if some of the other players are simulated by the server.</summary>
    public static bool HasSimulatedPlayers { get; private set; } = true;

    /// <summary>True if the server rejects this version of the game.</summary>
    public static bool IsGameUpdateRequired => Instance._updateType == E_UpdateType.Forced;

    /// <summary>
    /// True if an announcement from the server requires the game to stay offline. No connection is opened until the program restarts.
    /// </summary>
    public static bool StayOffline { get; set; }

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
        connectionCallback?.Invoke(new ConnectionStatus(IsConnected, IsPlayerAuthed, Instance._updateType, Instance._apiError,
            IsConnected ? ConnectionFault.None : Instance.webSocketManager.Fault));
    }

    private IEnumerator<Wait> Connect(float connectTimeoutSeconds)
    {
        IsPlayerAuthed = false;
        playerUpdated = false;
        NewUserRegistered = false;
        _updateType = E_UpdateType.None;
        _apiError = E_APIError.none;
        // Drop unprocessed messages from the previous connection. Stored requests whose responses are dropped will be sent again.
        _delayedMessages.Clear();
        _isResending = false;
        webSocketManager.Initialize(connectTimeoutSeconds, MessageReceivedHandler, WebSocketErrorHandler, WebSocketCloseHandler);
        yield return Wait.Until(() => webSocketManager.Status != ConnectionState.Connecting);
        if (!IsConnected)
        {
            Trace("[APIManager][_internal_initialize_async] NOT CONNECTED");
            if (webSocketManager.Fault == ConnectionFault.Busy)
                _reconnectTask.Run(ReconnectLater);
            yield break;
        }

        var login = App.Tasks.RunDelayed(LoginTimeoutSeconds, CloseConnection);
        yield return Wait.For(LogIn());
        login.Kill();
        if (IsGameUpdateRequired)
            // An outdated game doesn't load the player's data. Close the connection, otherwise pending requests would wait for that data for ever.
            CloseConnection();
        if (!IsConnected)
        {
            if (webSocketManager.Fault == ConnectionFault.Busy && !DataManager.Instance.IsPlayerRegistered)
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

    private IEnumerator<Wait> LogIn()
    {
        var player = DataManager.Instance;
        yield return Wait.For(player.C_LoadPlayerCredentials());
        if (!player.IsPlayerRegistered)
        {
            UserResetDetected = App.Preferences.GetText(PLAYER_ALREADY_REGISTERED_FLAG);
            Log.Breadcrumb($"[APIManager][_internal_initialize_async][NEW_REGISTER] " +
                $"Player has credentials? {player.PlayerCredentialsExists} Previously registered user {UserResetDetected}");
            SendLoginRequest("user_register", new()
            {
                ["platform"] = System.Runtime.InteropServices.RuntimeInformation.OSDescription,
                ["device_id"] = DeviceId,
                ["language"] = LocalizationManager.currentLanguageType.GetDescription(),
                ["app_version"] = MorvaneGame.Version,
            });
            yield return Wait.Until(() => !IsConnected || player.IsPlayerRegistered);
            if (!IsConnected)
                yield break;
        }
        Trace($"[APIManager][UserAuth] Authing user {player.UserId}...");
        _authResponseReceived = false;
        SendLoginRequest("user_auth", new()
        {
            ["user_id"] = player.UserId, ["access_token"] = player.AccessToken, ["device_id"] = DeviceId, ["app_version"] = MorvaneGame.Version,
        });
        yield return Wait.Until(() => !IsConnected || _authResponseReceived);
    }

    private string DeviceId => MorvaneGame.Settings.GetDeviceId(App.Device.Id);

    /// <summary>Sends a request that is part of the login. Its id is always -1.</summary>
    private void SendLoginRequest(string request, OrderedDictionary<string, string?> parameters) =>
        webSocketManager.Send(new WssRequest(request, -1, parameters).RequestMessage);

    private static void RegisterNewUserCallback(JsonData response)
    {
        var id = response["user_id"].Text;
        var token = response["access_token"].Text;
        var game = GameManager.Instance;
        Trace($"{id}");
        if (id.Length > 0 && token.Length > 0)
        {
            SetRegisteredCredentialsFlag(id);
            DataManager.Instance.SavePlayerCredentials(id, token);
            NewUserRegistered = true;
        }
        game.SaveRecoverableAccount(response);
    }

    private static void UserAuthCallback(JsonData response)
    {
        IsPlayerAuthed = Instance._authResponseReceived = true;
        Instance._apiError = E_APIError.none;
        Instance.App.Preferences.Set(ReachedServerKey, MorvaneGame.Settings.ServerAddress);
        Instance._updateType = response["update_available"].Int == 1 ? E_UpdateType.NotForced : E_UpdateType.None;
        useCMP = response["cmp"].Int == 1;
        if (response["cmp"].Exists)
            Settings.CMPValueOn1 = useCMP;
        if (response["cmp_personalized"].Exists)
            Settings.CMPPersonalized = response["cmp_personalized"].Int == 1;
        Instance._lastProcessedSignaturesText = response["last_told"].Exists ? response["last_told"].Text : null;
        HasSimulatedPlayers = response["simulated_people"] is not { Exists: true, Int: 0 };
        Accounts.CanSignIn = response["sign_in"] is not { Exists: true, Int: 0 };
        Accounts.DeletionDay = DateTime.TryParseExact(response["deletion_planned"].Text, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None,
            out var day) ? day : null;
        if (response["anrtool"].Int == 1)
        {
            Log.Breadcrumb("ANRTool is enabled");
            ANRVigilor.Instance?.Initialize();
        }
        // Apply the player's consent before their data is received, as the data may contain events to log.
        FirebaseManager.Instance?.UpdateConsentFlags(Settings.CanCollectData);
    }

    /// <summary>
    /// Requests the deletion of the newly registered account, because the player continues with an older one that was found for this machine. The
    /// game then restarts.
    /// </summary>
    /// <param name="callback">Replaces the current account with the older one. Called before the restart, even if the server doesn't answer.</param>
    public static void RemoveOldUser(Action callback)
    {
        Instance._switchToFoundAccount = callback;
        Instance.webSocketManager.Send(BuildRequest(SwitchToFoundAccountRequest).RequestMessage);
        IsPlayerAuthed = false;
    }

    /// <summary>Closes the connection. The next request that needs one opens it again.</summary>
    public static void CloseConnection() => Instance.webSocketManager.CloseManuallySocketConnection();

    /// <summary>
    /// Closes the connection and discards all pending responses, because the game changes to another account. A late response for the previous account
    /// could have the same id as a new request.
    /// </summary>
    internal static void CloseConnectionAndDiscardResponses()
    {
        Instance._pendingRequests.Clear();
        Instance._delayedMessages.Clear();
        CloseConnection();
    }

    public static void WebSocketErrorHandler(string reason)
    {
        Trace($"Reason {reason}");
        ClosedConnectionActions();
    }

    public static void WebSocketCloseHandler(ushort code, string message)
    {
        Trace($"Code {code} Message {message}");
        ClosedConnectionActions();
    }

    private static void ClosedConnectionActions()
    {
        foreach (var module in Instance._modules)
            module.ClearImmediateReceivers();
        IsPlayerAuthed = playerUpdated = false;
        Instance.FailPendingRequests();
        OnGameGotDisconnected.Raise();
        Instance._apiError = E_APIError.none;
    }

    /// <summary>Saves the id of the registered user. If all copies of the credentials are lost, <see cref="UserResetDetected"/> contains this id.</summary>
    public static void SetRegisteredCredentialsFlag(string userId) => Instance.App.Preferences.Set(PLAYER_ALREADY_REGISTERED_FLAG, userId);
}
