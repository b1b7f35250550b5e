using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// Whether the server can be reached. Nobody keeps the connection up: who needs it opens it.
public sealed partial class APIManager
{
    public const string PLAYER_ALREADY_REGISTERED_FLAG = "player_alredy_registered_flag";
    private const string Hello = "hello";

    private APIResponseReceiver? _customInternetCheckerCallback;

    internal WebSocketManager webSocketManager = new();

    public static event Action? OnGameGotDisconnected;

    /// <summary>Whether all buttons have to wait for an answer.</summary>
    public static event Action<bool>? PlayerWaits;

    /// <summary>For whoever took them from the player until an answer.</summary>
    internal static void GiveButtonsBack() => PlayerWaits?.Invoke(false);

    public static bool IsConnected => Instance.webSocketManager.IsOpen;

    /// <summary>The server has accepted the player's credentials on this connection.</summary>
    public static bool IsPlayerAuthed => false;

    /// <summary>Since the login the server has told what it knows of the player, and all stores have taken it.</summary>
    public static bool playerUpdated { get; private set; }

    /// <summary>Connects and logs in, or finds that this can't be done now. It never ends in the frame in which it began.</summary>
    /// <param name="connectionCallback">Hears how it ended.</param>
    /// <param name="toleranceTime">Seconds that the server has to open the door.</param>
    public static IEnumerator<Wait> InitializeAsync(Action<ConnectionStatus>? connectionCallback = null, float toleranceTime = 5)
    {
        Trace($"[APIManager][InitializeAsync] There is no server to connect to within {toleranceTime} seconds");
        yield return Wait.Frame;
        connectionCallback?.Invoke(new ConnectionStatus(IsConnected, IsPlayerAuthed, E_UpdateType.None));
    }

    /// <summary>The next request that needs the connection opens it again.</summary>
    public static void CloseConnection()
    {
        Instance.webSocketManager.Close();
        ClosedConnectionActions();
    }

    private static void ClosedConnectionActions()
    {
        foreach (var module in Instance._modules)
            module.ClearImmediateReceivers();
        Instance._customInternetCheckerCallback = null;
        playerUpdated = false;
        OnGameGotDisconnected?.Invoke();
    }

    /// <summary>Asks the server whether it is there.</summary>
    /// <param name="connectedCallback">Takes its answer, unless somebody else asks meanwhile.</param>
    /// <param name="noConnectedCallback">There is none.</param>
    /// <param name="showNoInternetPopup">Whether the player is told so.</param>
    /// <param name="disableCanvasInteraction">Whether all buttons wait for the answer.</param>
    /// <param name="waitingTime">In seconds.</param>
    public static void InternetChecker(APIResponseReceiver? connectedCallback = null, Action? noConnectedCallback = null,
        bool showNoInternetPopup = true, bool disableCanvasInteraction = true, float waitingTime = 1)
    {
        Instance._customInternetCheckerCallback = connectedCallback;
        if (disableCanvasInteraction)
            PlayerWaits?.Invoke(true);
        FirebaseManager.CrashlyticsLog("[APIManager][InternetChecker] We send hello api to check connection...");
        InternetRequiredRequestAndSend(Hello, null, waitingTime, () =>
        {
            FirebaseManager.CrashlyticsLog("[APIManager][InternetChecker] NO CONNECTED: Hello api response was not received");
            PlayerWaits?.Invoke(false);
            noConnectedCallback?.Invoke();
        }, showNoInternetPopup);
    }

    private static void InternetCheckerCallback(Data answer)
    {
        FirebaseManager.CrashlyticsLog("[APIManager][InternetCheckerCallback] CONNECTED: Hello API response received");
        PlayerWaits?.Invoke(false);
        var callback = Instance._customInternetCheckerCallback;
        Instance._customInternetCheckerCallback = null;
        callback?.Invoke(answer);
    }

    /// <summary>Remembers who was registered here last, for the case that all copies of the credentials are lost.</summary>
    public static void SetRegisteredCredentialsFlag(string userId) => Instance.App.Preferences.Set(PLAYER_ALREADY_REGISTERED_FLAG, userId);
}
