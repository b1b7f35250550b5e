using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Says hello to the server when nothing else was said for a while: it would hang up.</summary>
public sealed class PreventDiconnectionManager : Behaviour, IAppEvents
{
    private const int SEND_HELLO_TIME = 180;

    /// <summary>Seconds between two tries to reach the server again when the player waits for what he has paid for.</summary>
    private const int WhileOwed = 10;

    private int _sendHelloTimer = SEND_HELLO_TIME;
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
        if (HasSlept() && MorvaneGame.Settings.HasServer && APIManager.IsConnected)
        {
            APIManager.CloseConnection();
            _sendHelloTimer = 0;
        }
        var isOwed = !APIManager.IsPlayerAuthed && Shop.PaidOrders.All.Count > 0;
        if (--_sendHelloTimer > (isOwed ? SEND_HELLO_TIME - WhileOwed : 0))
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
