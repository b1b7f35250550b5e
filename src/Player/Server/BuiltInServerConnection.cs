using Morvane.World;

namespace Morvane.Player;

/// <summary>Connects to the built-in server by method calls instead of a network.</summary>
internal sealed class BuiltInServerConnection(BuiltInServer server) : ServerConnection
{
    /// <summary>Requests whose responses depend on the player's data. A <see cref="PlayerSaveData"/> is sent with them.</summary>
    private static readonly string[] _requestsWithPlayerData = ["user_reload", "objectives", "ingame_purchase"];

    private readonly Queue<string> _receivedMessages = [];
    private Session? _session;

    /// <summary>Messages that wait until all earlier responses are processed. Null if none has to wait.</summary>
    private Queue<string>? _delayedMessages;

    public override void Open() =>
        server.Execute(_ => _session = new Session(_receivedMessages.Enqueue, () => { }), _ => RaiseOpened(), error => RaiseFailed(error.Message));

    public override void Send(string message)
    {
        if (_delayedMessages is not null)
            _delayedMessages.Enqueue(message);
        else if (_requestsWithPlayerData.Any(request => message.StartsWith($$"""{"request":"{{request}}",""", StringComparison.Ordinal)))
        {
            // Earlier responses may still change the player's data, so wait for them before copying it.
            _delayedMessages = new([message]);
            server.Execute(_ => true, _ => SendDelayedMessages(), error => RaiseFailed(error.Message));
        }
        else
            Execute(world => world.Process(_session!, message));
    }

    private void SendDelayedMessages()
    {
        var (first, rest) = (_delayedMessages!.Dequeue(), _delayedMessages);
        _delayedMessages = null;
        var copy = PlayerSaveDataFactory.TryCreate();
        Execute(world => world.Process(_session!, first, copy));
        foreach (var message in rest)
            Send(message);
    }

    /// <summary>Called once a second, so that the server can send push messages.</summary>
    public void Tick() => Execute(world => world.Tick());

    private void Execute(Action<GameWorld> work) => server.Execute(world =>
    {
        work(world);
        // The server's messages are delivered by GameWorld.Commit, which BuiltInServer calls next.
        return _session!;
    }, session =>
    {
        while (_receivedMessages.TryDequeue(out var message))
            RaiseMessageReceived(message);
        if (session.IsClosed)
            RaiseClosed(1000, "The server has closed the connection");
    }, error => RaiseFailed(error.Message));

    protected override void Disconnect() => server.Execute(world =>
    {
        if (_session is not null)
            world.Disconnect(_session);
        return true;
    }, _ => { }, _ => { });
}
