using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Sends a "hello" if nothing else was sent for a while, as servers may close idle connections. A "hello" also restores a lost connection.
/// </summary>
public sealed class PreventDiconnectionManager : Behaviour, IAppEvents
{
    /// <summary>Seconds without a request after which the game sends a "hello".</summary>
    private const int SEND_HELLO_TIME = 180;

    /// <summary>
    /// Seconds between attempts to reconnect while the player waits for a paid order, or while the machine searches for its network after sleep.
    /// </summary>
    private const int ReconnectIntervalSeconds = 10;

    /// <summary>Seconds that a machine may need to find its network after sleep.</summary>
    private const int WakeUpSeconds = 60;

    private int _sendHelloTimer = SEND_HELLO_TIME, _wakeUpTimer;
    private DateTime? _lastTickTime;

    protected override void OnEnabled()
    {
        Listen(GameManager.TimerTicked, UpdateTimers);
        Listen(WebSocketManager.onServerCallSent, ApiCallWasMade);
    }

    /// <summary>
    /// Resets the time of the last tick, so that time in the background isn't mistaken for sleep of the machine. <c>SoftHardCloseManager</c> handles the
    /// return from the background.
    /// </summary>
    public void OnAppResumed() => _lastTickTime = null;

    private void UpdateTimers()
    {
        _wakeUpTimer--;
        if (HasSystemSlept() && MorvaneGame.Settings.HasRemoteServer)
        {
            // Some operating systems have already closed the connection by now.
            if (APIManager.IsConnected)
                APIManager.CloseConnection();
            (_sendHelloTimer, _wakeUpTimer) = (0, WakeUpSeconds);
        }
        var needsFastReconnect = !APIManager.IsPlayerAuthed && (_wakeUpTimer > 0 || Shop.PaidOrders.All.Count > 0);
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
        var (last, now) = (_lastTickTime, App.Clock.UtcNow);
        _lastTickTime = now;
        return now - last > TimeSpan.FromSeconds(SEND_HELLO_TIME);
    }

    private void ApiCallWasMade() => _sendHelloTimer = SEND_HELLO_TIME;
}
