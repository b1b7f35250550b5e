using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Connects to a remote server by web socket. Unencrypted connections are only allowed to servers on this machine.</summary>
/// <remarks>
/// Connecting runs as a job. Each request is also a job, which lasts until its response. As tools/Pilot waits for jobs, it waits for the server,
/// too.
/// </remarks>
internal sealed class SocketLink(App app, string address) : Link
{
    private const int LongestMessage = 4 << 20;

    /// <summary>
    /// Maximum number of characters in push messages that wait for the next frame. Beyond that, the game stops reading from the server for a while.
    /// </summary>
    private const int MostUnheard = 1 << 18;

    /// <summary>Added to the length of each waiting message. Otherwise, any number of empty messages could wait.</summary>
    private const int Wrapping = 100;

    /// <summary>Maximum bytes per read. Each read raises <see cref="Link.Hearing"/>, unless it completes a message.</summary>
    private const int Part = 1024;

    private readonly ClientWebSocket _socket = new();
    private readonly CancellationTokenSource _end = new();
    private Task _lastSent = Task.CompletedTask;
    private bool _isTrusted = true, _isUnanswered;
    private int _unheard;

    /// <summary>The requests that wait for a response. The server answers them in their order.</summary>
    private readonly ConcurrentQueue<TaskCompletionSource<string>> _unanswered = [];

    public override void Open() => app.Jobs.Run(Connect, _ =>
    {
        TellOpened();
        Task.Run(Listen);
    }, error => TellFailed(error.Message, FaultOf(error)));

    public override LinkFault FaultOfSilence => _isUnanswered ? LinkFault.Silence : LinkFault.Delay;

    private LinkFault FaultOf(Exception error) => error switch
    {
        UriFormatException => LinkFault.Address,
        _ when !_isTrusted => LinkFault.Certificate,
        // A reverse proxy returns BadGateway or GatewayTimeout if the server behind it closes connections or is restarting.
        _ when _socket.HttpStatusCode is HttpStatusCode.ServiceUnavailable or HttpStatusCode.TooManyRequests
            or HttpStatusCode.BadGateway or HttpStatusCode.GatewayTimeout => LinkFault.Delay,
        _ when error.GetBaseException() is SocketException { SocketErrorCode: SocketError.HostNotFound or SocketError.NoData } => LinkFault.Name,
        _ => LinkFault.Silence,
    };

    private async Task<bool> Connect()
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme != Uri.UriSchemeWss && !(uri.Scheme == Uri.UriSchemeWs && uri.IsLoopback))
            throw new UriFormatException($"\"{address}\" is not a valid server address. It must begin with wss://, or with ws:// on this machine");
        using var way = new HttpMessageInvoker(Http.MakeWay((sender, certificate, chain, errors) =>
            _isTrusted = app.Http.Trusts(sender, certificate, chain, errors), answers =>
        {
            _isUnanswered = !answers;
            app.Jobs.Post(TellHearing);
        }));
        _socket.Options.CollectHttpResponseDetails = true;
        _socket.Options.KeepAliveInterval = TimeSpan.FromSeconds(60);
        _socket.Options.KeepAliveTimeout = TimeSpan.FromSeconds(20);
        await _socket.ConnectAsync(uri, way, _end.Token);
        return true;
    }

    public override void Send(string message)
    {
        var (before, sent, answer) = (_lastSent, new TaskCompletionSource(), new TaskCompletionSource<string>());
        _lastSent = sent.Task;
        _unanswered.Enqueue(answer);
        app.Jobs.Run(async () =>
        {
            try
            {
                await before;
                await _socket.SendAsync(Encoding.UTF8.GetBytes(message), WebSocketMessageType.Text, true, _end.Token);
            }
            finally
            {
                sent.SetResult();
            }
            return await answer.Task.WaitAsync(_end.Token);
        }, TellHeard, _ => { /* Listen fails, too, and reports the error. */ });
    }

    private async Task Listen()
    {
        try
        {
            var (buffer, length) = (new byte[4096], 0);
            while (true)
            {
                var got = await _socket.ReceiveAsync(buffer.AsMemory(length, Math.Min(Part, buffer.Length - length)), _end.Token);
                if (got.MessageType == WebSocketMessageType.Close)
                    break;
                length += got.Count;
                if (got.EndOfMessage)
                {
                    var message = Encoding.UTF8.GetString(buffer, 0, length);
                    if (!message.Contains("\"request_id\":") || !_unanswered.TryDequeue(out var question))
                        await Hand(message);
                    else
                        question.SetResult(message);
                    length = 0;
                    continue;
                }
                app.Jobs.Post(TellHearing);
                if (length == buffer.Length)
                    Array.Resize(ref buffer, length < LongestMessage ? 2 * length : throw new WebSocketException("The server's message is too long"));
            }
            var (code, words) = ((ushort)(_socket.CloseStatus ?? WebSocketCloseStatus.Empty), _socket.CloseStatusDescription ?? "");
            app.Jobs.Post(() => TellClosed(code, words));
        }
        catch (Exception error)
        {
            app.Jobs.Post(() => TellFailed(error.Message));
        }
        finally
        {
            await _end.CancelAsync();
            _socket.Dispose();
        }
    }

    private async Task Hand(string message)
    {
        while (Volatile.Read(ref _unheard) > MostUnheard)
            await Task.Delay(10, _end.Token);
        var size = message.Length + Wrapping;
        Interlocked.Add(ref _unheard, size);
        app.Jobs.Post(() =>
        {
            Interlocked.Add(ref _unheard, -size);
            TellHeard(message);
        });
    }

    protected override void HangUp() => _end.Cancel();
}
