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
    /// Seconds between attempts to reconnect while the player waits for a paid order, is in their club or looks at the objectives, or just after the
    /// machine has slept.
    /// </summary>
    private const int ReconnectIntervalSeconds = 10;

    /// <summary>Maximum number of seconds that a machine needs to get back online after sleep.</summary>
    private const int MaxNetworkRecoverySeconds = 60;

    /// <summary>Seconds until the next "hello", if no request is sent before and no fast reconnect is needed.</summary>
    private int _sendHelloTimer = SEND_HELLO_TIME;

    /// <summary>Counts down while the machine may need time to get back online after sleep. 0 or less otherwise.</summary>
    private int _networkRecoveryTimer;

    /// <summary>Time of the last call of <see cref="UpdateTimers"/>. Null after the start, and after a stay in the background.</summary>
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
        _sendHelloTimer--;
        _networkRecoveryTimer--;
        var now = App.Clock.UtcNow;
        var hasSystemSlept = now - _lastTickTime > TimeSpan.FromSeconds(SEND_HELLO_TIME);
        _lastTickTime = now;
        if (hasSystemSlept && MorvaneGame.Settings.HasRemoteServer)
        {
            ReconnectAfterSleep();
            return;
        }
        // Without a connection, the club's chat doesn't receive what others write, and the objectives of a new week can't be loaded.
        var isOnlineScreenOpen = GameManager.CurrentGameState is E_CurrentGameState.clubOverview or E_CurrentGameState.weekly_objectives;
        var needsFastReconnect = !APIManager.IsPlayerAuthed && (isOnlineScreenOpen || _networkRecoveryTimer > 0 || Shop.PaidOrders.All.Count > 0);
        var helloInterval = needsFastReconnect ? ReconnectIntervalSeconds : SEND_HELLO_TIME;
        var secondsSinceLastRequest = SEND_HELLO_TIME - _sendHelloTimer;
        if (secondsSinceLastRequest >= helloInterval)
            SendHello();
    }

    /// <summary>
    /// Called if the machine has slept while the game was open. Sleep breaks the connection, so the next request of the player would fail, with a message
    /// that they are offline.
    /// </summary>
    private void ReconnectAfterSleep()
    {
        // Some operating systems close the connection themselves when the machine sleeps.
        if (APIManager.IsConnected)
            APIManager.CloseConnection();
        _networkRecoveryTimer = MaxNetworkRecoverySeconds;
        SendHello();
    }

    private void SendHello()
    {
        Log.Debug("[PreventDisconnectManager] SENT HELLO TO SERVER");
        APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false);
        _sendHelloTimer = SEND_HELLO_TIME;
    }

    private void ApiCallWasMade() => _sendHelloTimer = SEND_HELLO_TIME;
}
