using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Reconnects to a remote server as soon as the machine has a network again.</summary>
public sealed class PersistentInternetChecker : Behaviour
{
    /// <summary>Seconds between two checks.</summary>
    private const float CheckIntervalSeconds = 2;

    /// <summary>How the machine was connected when its network last appeared or disappeared.</summary>
    private Reachability _currentNetworkReachability;

    /// <summary>Returns how the machine is connected. Tests can replace it.</summary>
    internal Func<Reachability>? ReachabilityProvider { get; set; }

    protected override void OnStart()
    {
        ReachabilityProvider ??= () => App.Device.NetworkReachability;
        _currentNetworkReachability = ReachabilityProvider();
        Run(CheckPeriodically());
    }

    private IEnumerator<Wait> CheckPeriodically()
    {
        while (true)
        {
            yield return Wait.Seconds(CheckIntervalSeconds);
            IPChecker();
        }
    }

    private void IPChecker()
    {
        var reachability = ReachabilityProvider!();
        var hasNetwork = reachability != Reachability.None;
        var hadNetwork = _currentNetworkReachability != Reachability.None;
        if (hasNetwork == hadNetwork)
            return;
        _currentNetworkReachability = reachability;
        Log.Debug($"[PersistentInternetChecker][CHANGED_REACHABILITY] {reachability}");
        // The check connects to the server if necessary.
        if (hasNetwork)
            APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false);
    }
}
