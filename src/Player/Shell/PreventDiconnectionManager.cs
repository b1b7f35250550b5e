using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Sends a "hello" if nothing else was sent for a while, as servers may close idle connections. A "hello" also restores a lost connection.
/// </summary>
public sealed class PreventDiconnectionManager : Behaviour, IAppEvents
{
    /// <summary>Seconds without a request after which the game sends a "hello".</summary>
    private const int SEND_HELLO_TIME = 180;

    /// <summary>Seconds between attempts to reconnect while the player waits for a paid order, or just after the machine has slept.</summary>
    private const int ReconnectIntervalSeconds = 10;

    /// <summary>Maximum number of seconds that a machine needs to get back online after sleep.</summary>
    private const int MaxNetworkRecoverySeconds = 60;

    private int _sendHelloTimer = SEND_HELLO_TIME, _networkRecoveryTimer;
    private DateTime? _lastTickTime;

    protected override void OnEnabled()
    {
        Listen(GameManager.TimerTicked, UpdateTimers);
        Listen(WebSocketManager.onServerCallSent, ApiCallWasMade);
    }

    /// <summary>
    /// Ignores the time in the background, otherwise the machine would seem to have slept. <c>SoftHardCloseManager</c> handles the return from the
    /// background.
    /// </summary>
    public void OnAppResumed() => _lastTickTime = null;

    private void UpdateTimers()
    {
        _networkRecoveryTimer--;
        if (HasSystemSlept() && MorvaneGame.Settings.HasRemoteServer)
        {
            // Some operating systems close the connection themselves when the machine sleeps.
            if (APIManager.IsConnected)
                APIManager.CloseConnection();
            _sendHelloTimer = 0;
            _networkRecoveryTimer = MaxNetworkRecoverySeconds;
        }
        var needsFastReconnect = !APIManager.IsPlayerAuthed && (_networkRecoveryTimer > 0 || Shop.PaidOrders.All.Count > 0);
        if (--_sendHelloTimer > (needsFastReconnect ? SEND_HELLO_TIME - ReconnectIntervalSeconds : 0))
            return;
        Log.Debug("[PreventDisconnectManager] SENT HELLO TO SERVER");
        APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false);
        _sendHelloTimer = SEND_HELLO_TIME;
    }

    /// <summary>
    /// Whether the machine has slept while the game was open. This breaks the connection, so the next request would fail, and the player would see a
    /// message that they are offline.
    /// </summary>
    private bool HasSystemSlept()
    {
        var last = _lastTickTime;
        var now = App.Clock.UtcNow;
        _lastTickTime = now;
        return now - last > TimeSpan.FromSeconds(SEND_HELLO_TIME);
    }

    private void ApiCallWasMade() => _sendHelloTimer = SEND_HELLO_TIME;
}
