using System.Net.WebSockets;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Manages the connection to the game server. A single timer closes the connection if the server is silent for too long. Messages must not be
/// logged, as they contain access tokens.
/// </summary>
/// <param name="createConnection">Creates a connection to the server that this installation uses.</param>
public sealed class WebSocketManager(App app, Func<ServerConnection> createConnection)
{
    /// <summary>Default for the number of seconds without data from the server after which the connection is closed.</summary>
    private const float MESSAGE_RESPONSE_TOLERANCE_TIME = 3;

    /// <summary>Closes the connection if the server is silent for <see cref="_timeoutSeconds"/>.</summary>
    private readonly TaskSlot _responseTolerance = new(app);
    private float _timeoutSeconds;

    /// <summary>Value of <see cref="Clock.ElapsedSeconds"/> when <see cref="ServerConnection.ActivityDetected"/> was last raised.</summary>
    private double _lastActivityTime = double.MinValue;

    /// <summary>Called if the connection times out or fails. Null if other messages were sent or received since the request with this callback.</summary>
    private Action? _timeOutCallback;

    /// <summary>The current connection. Null before the first one, and after the game has closed it.</summary>
    private ServerConnection? _webSocket;
    private Action<string>? _onMessageReceived, _onFailed;
    private Action<ushort, string>? _onClosed;

    public ConnectionSimulation Simulation { get; } = new();

    /// <summary>Why the last connection couldn't be opened or was lost. <c>None</c> if the game closed it on purpose.</summary>
    public ConnectionFault Fault { get; private set; }

    public ConnectionState Status => _webSocket?.State ?? ConnectionState.Unknown;
    public bool IsOpen => Status == ConnectionState.Open;

    public static Signal onServerCallSent { get; } = new();

    /// <summary>Starts to open a new connection, which replaces the current one. <see cref="Status"/> shows the result.</summary>
    /// <param name="timeoutSeconds">Seconds to wait for the connection to open.</param>
    /// <param name="onFailed">Called with the reason if the connection fails.</param>
    /// <param name="onClosed">Called with the close code and the reason. The code is 0 if the game itself closed the connection.</param>
    public void Initialize(float timeoutSeconds, Action<string> onMessageReceived, Action<string> onFailed, Action<ushort, string> onClosed)
    {
        _onMessageReceived = onMessageReceived;
        _onFailed = onFailed;
        _onClosed = onClosed;
        Fault = ConnectionFault.None;
        if (IsOpen)
            CloseManuallySocketConnection();
        // Also close a connection that never opened, otherwise its failure would be mistaken for a failure of the new one.
        _webSocket?.Close();

        var socket = createConnection();
        _webSocket = socket;
        socket.Opened += OnWebSocketOpen;
        socket.ActivityDetected += () => OnActivityDetected(socket);
        socket.MessageReceived += message => Receive(socket, message);
        socket.Closed += OnWebSocketClosed;
        socket.Failed += OnWebSocketError;

        _timeOutCallback = null;
        _responseTolerance.Run(() => C_ResponseToleranceTime(timeoutSeconds));
        if (Simulation.IsDisconnected)
            app.Jobs.Post(() => OnSimulatedDisconnect(socket));
        else
            socket.Open();
    }

    /// <summary>Sends a message. Without a connection, the message is dropped silently.</summary>
    /// <param name="timeoutSeconds">Seconds without data from the server after which the connection is closed; 0 for the default.</param>
    /// <param name="timeOutCallback">Called if the connection times out or fails before any other message is sent or received.</param>
    public void Send(string message, float timeoutSeconds = 0, Action? timeOutCallback = null)
    {
        if (!IsOpen)
            return;
        _timeOutCallback = timeOutCallback;
        Simulation.SentMessages?.Add(message);
        if (Simulation.IsDisconnected)
        {
            OnSimulatedDisconnect(_webSocket!);
            return;
        }
        _webSocket!.Send(message);
        onServerCallSent.Raise();
        _responseTolerance.Run(() => C_ResponseToleranceTime(timeoutSeconds));
    }

    /// <summary>Seconds since the given time, or since the last part of an incomplete message arrived if that is later.</summary>
    /// <param name="since">A value of <see cref="Clock.ElapsedSeconds"/>.</param>
    public double GetSecondsWithoutData(double since) => app.Clock.ElapsedSeconds - Math.Max(since, _lastActivityTime);

    public void CloseManuallySocketConnection()
    {
        var socket = _webSocket;
        _webSocket = null;
        socket?.Close();
        _onClosed?.Invoke(0, "[Client closed socket]");
        Log.Breadcrumb();
    }

    private void OnWebSocketOpen()
    {
        Log.Breadcrumb("[WebSocketManager][OnWebSocketOpen]");
        _responseTolerance.Kill();
    }

    /// <summary>Restarts the timeout with each part of a message, so that long messages can be received on slow connections.</summary>
    private void OnActivityDetected(ServerConnection socket)
    {
        if (socket != _webSocket || Simulation.DropsReceivedMessages)
            return;
        _lastActivityTime = app.Clock.ElapsedSeconds;
        if (_responseTolerance.IsRunning)
            _responseTolerance.Run(() => C_ResponseToleranceTime(_timeoutSeconds));
    }

    /// <summary>Handles a message, unless the <see cref="Simulation"/> drops or delays it.</summary>
    private void Receive(ServerConnection socket, string message)
    {
        if (Simulation.DropsReceivedMessages)
            return;
        if (Simulation.ReceiveDelaySeconds > 0)
            app.Tasks.RunDelayed(Simulation.ReceiveDelaySeconds, () => OnWebSocketMessage(socket, message));
        else
            OnWebSocketMessage(socket, message);
    }

    private void OnWebSocketMessage(ServerConnection socket, string message)
    {
        if (socket != _webSocket)
            return;
        _responseTolerance.Kill();
        _timeOutCallback = null;
        _onMessageReceived!(message);
    }

    private void OnWebSocketClosed(ushort code, string reason)
    {
        Log.Breadcrumb($"[WebSocketManager][Initialize] Closed with code: {code} | message: {reason}");
        Fault = (WebSocketCloseStatus)code switch
        {
            WebSocketCloseStatus.NormalClosure => ConnectionFault.Rejected,
            // Not a rejection: the server may accept the player later.
            WebSocketCloseStatus.EndpointUnavailable => ConnectionFault.Busy,
            _ => ConnectionFault.Unreachable,
        };
        // Cancel the timeout of an unanswered request. Otherwise, it would report the closed connection again, with another fault.
        _responseTolerance.Kill();
        _onClosed!(code, reason);
    }

    private void OnSimulatedDisconnect(ServerConnection socket)
    {
        if (socket != _webSocket)
            return;
        socket.Close();
        OnWebSocketError(ConnectionFault.Unreachable, "Simulated disconnection");
    }

    private void OnWebSocketError(ConnectionFault fault, string reason)
    {
        Fault = fault;
        Log.Breadcrumb($"=> p_reason: {reason}");
        _responseTolerance.Kill();
        RunTimeOutCallback();
        _onFailed!(reason);
    }

    private IEnumerator<Wait> C_ResponseToleranceTime(float timeoutSeconds)
    {
        _timeoutSeconds = timeoutSeconds > 0 ? timeoutSeconds : MESSAGE_RESPONSE_TOLERANCE_TIME;
        if (GameManager.Instance.enableWebSocketDebugs)
            Log.Debug($"Waiting for {_timeoutSeconds} seconds");
        yield return Wait.Seconds(_timeoutSeconds);
        Log.Breadcrumb("Time out");
        Fault = _webSocket?.TimeoutFault ?? ConnectionFault.Unreachable;
        CloseManuallySocketConnection();
        RunTimeOutCallback();
    }

    private void RunTimeOutCallback()
    {
        var callback = _timeOutCallback;
        _timeOutCallback = null;
        callback?.Invoke();
    }
}
