using System.Collections.Concurrent;
using Morvane.World;

namespace Morvane.Player;

/// <summary>Connects to the built-in server by method calls instead of a network.</summary>
internal sealed class BuiltInServerConnection(BuiltInServer server) : ServerConnection
{
    /// <summary>Requests whose responses depend on the player's data. A <see cref="PlayerSaveData"/> is sent with them.</summary>
    private static readonly string[] _requestsWithPlayerData = ["user_reload", "objectives", "ingame_purchase"];

    /// <summary>
    /// Messages that the game hasn't processed yet. <see cref="GameWorld.Commit"/> adds them on a background thread, while the main thread may be
    /// removing earlier ones.
    /// </summary>
    private readonly ConcurrentQueue<string> _receivedMessages = [];

    /// <summary>Only accessed by the server's background jobs, which run one after another.</summary>
    private Session? _session;

    /// <summary>Messages to the server that wait until all earlier responses are processed. Null if none has to wait.</summary>
    private Queue<string>? _delayedMessages;

    public override void Open() => server.Execute(
        work: _ =>
        {
            _session = new Session(send: _receivedMessages.Enqueue, close: () => { });
            return true;
        },
        onCompleted: _ => RaiseOpened(),
        onFailed: error => RaiseFailed(error));

    public override void Send(string message)
    {
        if (_delayedMessages is not null)
            _delayedMessages.Enqueue(message);
        else if (NeedsPlayerData(message))
        {
            // Delay this message until all earlier responses are processed. They may still change the player's data, which is sent with the message.
            _delayedMessages = new([message]);
            Execute(static _ => { }, SendDelayedMessages);
        }
        else
            Execute(world => world.Process(_session!, message));
    }

    private static bool NeedsPlayerData(string message) =>
        _requestsWithPlayerData.Any(request => message.StartsWith($$"""{"request":"{{request}}",""", StringComparison.Ordinal));

    private void SendDelayedMessages()
    {
        var messages = _delayedMessages!;
        _delayedMessages = null;
        var first = messages.Dequeue();
        var playerData = PlayerSaveDataFactory.TryCreate();
        Execute(world => world.Process(_session!, first, playerData));
        // One of the others may need the player's data, too, and delay those behind it again.
        foreach (var message in messages)
            Send(message);
    }

    /// <summary>Called once a second, so that the server can send push messages.</summary>
    public void Tick() => Execute(world => world.Tick());

    /// <summary>Runs work on the server, and then processes all messages that the server has sent so far.</summary>
    /// <param name="onMessagesProcessed">Called when all these messages are processed.</param>
    private void Execute(Action<GameWorld> work, Action? onMessagesProcessed = null)
    {
        server.Execute(WorkAndCheckIfClosed, ProcessMessages, onFailed: error => RaiseFailed(error));

        bool WorkAndCheckIfClosed(GameWorld world)
        {
            work(world);
            return _session!.IsClosed;
        }

        void ProcessMessages(bool isClosed)
        {
            while (_receivedMessages.TryDequeue(out var message))
                RaiseMessageReceived(message);
            if (isClosed)
                RaiseClosed(1000, "The server has closed the connection");
            onMessagesProcessed?.Invoke();
        }
    }

    protected override void Disconnect() => server.Execute(
        work: world =>
        {
            if (_session is not null)
                world.Disconnect(_session);
            return true;
        },
        onCompleted: _ => { },
        onFailed: _ => { });
}
