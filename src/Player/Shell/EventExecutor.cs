using System.Collections.Concurrent;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Takes what outside services call on threads of their own, and runs it in the next frame, where all of the game runs.</summary>
public sealed class EventExecutor : Behaviour
{
    private readonly ConcurrentQueue<Action> _actionsInQueue = new();

    private static EventExecutor _instance = null!;

    protected override void OnCreated() => _instance = this;

    /// <summary>Callable from any thread. What an action asks for runs right after it.</summary>
    public static void ExecuteInUpdate(Action action)
    {
        _instance._actionsInQueue.Enqueue(action);
        _instance.App.Jobs.Post(_instance.RunAll);
    }

    private void RunAll()
    {
        while (_actionsInQueue.TryDequeue(out var action))
            action();
    }
}
