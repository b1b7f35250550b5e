using System.Net.WebSockets;
using System.Text;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Talks to a server elsewhere. Without encryption only this machine itself is spoken to.</summary>
internal sealed class SocketLink(App app, string address) : Link
{
    private const int LongestMessage = 32 << 20;

    private readonly ClientWebSocket _socket = new();
    private readonly CancellationTokenSource _end = new();
    private Task _lastSent = Task.CompletedTask;

    public override void Open()
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme != Uri.UriSchemeWss && !(uri.Scheme == Uri.UriSchemeWs && uri.IsLoopback))
        {
            app.Jobs.Post(() => TellFailed($"{address} is no address that may be spoken to"));
            return;
        }
        _socket.Options.KeepAliveInterval = TimeSpan.FromSeconds(60);
        _socket.Options.KeepAliveTimeout = TimeSpan.FromSeconds(20);
        Task.Run(() => Listen(uri));
    }

    private async Task Listen(Uri uri)
    {
        try
        {
            await _socket.ConnectAsync(uri, _end.Token);
            app.Jobs.Post(TellOpened);
            var (buffer, length) = (new byte[4096], 0);
            while (true)
            {
                var got = await _socket.ReceiveAsync(buffer.AsMemory(length), _end.Token);
                if (got.MessageType == WebSocketMessageType.Close)
                    break;
                length += got.Count;
                if (got.EndOfMessage)
                {
                    var message = Encoding.UTF8.GetString(buffer, 0, length);
                    app.Jobs.Post(() => TellHeard(message));
                    length = 0;
                }
                else if (length == buffer.Length)
                    Array.Resize(ref buffer, length < LongestMessage ? 2 * length : throw new WebSocketException("The server does not come to an end"));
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
            _socket.Dispose();
        }
    }

    /// <summary>One message after the other, as the socket wants it.</summary>
    public override void Send(string message)
    {
        var (before, bytes) = (_lastSent, Encoding.UTF8.GetBytes(message));
        _lastSent = Task.Run(async () =>
        {
            await before;
            try
            {
                await _socket.SendAsync(bytes, WebSocketMessageType.Text, true, _end.Token);
            }
            catch (Exception)
            {
                // Whoever listens hears of it too, and tells it.
            }
        });
    }

    protected override void HangUp() => _lastSent.ContinueWith(_ => _end.Cancel(), TaskScheduler.Default);
}
