using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Says hello to the server when nothing else was said for a while: it would hang up.</summary>
public sealed class PreventDiconnectionManager : Behaviour, IAppEvents
{
    private const int SEND_HELLO_TIME = 180;

    /// <summary>
    /// Seconds between two tries to reach the server again when the player waits for what he has paid for, or has just opened his laptop: its
    /// network comes later than he does.
    /// </summary>
    private const int WhileAwaited = 10;

    /// <summary>Seconds in which a machine that has slept finds its network.</summary>
    private const int Waking = 60;

    private int _sendHelloTimer = SEND_HELLO_TIME, _waking;
    private DateTime? _lastTick;

    protected override void OnEnabled()
    {
        Hear(GameManager.TimerTicked, UpdateTimers);
        Hear(WebSocketManager.onServerCallSent, ApiCallWasMade);
    }

    /// <summary>A window that comes back is the matter of others.</summary>
    public void AppResumed() => _lastTick = null;

    private void UpdateTimers()
    {
        _waking--;
        if (HasSlept() && MorvaneGame.Settings.HasServer)
        {
            // Some systems have ended it already.
            if (APIManager.IsConnected)
                APIManager.CloseConnection();
            (_sendHelloTimer, _waking) = (0, Waking);
        }
        var isAwaited = !APIManager.IsPlayerAuthed && (_waking > 0 || Shop.PaidOrders.All.Count > 0);
        if (--_sendHelloTimer > (isAwaited ? SEND_HELLO_TIME - WhileAwaited : 0))
            return;
        Log.Debug("[PreventDisconnectManager] SENT HELLO TO SERVER");
        APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false);
        _sendHelloTimer = SEND_HELLO_TIME;
    }

    /// <summary>The machine, with the game open: the server has hung up unheard, and the next who asks it would be told that he is offline.</summary>
    private bool HasSlept()
    {
        var (last, now) = (_lastTick, App.Clock.UtcNow);
        _lastTick = now;
        return now - last > TimeSpan.FromSeconds(SEND_HELLO_TIME);
    }

    private void ApiCallWasMade() => _sendHelloTimer = SEND_HELLO_TIME;
}
