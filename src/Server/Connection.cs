using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;
using Morvane.World;

namespace Morvane.Server;

/// <summary>One game at the other end of a socket. Its messages are taken one after the other, and answered in that order.</summary>
/// <param name="work">Is told that there is something to bring to disk.</param>
/// <param name="isStranger">Comes from another machine.</param>
internal sealed class Connection(GameWorld world, WebSocket socket, Door door, SemaphoreSlim work, Guest guest, bool isStranger)
{
    private const int LongestMessage = 1 << 16, MostAnswers = 10_000;

    /// <summary>
    /// A game that comes back after weeks tells all at once; nobody plays so fast. In the time until a dead line is found, no more is done
    /// than the world remembers.
    /// </summary>
    private readonly Allowance _messages = new(2000, 50);

    /// <summary>Signs that wait for him before he is heard again: some answers are long, and he might never read them.</summary>
    private const int MostUnread = 1 << 20;

    /// <summary>With the first message, and with the end.</summary>
    private static readonly TimeSpan _patience = TimeSpan.FromSeconds(10);

    private readonly Channel<string> _answers = Channel.CreateBounded<string>(MostAnswers);
    private readonly CancellationTokenSource _end = new();

    /// <returns>Why the game was turned away for good; none if it wasn't.</returns>
    public async Task<string?> Serve(CancellationToken stop)
    {
        var unread = guest.Open(hangUp: () => _end.CancelAfter(0));
        // Who doesn't read what he is told, or is sent away, is not waited for.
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
            // The line is gone. The game will come back, and say again what was not answered.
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

    private static string? ReasonAgainst(Visit visit) => visit.HasOtherSalt ? "the Salt in its settings.json is not the one of this server"
        : visit.IsUnknown ? "this world doesn't know its player, who may come from the time before a copy, or from another world" : null;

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
            // Who may come in another time must not hear that he is turned away: the server ends, its disk is full, or others at his address were first.
            await socket.CloseOutputAsync(ReasonAgainst(visit) is null ? WebSocketCloseStatus.EndpointUnavailable : WebSocketCloseStatus.NormalClosure,
                null, _end.Token);
            // The other side answers, or is gone soon.
            _end.CancelAfter(2000);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException or ObjectDisposedException)
        {
            await _end.CancelAsync();
        }
    }
}
