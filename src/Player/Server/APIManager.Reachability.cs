using Morvane.Engine;
using Morvane.Base;

namespace Morvane.Player;

// Whether the server is there. To ask is also the way back to it.
public sealed partial class APIManager
{
    private const string Hello = "hello";

    private APIResponseReceiver? _customInternetCheckerCallback;

    /// <summary>Whether all buttons have to wait for an answer.</summary>
    public static Signal<bool> PlayerWaits { get; } = new();

    /// <summary>For whoever took them from the player until an answer.</summary>
    internal static void GiveButtonsBack() => PlayerWaits.Raise(false);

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
            PlayerWaits.Raise(true);
        Log.Breadcrumb("We send hello api to check connection...");
        InternetRequiredRequestAndSend(Hello, null, waitingTime, () =>
        {
            Log.Breadcrumb("NO CONNECTED: Hello api response was not received");
            PlayerWaits.Raise(false);
            noConnectedCallback?.Invoke();
        }, showNoInternetPopup);
    }

    private static void InternetCheckerCallback(JsonData answer)
    {
        Log.Breadcrumb("CONNECTED: Hello API response received");
        PlayerWaits.Raise(false);
        var callback = Instance._customInternetCheckerCallback;
        Instance._customInternetCheckerCallback = null;
        callback?.Invoke(answer);
    }
}
