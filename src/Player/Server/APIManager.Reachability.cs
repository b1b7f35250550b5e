using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// Checks whether the server can be reached. The check also restores a lost connection.
public sealed partial class APIManager
{
    private const string HelloRequest = "hello", ReachedServerKey = "reached_server";

    /// <summary>
    /// Whether to inform the player about a connection fault. This is only useful if the server settings may be wrong. If the game has reached the
    /// same server before, the fault is probably temporary, e.g. because the server is switched off.
    /// </summary>
    public static bool ShouldReportFault(ConnectionFault fault)
    {
        var settings = MorvaneGame.Settings;
        if (!settings.HasRemoteServer)
            return false;
        return fault switch
        {
            ConnectionFault.None => false,
            ConnectionFault.InvalidAddress => true,
            // Probably, the server's salt or database was replaced, so it no longer accepts this player.
            ConnectionFault.Rejected => true,
            // The settings still contain the fingerprint of an old certificate.
            ConnectionFault.UntrustedCertificate when settings.ServerCertificate.Length > 0 => true,
            _ => Instance.App.Device.NetworkReachability != Reachability.None && !HasReachedServer(settings.ServerAddress),
        };
    }

    /// <summary>Whether this is the server that the game last reached.</summary>
    private static bool HasReachedServer(string server)
    {
        // Earlier versions of the game didn't store the address. If it is missing, assume that a registered player has reached this server.
        var defaultServer = DataManager.Instance.IsPlayerRegistered ? server : "";
        return Instance.App.Preferences.GetText(ReachedServerKey, defaultServer) == server;
    }

    /// <summary>Checks whether the server answers, and connects first if necessary.</summary>
    /// <param name="disableCanvasInteraction">Whether to disable all buttons during the check.</param>
    /// <param name="timeoutSeconds">Timeout in seconds.</param>
    public static void InternetChecker(APIResponseReceiver? connectedCallback = null, Action? noConnectedCallback = null,
        bool showNoInternetPopup = true, bool disableCanvasInteraction = true, float timeoutSeconds = 1)
    {
        Log.Breadcrumb("Sending hello to check the connection");
        var onNoResponse = CreateNoResponseCallback(noConnectedCallback, showNoInternetPopup);
        var hello = new ImmediateRequest(OnTimeout)
        {
            ButtonLockHold = disableCanvasInteraction ? ButtonLock.Hold(HelloRequest) : null,
            OnResponse = OnConnected,
        };
        Instance.App.Tasks.Run(Instance.SendNow(HelloRequest, parameters: null, timeoutSeconds, hello));

        void OnConnected(JsonData response)
        {
            Log.Breadcrumb("Connected: the server has answered hello");
            connectedCallback?.Invoke(response);
        }

        void OnTimeout()
        {
            Log.Breadcrumb("Not connected: the server has not answered hello");
            onNoResponse();
        }
    }
}
