using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;
using Morvane.World;

namespace Morvane.Server;

/// <summary>The web socket connection to one game. Its messages are handled one after the other.</summary>
/// <param name="work">Released after each request, so that the server saves the changes.</param>
/// <param name="isStranger">Whether the game runs on another machine.</param>
internal sealed class Connection(GameWorld world, WebSocket socket, Door door, SemaphoreSlim work, Guest guest, bool isStranger)
{
    private const int LongestMessage = 1 << 16, MostAnswers = 10_000;

    /// <summary>
    /// Rate limit for messages. It allows bursts, as a game that reconnects after weeks sends all its stored requests. But until a dead connection
    /// is detected, it must not allow more requests than the server stores responses for. Otherwise, repeated requests could be processed twice.
    /// </summary>
    private readonly Allowance _messages = new(2000, 50);

    /// <summary>
    /// Number of characters still to be sent to the game, above which no further messages are handled. Otherwise, a game that never reads its
    /// responses could fill the memory.
    /// </summary>
    private const int MostUnread = 1 << 20;

    /// <summary>Time limit for receiving the first message, and for sending the last responses when the connection ends.</summary>
    private static readonly TimeSpan _patience = TimeSpan.FromSeconds(10);

    private readonly Channel<string> _answers = Channel.CreateBounded<string>(MostAnswers);
    private readonly CancellationTokenSource _end = new();

    /// <returns>Why the game was rejected for good; null if it wasn't.</returns>
    public async Task<string?> Serve(CancellationToken stop)
    {
        var unread = guest.Open(hangUp: () => _end.CancelAfter(0));
        // If the queue is full or closed, end the connection instead of waiting: the game doesn't read its messages, or is being disconnected.
        var visit = new Visit(message =>
        {
            if (!_answers.Writer.TryWrite(message))
                _end.Cancel();
        }, () => _answers.Writer.TryComplete())
        {
            MayRegister = guest.MayRegister, IsStranger = isStranger, Written = unread.Add,
        };
        using var stopping = stop.Register(() => _answers.Writer.TryComplete());
        var speaking = Speak(visit, unread);
        try
        {
            await Listen(visit, unread);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException)
        {
            // The connection is lost. The game will reconnect, and repeat its unanswered requests.
        }
        finally
        {
            world.Leave(visit);
            _end.CancelAfter(_patience);
            await speaking;
            guest.Close(unread);
            _end.Dispose();
        }
        return ReasonAgainst(visit);
    }

    private static string? ReasonAgainst(Visit visit) => visit.HasOtherSalt ? "the Salt in its settings.json differs from the server's"
        : visit.IsUnknown ? "its player is unknown here, and may have joined another server, or this one before a backup was restored" : null;

    private async Task Listen(Visit visit, Unread unread)
    {
        var (buffer, length, first) = (new byte[1024], 0, true);
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(_end.Token);
        patience.CancelAfter(_patience);
        while (!visit.IsClosed)
        {
            var got = await socket.ReceiveAsync(buffer.AsMemory(length), first ? patience.Token : _end.Token);
            if (got.MessageType != WebSocketMessageType.Text)
                return;
            length += got.Count;
            if (!got.EndOfMessage)
            {
                if (length >= LongestMessage)
                    return;
                if (length == buffer.Length)
                    Array.Resize(ref buffer, 2 * length);
                continue;
            }
            var message = Encoding.UTF8.GetString(buffer, 0, length);
            (length, first) = (0, false);
            await door.Enter(guest, visit.IsNew, () => Ask(visit, message), _end.Token);
            while (unread.Signs > MostUnread)
                await Task.Delay(20, _end.Token);
            _messages.Take(1);
            await Task.Delay(_messages.Wait, _end.Token);
        }
    }

    private void Ask(Visit visit, string message)
    {
        var (spent, grown) = (visit.Spent, visit.Grown);
        world.Take(visit, message);
        guest.Pay(visit.Spent - spent, visit.Grown - grown);
        work.Release();
    }

    private async Task Speak(Visit visit, Unread unread)
    {
        try
        {
            await foreach (var message in _answers.Reader.ReadAllAsync(_end.Token))
            {
                await socket.SendAsync(Encoding.UTF8.GetBytes(message).AsMemory(), WebSocketMessageType.Text, true, _end.Token);
                unread.Add(-message.Length);
            }
            // A normal closure makes the game tell its player that the server rejects them. So use another status if the game may succeed later: the
            // server is shutting down, its disk is full, or there were too many new players from this address.
            await socket.CloseOutputAsync(ReasonAgainst(visit) is null ? WebSocketCloseStatus.EndpointUnavailable : WebSocketCloseStatus.NormalClosure,
                null, _end.Token);
            // Give the game two seconds to confirm the closure.
            _end.CancelAfter(2000);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException or ObjectDisposedException)
        {
            await _end.CancelAsync();
        }
    }
}
