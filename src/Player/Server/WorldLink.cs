using Morvane.World;

namespace Morvane.Player;

/// <summary>Connects to the built-in server by method calls instead of a network.</summary>
internal sealed class WorldLink(HomeWorld home) : Link
{
    /// <summary>Requests whose responses depend on the player's data. An <see cref="OwnCopy"/> is sent with them.</summary>
    private static readonly string[] _aboutThePlayer = ["user_reload", "objectives", "ingame_purchase"];

    private readonly Queue<string> _heard = [];
    private Visit? _visit;

    /// <summary>Messages that wait until all earlier responses are processed. Null if none has to wait.</summary>
    private Queue<string>? _held;

    public override void Open() => home.Do(_ => _visit = new Visit(_heard.Enqueue, () => { }), _ => TellOpened(), error => TellFailed(error.Message));

    public override void Send(string message)
    {
        if (_held is not null)
            _held.Enqueue(message);
        else if (_aboutThePlayer.Any(request => message.StartsWith($$"""{"request":"{{request}}",""", StringComparison.Ordinal)))
        {
            // Earlier responses may still change the player's data, so wait for them before copying it.
            _held = new([message]);
            home.Do(_ => true, _ => SendHeld(), error => TellFailed(error.Message));
        }
        else
            Do(world => world.Take(_visit!, message));
    }

    private void SendHeld()
    {
        var (first, rest) = (_held!.Dequeue(), _held);
        _held = null;
        var copy = OwnCopy.Take();
        Do(world => world.Take(_visit!, first, copy));
        foreach (var message in rest)
            Send(message);
    }

    /// <summary>Called once a second, so that the server can send push messages.</summary>
    public void Tick() => Do(world => world.Tick());

    private void Do(Action<GameWorld> work) => home.Do(world =>
    {
        work(world);
        // The server's messages are delivered by GameWorld.Commit, which HomeWorld calls next.
        return _visit!;
    }, visit =>
    {
        while (_heard.TryDequeue(out var message))
            TellHeard(message);
        if (visit.IsClosed)
            TellClosed(1000, "The world has closed the door");
    }, error => TellFailed(error.Message));

    protected override void HangUp() => home.Do(world =>
    {
        if (_visit is not null)
            world.Leave(_visit);
        return true;
    }, _ => { }, _ => { });
}
