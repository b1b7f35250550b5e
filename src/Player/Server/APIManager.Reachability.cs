using Morvane.Engine;

namespace Morvane.Player;

// Whether the server is there. To ask is also the way back to it.
public sealed partial class APIManager
{
    private const string Hello = "hello", ReachedServer = "reached_server";

    /// <summary>
    /// Whether the player has to hear of it: he may have to mend the settings of this installation. Who has reached the same server before
    /// mostly lacks a network, or its keeper has gone to bed: both pass by themselves.
    /// </summary>
    public static bool MustBeTold(LinkFault fault) => MorvaneGame.Settings is { HasServer: true } settings && fault switch
    {
        LinkFault.None => false,
        LinkFault.Address => true,
        // It has another salt now, or another world, and doesn't know him.
        LinkFault.Refusal => true,
        // A new one has another fingerprint.
        LinkFault.Certificate when settings.ServerCertificate.Length > 0 => true,
        _ => Instance.App.Device.Network != Reachability.None && !HasReached(settings.Server),
    };

    /// <summary>Earlier versions noted no address: whom they have registered has been there.</summary>
    private static bool HasReached(string server) =>
        Instance.App.Preferences.GetText(ReachedServer, DataManager.Instance.IsPlayerRegistered ? server : "") == server;

    /// <summary>Asks the server whether it is there.</summary>
    /// <param name="connectedCallback">Takes its answer.</param>
    /// <param name="noConnectedCallback">There is none.</param>
    /// <param name="showNoInternetPopup">Whether the player is told so.</param>
    /// <param name="disableCanvasInteraction">Whether all buttons wait for the answer.</param>
    /// <param name="waitingTime">In seconds.</param>
    public static void InternetChecker(APIResponseReceiver? connectedCallback = null, Action? noConnectedCallback = null,
        bool showNoInternetPopup = true, bool disableCanvasInteraction = true, float waitingTime = 1)
    {
        Log.Breadcrumb("We send hello api to check connection...");
        var giveUp = NoAnswer(noConnectedCallback, showNoInternetPopup);
        Instance.App.Tasks.Run(Instance.SendNow(Hello, null, waitingTime, new(Unheard)
        {
            Hold = disableCanvasInteraction ? Gate.Hold(Hello) : null,
            Answer = answer =>
            {
                Log.Breadcrumb("CONNECTED: Hello API response received");
                connectedCallback?.Invoke(answer);
            },
        }));

        void Unheard()
        {
            Log.Breadcrumb("NO CONNECTED: Hello api response was not received");
            giveUp();
        }
    }
}
