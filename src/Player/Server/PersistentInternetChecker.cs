using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Reconnects to a remote server as soon as the machine has a network again.</summary>
public sealed class PersistentInternetChecker : Behaviour
{
    private const float BetweenLooks = 2;

    private Reachability _currentNetworkReachability;

    /// <summary>Returns how the machine is connected. Tests can replace it.</summary>
    internal Func<Reachability>? Network { get; set; }

    protected override void OnStart()
    {
        Network ??= () => App.Device.Network;
        _currentNetworkReachability = Network();
        Run(LookNowAndThen());
    }

    private IEnumerator<Wait> LookNowAndThen()
    {
        while (true)
        {
            yield return Wait.Seconds(BetweenLooks);
            IPChecker();
        }
    }

    private void IPChecker()
    {
        var now = Network!();
        if ((now == Reachability.None) == (_currentNetworkReachability == Reachability.None))
            return;
        _currentNetworkReachability = now;
        Log.Debug($"[PersistentInternetChecker][CHANGED_REACHABILITY] {now}");
        if (now != Reachability.None)
            APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false);
    }
}
