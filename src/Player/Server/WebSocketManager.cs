using System.Net.WebSockets;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The one connection to the game server, and the patience with it: a single timer, which closes the connection when the server
/// has been silent for too long. The log never repeats what is said: there are keys in it.
/// </summary>
/// <param name="app">The program.</param>
/// <param name="makeLink">The way to the server of this installation.</param>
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

    /// <summary>The server was told something.</summary>
    public static Signal onServerCallSent { get; } = new();

    /// <summary>When a part of a long answer last came, by the game's own clock.</summary>
    public double LastPart { get; private set; } = double.MinValue;

    /// <summary>Why the last connection could not be opened, or has ended without the game's doing.</summary>
    public LinkFault Fault { get; private set; }

    public LinkState Status => _webSocket?.State ?? LinkState.Unknown;
    public bool IsOpen => Status == LinkState.Open;

    /// <summary>Opens a new connection in place of any other. It is open, or given up, later.</summary>
    /// <param name="toleranceTime">Seconds that the server has to open the door.</param>
    /// <param name="messageReceived">Takes all that the server says.</param>
    /// <param name="failed">Hears why the connection has broken.</param>
    /// <param name="closed">Hears who has hung up; code 0 means the game itself.</param>
    public void Initialize(float toleranceTime, Action<string> messageReceived, Action<string> failed, Action<ushort, string> closed)
    {
        (_messageReceived, _failed, _closed, Fault) = (messageReceived, failed, closed, LinkFault.None);
        if (IsOpen)
            CloseManuallySocketConnection();
        // One that never opened would still tell of its end, which is no end of the new one.
        _webSocket?.Close();
        _webSocket = makeLink();
        _webSocket.Opened += () =>
        {
            Log.Breadcrumb("[WebSocketManager][OnWebSocketOpen]");
            _responseTolerance.Kill();
        };
        var socket = _webSocket;
        _webSocket.Heard += message => Hear(socket, message);
        // A slow line may take its time, as long as something comes.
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
                // Another time it may let him in.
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

    /// <summary>Sends a message; without a connection it is lost, and nobody is told.</summary>
    /// <param name="message">The text.</param>
    /// <param name="toleranceTime">If the server says nothing at all for so many seconds, the connection is closed.</param>
    /// <param name="timeOutCallback">Called then.</param>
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
            Log.Debug($"We wait {_patience} seconds");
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
