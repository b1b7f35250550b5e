using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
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
    private Task _lastSendTask = Task.CompletedTask;
    private bool _isCertificateTrusted = true, _isTcpConnectionPending;
    private int _pendingCharacterCount;

    /// <summary>The requests that wait for a response. The server answers them in the same order.</summary>
    private readonly ConcurrentQueue<TaskCompletionSource<string>> _pendingResponses = [];

    public override void Open() => app.Jobs.Run(Connect, _ =>
    {
        RaiseOpened();
        Task.Run(ReceiveMessages);
    }, error => RaiseFailed(error.Message, GetFault(error)));

    public override ConnectionFault TimeoutFault => _isTcpConnectionPending ? ConnectionFault.Unreachable : ConnectionFault.Busy;

    private ConnectionFault GetFault(Exception error) => error switch
    {
        UriFormatException => ConnectionFault.InvalidAddress,
        _ when !_isCertificateTrusted => ConnectionFault.UntrustedCertificate,
        // A reverse proxy returns BadGateway or GatewayTimeout if the server behind it closes connections or is restarting.
        _ when _socket.HttpStatusCode is HttpStatusCode.ServiceUnavailable or HttpStatusCode.TooManyRequests
            or HttpStatusCode.BadGateway or HttpStatusCode.GatewayTimeout => ConnectionFault.Busy,
        _ when error.GetBaseException() is SocketException { SocketErrorCode: SocketError.HostNotFound or SocketError.NoData } => ConnectionFault.UnknownHost,
        _ => ConnectionFault.Unreachable,
    };

    private async Task<bool> Connect()
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme != Uri.UriSchemeWss && !(uri.Scheme == Uri.UriSchemeWs && uri.IsLoopback))
            throw new UriFormatException($"\"{address}\" is not a valid server address. It must begin with wss://, or with ws:// on this machine");
        using var invoker = new HttpMessageInvoker(Http.CreateHandler((sender, certificate, chain, errors) =>
            _isCertificateTrusted = app.Http.ValidateCertificate(sender, certificate, chain, errors), isTcpConnected =>
        {
            _isTcpConnectionPending = !isTcpConnected;
            app.Jobs.Post(RaiseActivityDetected);
        }));
        _socket.Options.CollectHttpResponseDetails = true;
        _socket.Options.KeepAliveInterval = TimeSpan.FromSeconds(60);
        _socket.Options.KeepAliveTimeout = TimeSpan.FromSeconds(20);
        await _socket.ConnectAsync(uri, invoker, _cancellation.Token);
        return true;
    }

    public override void Send(string message)
    {
        var before = _lastSendTask;
        var sent = new TaskCompletionSource();
        var response = new TaskCompletionSource<string>();
        _lastSendTask = sent.Task;
        _pendingResponses.Enqueue(response);
        app.Jobs.Run(async () =>
        {
            try
            {
                await before;
                await _socket.SendAsync(Encoding.UTF8.GetBytes(message), WebSocketMessageType.Text, true, _cancellation.Token);
            }
            finally
            {
                sent.SetResult();
            }
            return await response.Task.WaitAsync(_cancellation.Token);
        }, RaiseMessageReceived, _ => { /* ReceiveMessages fails, too, and reports the error. */ });
    }

    private async Task ReceiveMessages()
    {
        try
        {
            var buffer = new byte[4096];
            var length = 0;
            while (true)
            {
                var received = await _socket.ReceiveAsync(buffer.AsMemory(length, Math.Min(MaxBytesPerRead, buffer.Length - length)), _cancellation.Token);
                if (received.MessageType == WebSocketMessageType.Close)
                    break;
                length += received.Count;
                if (received.EndOfMessage)
                {
                    var message = Encoding.UTF8.GetString(buffer, 0, length);
                    if (!message.Contains("\"request_id\":") || !_pendingResponses.TryDequeue(out var pending))
                        await DeliverPushMessage(message);
                    else
                        pending.SetResult(message);
                    length = 0;
                    continue;
                }
                app.Jobs.Post(RaiseActivityDetected);
                if (length == buffer.Length)
                    Array.Resize(ref buffer, length < MaxMessageBytes ? 2 * length : throw new WebSocketException("The server's message is too long"));
            }
            var code = (ushort)(_socket.CloseStatus ?? WebSocketCloseStatus.Empty);
            var reason = _socket.CloseStatusDescription ?? "";
            app.Jobs.Post(() => RaiseClosed(code, reason));
        }
        catch (Exception error)
        {
            app.Jobs.Post(() => RaiseFailed(error.Message));
        }
        finally
        {
            await _cancellation.CancelAsync();
            _socket.Dispose();
        }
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
