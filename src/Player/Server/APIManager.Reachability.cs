using Morvane.Engine;

namespace Morvane.Player;

// Checks whether the server can be reached. The check also restores a lost connection.
public sealed partial class APIManager
{
    private const string Hello = "hello", ReachedServer = "reached_server";

    /// <summary>
    /// Whether to inform the player about a connection fault, because the server settings may be wrong. If the same server was reached before, the
    /// fault is probably temporary: there is no network, or the server is switched off for a while.
    /// </summary>
    public static bool MustBeTold(LinkFault fault) => MorvaneGame.Settings is { HasServer: true } settings && fault switch
    {
        LinkFault.None => false,
        LinkFault.Address => true,
        // The server's salt or database has been replaced, so it rejects the player.
        LinkFault.Refusal => true,
        // The settings still contain the fingerprint of an old certificate.
        LinkFault.Certificate when settings.ServerCertificate.Length > 0 => true,
        _ => Instance.App.Device.Network != Reachability.None && !HasReached(settings.Server),
    };

    /// <summary>Earlier versions of the game didn't store the address. If the player is registered, they must have reached the server.</summary>
    private static bool HasReached(string server) =>
        Instance.App.Preferences.GetText(ReachedServer, DataManager.Instance.IsPlayerRegistered ? server : "") == server;

    /// <summary>Checks whether the server answers, and connects first if necessary.</summary>
    /// <param name="disableCanvasInteraction">Whether to disable all buttons during the check.</param>
    /// <param name="waitingTime">Timeout in seconds.</param>
    public static void InternetChecker(APIResponseReceiver? connectedCallback = null, Action? noConnectedCallback = null,
        bool showNoInternetPopup = true, bool disableCanvasInteraction = true, float waitingTime = 1)
    {
        Log.Breadcrumb("Sending hello to check the connection");
        var giveUp = NoAnswer(noConnectedCallback, showNoInternetPopup);
        Instance.App.Tasks.Run(Instance.SendNow(Hello, null, waitingTime, new(Unheard)
        {
            Hold = disableCanvasInteraction ? Gate.Hold(Hello) : null,
            Answer = answer =>
            {
                Log.Breadcrumb("Connected: the server has answered hello");
                connectedCallback?.Invoke(answer);
            },
        }));

        void Unheard()
        {
            Log.Breadcrumb("Not connected: the server has not answered hello");
            giveUp();
        }
    }
}
