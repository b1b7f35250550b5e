using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Reconnects to a remote server as soon as the machine has a network again.</summary>
public sealed class PersistentInternetChecker : Behaviour
{
    /// <summary>Seconds between two checks.</summary>
    private const float CheckIntervalSeconds = 2;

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
        var now = ReachabilityProvider!();
        if ((now == Reachability.None) == (_currentNetworkReachability == Reachability.None))
            return;
        _currentNetworkReachability = now;
        Log.Debug($"[PersistentInternetChecker][CHANGED_REACHABILITY] {now}");
        if (now != Reachability.None)
            APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false);
    }
}
