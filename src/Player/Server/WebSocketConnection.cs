using System.Collections.Concurrent;
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Connects to a remote server by web socket. Unencrypted connections are only allowed to servers on this machine.</summary>
/// <remarks>
/// Each connection attempt and each unanswered request runs as a job. This makes tools/Pilot wait for the server, as it waits for all jobs.
/// </remarks>
internal sealed class WebSocketConnection(App app, string address) : ServerConnection
{
    private const int MaxMessageBytes = 4 << 20;

    /// <summary>
    /// Maximum number of characters in push messages that wait for the next frame. Above this limit, the game stops reading from the server until the
    /// messages are processed.
    /// </summary>
    private const int MaxPendingCharacters = 1 << 18;

    /// <summary>Characters added to the length of each waiting push message, so that empty messages count towards the limit, too.</summary>
    private const int OverheadCharactersPerMessage = 100;

    /// <summary>Maximum bytes per read. Each read raises <see cref="ServerConnection.ActivityDetected"/>, unless it completes a message.</summary>
    private const int MaxBytesPerRead = 1024;

    private readonly ClientWebSocket _socket = new();
    private readonly CancellationTokenSource _cancellation = new();
    private bool _isCertificateTrusted = true;

    /// <summary>True after the DNS lookup, until the TCP connection is open.</summary>
    private bool _isTcpConnectionPending;

    /// <summary>Ends when the last message is sent. The next message has to wait for it, as the socket can only send one at a time.</summary>
    private Task _lastSendTask = Task.CompletedTask;

    /// <summary>The requests that wait for a response. The server answers them in the same order.</summary>
    private readonly ConcurrentQueue<TaskCompletionSource<string>> _pendingResponses = [];

    /// <summary>Contains the message that is being received. It grows if a message is longer.</summary>
    private byte[] _receiveBuffer = new byte[4096];

    /// <summary>Length of all push messages that wait for the next frame, including <see cref="OverheadCharactersPerMessage"/>.</summary>
    private int _pendingCharacterCount;

    public override ConnectionFault TimeoutFault => _isTcpConnectionPending ? ConnectionFault.Unreachable : ConnectionFault.Busy;

    public override void Open() => app.Jobs.Run(Connect, onDone: _ =>
    {
        RaiseOpened();
        Task.Run(ReceiveMessages);
    }, onFailed: error => RaiseFailed(error, GetFault(error)));

    private async Task<bool> Connect()
    {
        var uri = ParseAddress();
        using var invoker = new HttpMessageInvoker(Http.CreateHandler(ValidateCertificate, OnTcpConnectedChanged));
        _socket.Options.CollectHttpResponseDetails = true;
        _socket.Options.KeepAliveInterval = TimeSpan.FromSeconds(60);
        _socket.Options.KeepAliveTimeout = TimeSpan.FromSeconds(20);
        // If this fails, the socket disposes itself.
        await _socket.ConnectAsync(uri, invoker, _cancellation.Token);
        return true;
    }

    private Uri ParseAddress()
    {
        if (Uri.TryCreate(address, UriKind.Absolute, out var uri))
        {
            var isEncrypted = uri.Scheme == Uri.UriSchemeWss;
            var isOnThisMachine = uri.Scheme == Uri.UriSchemeWs && uri.IsLoopback;
            if (isEncrypted || isOnThisMachine)
                return uri;
        }
        throw new UriFormatException($"\"{address}\" is not a valid server address. It must begin with wss://, or with ws:// on this machine");
    }

    private bool ValidateCertificate(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors)
    {
        _isCertificateTrusted = app.Http.ValidateCertificate(sender, certificate, chain, errors);
        return _isCertificateTrusted;
    }

    private void OnTcpConnectedChanged(bool isConnected)
    {
        _isTcpConnectionPending = !isConnected;
        app.Jobs.Post(RaiseActivityDetected);
    }

    private ConnectionFault GetFault(Exception error)
    {
        if (error is UriFormatException)
            return ConnectionFault.InvalidAddress;
        if (!_isCertificateTrusted)
            return ConnectionFault.UntrustedCertificate;
        // A reverse proxy returns BadGateway or GatewayTimeout if the server behind it closes connections or is restarting.
        if (_socket.HttpStatusCode is HttpStatusCode.ServiceUnavailable or HttpStatusCode.TooManyRequests
            or HttpStatusCode.BadGateway or HttpStatusCode.GatewayTimeout)
            return ConnectionFault.Busy;
        if (error.GetBaseException() is SocketException { SocketErrorCode: SocketError.HostNotFound or SocketError.NoData })
            return ConnectionFault.UnknownHost;
        return ConnectionFault.Unreachable;
    }

    public override void Send(string message)
    {
        var previousSendTask = _lastSendTask;
        var sent = new TaskCompletionSource();
        _lastSendTask = sent.Task;
        var response = new TaskCompletionSource<string>();
        _pendingResponses.Enqueue(response);
        app.Jobs.Run(async () =>
        {
            try
            {
                await previousSendTask;
                await _socket.SendAsync(Encoding.UTF8.GetBytes(message), WebSocketMessageType.Text, endOfMessage: true, _cancellation.Token);
            }
            finally
            {
                sent.SetResult();
            }
            return await response.Task.WaitAsync(_cancellation.Token);
        }, RaiseMessageReceived, onFailed: _ => { /* ReceiveMessages fails, too, and reports the error. */ });
    }

    /// <summary>Receives messages until the connection is closed. Runs in the background.</summary>
    private async Task ReceiveMessages()
    {
        try
        {
            while (await ReceiveMessage() is { } message)
                await DeliverMessage(message);
            var code = (ushort)(_socket.CloseStatus ?? WebSocketCloseStatus.Empty);
            var reason = _socket.CloseStatusDescription ?? "";
            app.Jobs.Post(() => RaiseClosed(code, reason));
        }
        catch (Exception error)
        {
            app.Jobs.Post(() => RaiseFailed(error));
        }
        finally
        {
            await _cancellation.CancelAsync();
            _socket.Dispose();
        }
    }

    /// <summary>Waits for the next message. Returns null if the server closes the connection instead.</summary>
    private async Task<string?> ReceiveMessage()
    {
        var length = 0;
        while (true)
        {
            var maxBytes = Math.Min(MaxBytesPerRead, _receiveBuffer.Length - length);
            var received = await _socket.ReceiveAsync(_receiveBuffer.AsMemory(length, maxBytes), _cancellation.Token);
            if (received.MessageType == WebSocketMessageType.Close)
                return null;
            length += received.Count;
            if (received.EndOfMessage)
                return Encoding.UTF8.GetString(_receiveBuffer, 0, length);
            app.Jobs.Post(RaiseActivityDetected);
            if (length >= MaxMessageBytes)
                throw new WebSocketException("The server's message is too long");
            if (length == _receiveBuffer.Length)
                Array.Resize(ref _receiveBuffer, 2 * length);
        }
    }

    /// <summary>Passes a message to the request that waits for it. Messages without the id of a request are push messages.</summary>
    private async Task DeliverMessage(string message)
    {
        var isResponse = message.Contains("\"request_id\":");
        if (isResponse && _pendingResponses.TryDequeue(out var response))
            response.SetResult(message);
        else
            await DeliverPushMessage(message);
    }

    private async Task DeliverPushMessage(string message)
    {
        while (Volatile.Read(ref _pendingCharacterCount) > MaxPendingCharacters)
            await Task.Delay(10, _cancellation.Token);
        var size = message.Length + OverheadCharactersPerMessage;
        Interlocked.Add(ref _pendingCharacterCount, size);
        app.Jobs.Post(() =>
        {
            Interlocked.Add(ref _pendingCharacterCount, -size);
            RaiseMessageReceived(message);
        });
    }

    protected override void Disconnect() => _cancellation.Cancel();
}
