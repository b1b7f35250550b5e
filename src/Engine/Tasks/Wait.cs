namespace Morvane.Engine;

/// <summary>Condition that a coroutine waits for before it continues. The default value waits for one frame.</summary>
public readonly struct Wait
{
    private Wait(object target) => AwaitedObject = target;

    /// <summary>The condition, task, tween or routine to wait for; null if only time has to pass.</summary>
    internal object? AwaitedObject { get; }
    internal float DurationSeconds { get; private init; }

    /// <summary>Waits until the next frame. In a task with fixed steps, waits until the next step.</summary>
    public static Wait NextFrame => default;

    /// <summary>Waits for some seconds of game time, but at least one frame.</summary>
    public static Wait Seconds(float seconds) => new() { DurationSeconds = seconds };

    /// <summary>Waits until a condition is true. The condition is checked immediately, and then in every frame.</summary>
    public static Wait Until(Func<bool> condition) => new(condition);

    /// <summary>
    /// Waits until another task has ended. If the waiting task is killed or paused, so is the awaited task, unless more tasks are waiting for it.
    /// </summary>
    public static Wait For(GameTask task) => new(task);

    /// <summary>Waits until a tween has ended, whether it was completed or killed.</summary>
    public static Wait For(Tween tween) => new(tween);

    /// <summary>Runs another coroutine as part of this one.</summary>
    public static Wait For(IEnumerator<Wait> routine) => new(routine);

    internal bool IsOver => AwaitedObject switch
    {
        null => true,
        Func<bool> condition => condition(),
        GameTask task => !task.IsRunning,
        Tween tween => !tween.IsRunning,
        _ => false,
    };
}
