using System.Net.WebSockets;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Manages the connection to the game server. A single timer closes the connection if the server is silent for too long. Messages must not be
/// logged, as they contain access tokens.
/// </summary>
/// <param name="makeLink">Creates a connection to the server that this installation uses.</param>
public sealed class WebSocketManager(App app, Func<Link> makeLink)
{
    private const float MESSAGE_RESPONSE_TOLERANCE_TIME = 3;

    private readonly TaskSlot _responseTolerance = new(app);

    private float _patience;
    private Link? _webSocket;
    private Action? _timeOutCallback;
    private Action<string>? _messageReceived, _failed;
    private Action<ushort, string>? _closed;

    public LineTrial Trial { get; } = new();

    public static Signal onServerCallSent { get; } = new();

    /// <summary>Time of the last <see cref="Link.Hearing"/> event, in seconds of game time.</summary>
    public double LastPart { get; private set; } = double.MinValue;

    /// <summary>Why the last connection couldn't be opened or was lost. None if the game closed it on purpose.</summary>
    public LinkFault Fault { get; private set; }

    public LinkState Status => _webSocket?.State ?? LinkState.Unknown;
    public bool IsOpen => Status == LinkState.Open;

    /// <summary>Starts to open a new connection, which replaces the current one. <see cref="Status"/> shows the result.</summary>
    /// <param name="toleranceTime">Seconds to wait for the connection to open.</param>
    /// <param name="failed">Called with the reason if the connection fails.</param>
    /// <param name="closed">Called with the close code and the reason. The code is 0 if the game itself closed the connection.</param>
    public void Initialize(float toleranceTime, Action<string> messageReceived, Action<string> failed, Action<ushort, string> closed)
    {
        (_messageReceived, _failed, _closed, Fault) = (messageReceived, failed, closed, LinkFault.None);
        if (IsOpen)
            CloseManuallySocketConnection();
        // Also close a link that never opened, otherwise its failure would be mistaken for a failure of the new link.
        _webSocket?.Close();
        _webSocket = makeLink();
        _webSocket.Opened += () =>
        {
            Log.Breadcrumb("[WebSocketManager][OnWebSocketOpen]");
            _responseTolerance.Kill();
        };
        var socket = _webSocket;
        _webSocket.Heard += message => Hear(socket, message);
        // Restart the timeout with each part of a message, so that long messages can be received on slow connections.
        _webSocket.Hearing += () =>
        {
            if (socket != _webSocket || Trial.IsSilent)
                return;
            LastPart = app.Clock.Seconds;
            if (_responseTolerance.Running)
                _responseTolerance.Run(() => C_ResponseToleranceTime(_patience));
        };
        _webSocket.Closed += (code, words) =>
        {
            Log.Breadcrumb($"Closed with code: {code} | message: {words}");
            Fault = (WebSocketCloseStatus)code switch
            {
                WebSocketCloseStatus.NormalClosure => LinkFault.Refusal,
                // This is temporary: the server may accept the player later.
                WebSocketCloseStatus.EndpointUnavailable => LinkFault.Delay,
                _ => LinkFault.Silence,
            };
            _closed(code, words);
        };
        _webSocket.Failed += OnWebSocketError;
        _timeOutCallback = null;
        _responseTolerance.Run(() => C_ResponseToleranceTime(toleranceTime));
        if (Trial.IsCut)
            app.Jobs.Post(() => OnCut(socket));
        else
            _webSocket.Open();
    }

    /// <summary>Sends a message. Without a connection, the message is dropped silently.</summary>
    /// <param name="toleranceTime">Seconds without data from the server after which the connection is closed; 0 for the default.</param>
    /// <param name="timeOutCallback">Called if the connection times out or fails before the server sends a message.</param>
    public void Send(string message, float toleranceTime = 0, Action? timeOutCallback = null)
    {
        if (!IsOpen)
            return;
        _timeOutCallback = timeOutCallback;
        Trial.Sent?.Add(message);
        if (Trial.IsCut)
            OnCut(_webSocket!);
        else
            _webSocket!.Send(message);
        onServerCallSent.Raise();
        _responseTolerance.Run(() => C_ResponseToleranceTime(toleranceTime));
    }

    public void CloseManuallySocketConnection()
    {
        var socket = _webSocket;
        _webSocket = null;
        socket?.Close();
        _closed?.Invoke(0, "[Client closed socket]");
        Log.Breadcrumb();
    }

    private void Hear(Link socket, string message)
    {
        if (Trial.IsSilent)
            return;
        if (Trial.Delay > 0)
            app.Tasks.Call(Trial.Delay, () => OnWebSocketMessage(socket, message));
        else
            OnWebSocketMessage(socket, message);
    }

    private void OnCut(Link socket)
    {
        if (socket != _webSocket)
            return;
        socket.Close();
        OnWebSocketError(LinkFault.Silence, "The line is cut");
    }

    private void OnWebSocketMessage(Link socket, string message)
    {
        if (socket != _webSocket)
            return;
        _responseTolerance.Kill();
        _timeOutCallback = null;
        _messageReceived!(message);
    }

    private void OnWebSocketError(LinkFault fault, string reason)
    {
        Fault = fault;
        Log.Breadcrumb($"=> p_reason: {reason}");
        _responseTolerance.Kill();
        RunTimeOutCallback();
        _failed!(reason);
    }

    private IEnumerator<Wait> C_ResponseToleranceTime(float toleranceTime)
    {
        _patience = toleranceTime > 0 ? toleranceTime : MESSAGE_RESPONSE_TOLERANCE_TIME;
        if (GameManager.Instance.enableWebSocketDebugs)
            Log.Debug($"Waiting for {_patience} seconds");
        yield return Wait.Seconds(_patience);
        Log.Breadcrumb("Time out");
        Fault = _webSocket?.FaultOfSilence ?? LinkFault.Silence;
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
