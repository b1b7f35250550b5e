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

    public override void Open() =>
        server.Execute(_ => _session = new Session(_receivedMessages.Enqueue, () => { }), _ => RaiseOpened(), error => RaiseFailed(error.Message));

    public override void Send(string message)
    {
        if (_delayedMessages is not null)
            _delayedMessages.Enqueue(message);
        else if (_requestsWithPlayerData.Any(request => message.StartsWith($$"""{"request":"{{request}}",""", StringComparison.Ordinal)))
        {
            // Delay this message until all earlier responses are processed. They may still change the player's data, which is sent with the message.
            _delayedMessages = new([message]);
            Execute(static _ => { }, SendDelayedMessages);
        }
        else
            Execute(world => world.Process(_session!, message));
    }

    private void SendDelayedMessages()
    {
        var first = _delayedMessages!.Dequeue();
        var rest = _delayedMessages;
        _delayedMessages = null;
        var copy = PlayerSaveDataFactory.TryCreate();
        Execute(world => world.Process(_session!, first, copy));
        foreach (var message in rest)
            Send(message);
    }

    /// <summary>Called once a second, so that the server can send push messages.</summary>
    public void Tick() => Execute(world => world.Tick());

    /// <summary>Runs work on the server, and then processes all messages that the server has sent so far.</summary>
    /// <param name="onMessagesProcessed">Called when all these messages are processed.</param>
    private void Execute(Action<GameWorld> work, Action? onMessagesProcessed = null) => server.Execute(world =>
    {
        work(world);
        return _session!.IsClosed;
    }, isClosed =>
    {
        while (_receivedMessages.TryDequeue(out var message))
            RaiseMessageReceived(message);
        if (isClosed)
            RaiseClosed(1000, "The server has closed the connection");
        onMessagesProcessed?.Invoke();
    }, error => RaiseFailed(error.Message));

    protected override void Disconnect() => server.Execute(world =>
    {
        if (_session is not null)
            world.Disconnect(_session);
        return true;
    }, _ => { }, _ => { });
}
