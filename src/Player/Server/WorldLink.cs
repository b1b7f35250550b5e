using Morvane.World;

namespace Morvane.Player;

/// <summary>Asks the world at home by a call.</summary>
internal sealed class WorldLink(HomeWorld home) : Link
{
    /// <summary>Requests whose answers depend on what the player has. With them goes what he has by the game's own files.</summary>
    private static readonly string[] _aboutThePlayer = ["user_reload", "objectives", "ingame_purchase"];

    private readonly Queue<string> _heard = [];
    private Visit? _visit;

    /// <summary>What waits until all earlier answers have reached the game.</summary>
    private Queue<string>? _held;

    public override void Open() => home.Do(_ => _visit = new Visit(_heard.Enqueue, () => { }), _ => TellOpened(), error => TellFailed(error.Message));

    public override void Send(string message)
    {
        if (_held is not null)
            _held.Enqueue(message);
        else if (_aboutThePlayer.Any(request => message.StartsWith($$"""{"request":"{{request}}",""", StringComparison.Ordinal)))
        {
            // Earlier answers may still bring the player something.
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

    /// <summary>Once a second: somebody else may say something.</summary>
    public void Tick() => Do(world => world.Tick());

    private void Do(Action<GameWorld> work) => home.Do(world =>
    {
        work(world);
        // What it says is said with the commit, which follows.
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
