using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;
using Morvane.World;

namespace Morvane.Server;

/// <summary>The web socket connection to a running game. Messages from the game are handled one after the other.</summary>
/// <param name="commitSignal">Released after each request, so that the server saves the changes.</param>
/// <param name="isRemote">Whether the game runs on another machine.</param>
internal sealed class GameConnection(GameWorld world, WebSocket socket, RequestScheduler scheduler, SemaphoreSlim commitSignal, Client client, bool isRemote)
{
    private const int MaxMessageBytes = 1 << 16, MaxQueuedMessages = 10_000;

    /// <summary>
    /// Maximum number of unsent characters. Above it, the game's next message has to wait. Without this limit, a game that never reads its responses
    /// could fill the memory.
    /// </summary>
    private const int MaxUnsentCharacters = 1 << 20;

    /// <summary>Time limit for receiving the first message, and for sending the last responses when the connection ends.</summary>
    private static readonly TimeSpan _openingAndClosingTimeout = TimeSpan.FromSeconds(10);

    /// <summary>How long the game has to confirm that the connection is closed.</summary>
    private static readonly TimeSpan _closeConfirmationTimeout = TimeSpan.FromSeconds(2);

    private static readonly TimeSpan _unsentDataCheckInterval = TimeSpan.FromMilliseconds(20);

    /// <summary>
    /// Rate limit for messages. Allows bursts, as a game that was offline for weeks sends many requests at once. But until the server detects a lost
    /// connection, burst and rate together must not allow more requests than the server stores responses for. Otherwise, it would process some
    /// requests twice, as the game repeats all unanswered ones.
    /// </summary>
    private readonly RateLimit _messageLimit = new(burstSize: 2000, amountPerSecond: 50);

    private readonly Channel<string> _outgoingMessages = Channel.CreateBounded<string>(MaxQueuedMessages);

    /// <summary>
    /// Ends the connection when cancelled. Never disposed, as <see cref="QueueMessage"/> still uses this object if a message that was just saved arrives
    /// after the connection has ended. An exception there would keep the other players' messages from being sent.
    /// </summary>
    private readonly CancellationTokenSource _cancellation = new();

    /// <summary>Contains the message that is being received. Grows with the longest message.</summary>
    private byte[] _receiveBuffer = new byte[1024];

    /// <summary>Handles the game's messages until the connection is closed.</summary>
    /// <returns>The reason if the server has permanently rejected the game; otherwise null.</returns>
    public async Task<string?> RunAndGetRejectionReason(CancellationToken serverStopping)
    {
        // closeConnection is called under a lock. Cancel could run the connection's cleanup right there, but CancelAfter runs it on another thread.
        var unsentCounter = client.AddUnsentCharacterCounter(closeConnection: () => _cancellation.CancelAfter(0));
        var session = new Session(QueueMessage, CloseQueue)
        {
            IsRemote = isRemote,
            TryUseRegistrationQuota = client.TryUseRegistrationQuota,
            ChangeUnsentCharacterCount = unsentCounter.Add,
        };
        using var stopping = serverStopping.Register(CloseQueue);
        var sendTask = SendMessages(session, unsentCounter);
        try
        {
            await ReceiveMessages(session, unsentCounter);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException)
        {
            // The connection is lost. The game will reconnect, and repeat its unanswered requests.
        }
        finally
        {
            world.Disconnect(session);
            _cancellation.CancelAfter(_openingAndClosingTimeout);
            await sendTask;
            client.RemoveUnsentCharacterCounter(unsentCounter);
        }
        return GetRejectionReason(session);
    }

    private void QueueMessage(string message)
    {
        // If the queue is full, the game isn't reading its messages. If the queue is closed, the game is already being disconnected. End the connection
        // in both cases, instead of waiting.
        if (!_outgoingMessages.Writer.TryWrite(message))
            _cancellation.Cancel();
    }

    /// <summary>Ends the connection after all queued messages are sent.</summary>
    private void CloseQueue() => _outgoingMessages.Writer.TryComplete();

    /// <returns>The reason if the server has permanently rejected the game; otherwise null.</returns>
    private static string? GetRejectionReason(Session session)
    {
        if (session.HasWrongSalt)
            return "the Salt in its settings.json differs from the server's";
        if (session.IsPlayerUnknown)
            return "its player is unknown here, and may have joined another server, or this one before a backup was restored";
        return null;
    }

    private async Task ReceiveMessages(Session session, UnsentCharacterCounter unsentCounter)
    {
        using var firstMessageTimeout = CancellationTokenSource.CreateLinkedTokenSource(_cancellation.Token);
        firstMessageTimeout.CancelAfter(_openingAndClosingTimeout);
        var cancellation = firstMessageTimeout.Token;
        while (!session.IsClosed)
        {
            var message = await ReceiveMessage(cancellation);
            if (message is null)
                return;
            cancellation = _cancellation.Token;
            await scheduler.ScheduleRequest(client, isLowPriority: session.IsLoggingIn, () => ProcessMessage(session, message), cancellation);
            while (unsentCounter.Count > MaxUnsentCharacters)
                await Task.Delay(_unsentDataCheckInterval, cancellation);
            _messageLimit.AddUsage(1);
            await Task.Delay(_messageLimit.WaitTime, cancellation);
        }
    }

    /// <returns>Null if the game closes the connection, or sends something that can't be a request.</returns>
    private async Task<string?> ReceiveMessage(CancellationToken cancellation)
    {
        var length = 0;
        while (length < MaxMessageBytes)
        {
            if (length == _receiveBuffer.Length)
                Array.Resize(ref _receiveBuffer, 2 * length);
            var received = await socket.ReceiveAsync(_receiveBuffer.AsMemory(length), cancellation);
            if (received.MessageType != WebSocketMessageType.Text)
                return null;
            length += received.Count;
            if (received.EndOfMessage)
                return Encoding.UTF8.GetString(_receiveBuffer, 0, length);
        }
        return null;
    }

    private void ProcessMessage(Session session, string message)
    {
        var previousProcessingTime = session.ProcessingTime;
        var previousDatabaseGrowth = session.DatabaseGrowthInBytes;
        world.Process(session, message);
        client.CountUsage(session.ProcessingTime - previousProcessingTime, session.DatabaseGrowthInBytes - previousDatabaseGrowth);
        commitSignal.Release();
    }

    private async Task SendMessages(Session session, UnsentCharacterCounter unsentCounter)
    {
        try
        {
            await foreach (var message in _outgoingMessages.Reader.ReadAllAsync(_cancellation.Token))
            {
                await socket.SendAsync(Encoding.UTF8.GetBytes(message).AsMemory(), WebSocketMessageType.Text, endOfMessage: true, _cancellation.Token);
                unsentCounter.Add(-message.Length);
            }
            // After a normal closure, the game tells the player that the server has rejected them. So use another status if a later attempt may
            // succeed: the server is shutting down, its disk is full, or there were too many new players from this address.
            var isRejected = GetRejectionReason(session) is not null;
            var closeStatus = isRejected ? WebSocketCloseStatus.NormalClosure : WebSocketCloseStatus.EndpointUnavailable;
            await socket.CloseOutputAsync(closeStatus, statusDescription: null, _cancellation.Token);
            _cancellation.CancelAfter(_closeConfirmationTimeout);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException or ObjectDisposedException)
        {
            await _cancellation.CancelAsync();
        }
    }
}
