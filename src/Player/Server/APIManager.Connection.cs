using System.Globalization;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// The way to the server. Nobody keeps the connection up: who needs it opens it.
public sealed partial class APIManager
{
    public const string PLAYER_ALREADY_REGISTERED_FLAG = "player_alredy_registered_flag";

    /// <summary>Seconds for a login. A server that talks of other things would else keep the game waiting for ever.</summary>
    private const float LongestLogin = 10;

    /// <summary>Seconds until a game comes again for which the server had no time.</summary>
    private const float FirstRest = 10, LongestRest = 160;
    private float _rest = FirstRest;

    internal WebSocketManager webSocketManager = null!;

    private TaskSlot _initializeHandle = null!, _comingAgain = null!;
    private bool _authResponseReceived;
    private E_UpdateType _updateType;
    private E_APIError _apiError;

    public static Signal OnGameGotDisconnected { get; } = new();

    public static bool IsConnected => Instance.webSocketManager.IsOpen;

    /// <summary>The server has accepted the player's credentials on this connection.</summary>
    public static bool IsPlayerAuthed { get; private set; }

    /// <summary>Since the login the server has told what it knows of the player, and all stores have taken it.</summary>
    public static bool playerUpdated { get; private set; }

    /// <summary>This start has registered a new player.</summary>
    public static bool NewUserRegistered { get; private set; }

    /// <summary>Who was registered here before, though all copies of the credentials are lost; empty if nobody was.</summary>
    public static string UserResetDetected { get; private set; } = "";

    /// <summary>The server wants the player to be asked for consent.</summary>
    public static bool useCMP { get; private set; }

    /// <summary>Not all whom the player meets are real.</summary>
    public static bool HasSimulatedPeople { get; private set; } = true;

    /// <summary>The server no longer lets this version in.</summary>
    public static bool MustBeUpdated => Instance._updateType == E_UpdateType.Forced;

    /// <summary>An announcement has closed the server; until the next start nobody tries to reach it.</summary>
    public static bool StayOffline { get; set; }

    /// <summary>Connects and logs in, or finds that this can't be done now. Who asks meanwhile waits for the same attempt.</summary>
    /// <param name="connectionCallback">Hears how it ended.</param>
    /// <param name="toleranceTime">Seconds that the server has to open the door.</param>
    public static IEnumerator<Wait> InitializeAsync(Action<ConnectionStatus>? connectionCallback = null, float toleranceTime = 5)
    {
        if (StayOffline)
        {
            Trace("[APIManager] StayOffline is true, we don't initialize API");
            yield return Wait.Frame;
            yield break;
        }
        var attempt = Instance._initializeHandle;
        if (attempt.Running)
            Trace("[APIManager] InitializeAsync Aborted, already running");
        else
            attempt.Run(() => Instance.Connect(toleranceTime));
        yield return Wait.Until(() => !attempt.Running);
        connectionCallback?.Invoke(new ConnectionStatus(IsConnected, IsPlayerAuthed, Instance._updateType, Instance._apiError,
            IsConnected ? LinkFault.None : Instance.webSocketManager.Fault));
    }

    private IEnumerator<Wait> Connect(float toleranceTime)
    {
        (IsPlayerAuthed, playerUpdated, NewUserRegistered) = (false, false, false);
        (_updateType, _apiError) = (E_UpdateType.None, E_APIError.none);
        // Those requests are sent again.
        _later.Clear();
        _tellsAgain = false;
        webSocketManager.Initialize(toleranceTime, MessageReceivedHandler, WebSocketErrorHandler, WebSocketCloseHandler);
        yield return Wait.Until(() => webSocketManager.Status != LinkState.Connecting);
        if (!IsConnected)
        {
            Trace("[APIManager][_internal_initialize_async] NOT CONNECTED");
            if (webSocketManager.Fault == LinkFault.Delay)
                _comingAgain.Run(ComeAgain);
            yield break;
        }

        var login = App.Tasks.Call(LongestLogin, CloseConnection);
        yield return Wait.For(LogIn());
        login.Kill();
        if (MustBeUpdated)
            // On an open line those who ask would wait for ever.
            CloseConnection();
        if (!IsConnected)
        {
            if (webSocketManager.Fault == LinkFault.Delay && !DataManager.Instance.IsPlayerRegistered)
                _comingAgain.Run(ComeAgain);
            yield break;
        }
        _rest = FirstRest;
        yield return Wait.For(InternalQueueProcessing());
        Trace($"[APIManager][_internal_initialize_async] CONNECTED {IsConnected} AUTHED {IsPlayerAuthed}");
    }

    /// <summary>
    /// The server is full, as just after it has started again, or slow: soon it may have time. Without this, who is new there would be nobody until
    /// he had something to say.
    /// </summary>
    private IEnumerator<Wait> ComeAgain()
    {
        // Not all at once, and ever more rarely.
        yield return Wait.Seconds(_rest * (1 + App.Random.Value));
        _rest = Math.Min(2 * _rest, LongestRest);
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
            Say("user_register", new()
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
        Say("user_auth", new()
        {
            ["user_id"] = player.UserId, ["access_token"] = player.AccessToken, ["device_id"] = DeviceId, ["app_version"] = MorvaneGame.Version,
        });
        yield return Wait.Until(() => !IsConnected || _authResponseReceived);
    }

    private string DeviceId => MorvaneGame.Settings.DeviceFor(App.Device.Id);

    /// <summary>What is said before the login has no number.</summary>
    private void Say(string request, OrderedDictionary<string, string?> parameters) =>
        webSocketManager.Send(new WssRequest(request, -1, parameters).RequestMessage);

    private static void RegisterNewUserCallback(JsonData answer)
    {
        var (id, token, game) = (answer["user_id"].Text, answer["access_token"].Text, GameManager.Instance);
        Trace($"{id}");
        if (id.Length > 0 && token.Length > 0)
        {
            SetRegisteredCredentialsFlag(id);
            DataManager.Instance.SavePlayerCredentials(id, token);
            NewUserRegistered = true;
        }
        game.TakeFoundAccount(answer);
    }

    private static void UserAuthCallback(JsonData answer)
    {
        IsPlayerAuthed = Instance._authResponseReceived = true;
        Instance._apiError = E_APIError.none;
        Instance.App.Preferences.Set(ReachedServer, MorvaneGame.Settings.Server);
        Instance._updateType = answer["update_available"].Int == 1 ? E_UpdateType.NotForced : E_UpdateType.None;
        useCMP = answer["cmp"].Int == 1;
        if (answer["cmp"].Exists)
            Settings.CMPValueOn1 = useCMP;
        if (answer["cmp_personalized"].Exists)
            Settings.CMPPersonalized = answer["cmp_personalized"].Int == 1;
        Instance._lastTold = answer["last_told"].Exists ? answer["last_told"].Text : null;
        HasSimulatedPeople = answer["simulated_people"] is not { Exists: true, Int: 0 };
        Accounts.CanSignIn = answer["sign_in"] is not { Exists: true, Int: 0 };
        Accounts.DeletionDay = DateTime.TryParseExact(answer["deletion_planned"].Text, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None,
            out var day) ? day : null;
        if (answer["anrtool"].Int == 1)
        {
            Log.Breadcrumb("ANRTool is enabled");
            ANRVigilor.Instance?.Initialize();
        }
        // What comes with the player's data may be worth noting already.
        FirebaseManager.Instance?.UpdateConsentFlags(Settings.MayCollectData);
    }

    /// <summary>Gives up the account that this start has registered, for one that was found. The game starts again with it.</summary>
    /// <param name="callback">The server has forgotten the new one.</param>
    public static void RemoveOldUser(Action callback)
    {
        Instance._removeOldUserCallback = callback;
        Instance.webSocketManager.Send(Build(RecoverableAccountUsed).RequestMessage);
        IsPlayerAuthed = false;
    }

    /// <summary>The next request that needs the connection opens it again.</summary>
    public static void CloseConnection() => Instance.webSocketManager.CloseManuallySocketConnection();

    /// <summary>
    /// Another player takes over. What the server has still to say to this one is not for him: the answer could even have the number of a request that
    /// waits for its player here.
    /// </summary>
    internal static void EndConversation()
    {
        Instance._unanswered.Clear();
        Instance._later.Clear();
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
        Instance.GiveUpQuestions();
        OnGameGotDisconnected.Raise();
        Instance._apiError = E_APIError.none;
    }

    /// <summary>Remembers who was registered here last, for the case that all copies of the credentials are lost.</summary>
    public static void SetRegisteredCredentialsFlag(string userId) => Instance.App.Preferences.Set(PLAYER_ALREADY_REGISTERED_FLAG, userId);
}
