namespace Morvane.Engine;

/// <summary>What a routine waits for before its next step. <c>default</c> is one frame.</summary>
public readonly struct Wait
{
    private Wait(object what) => What = what;

    /// <summary>A condition, task, tween or routine; none for plain time.</summary>
    internal object? What { get; }
    internal float Time { get; private init; }

    /// <summary>Until the next frame; in a task on the fixed step, until the next fixed step.</summary>
    public static Wait Frame => default;

    /// <summary>Game time; at least one frame.</summary>
    public static Wait Seconds(float seconds) => new() { Time = seconds };

    /// <summary>Asked once a frame; goes on at once if it holds already.</summary>
    public static Wait Until(Func<bool> condition) => new(condition);

    /// <summary>Until that task has ended. Ending or pausing the waiting one does the same to it, unless others wait for it too.</summary>
    public static Wait For(GameTask task) => new(task);

    /// <summary>Until that tween has ended, in whatever way.</summary>
    public static Wait For(Tween tween) => new(tween);

    /// <summary>Runs another routine as a part of this one.</summary>
    public static Wait For(IEnumerator<Wait> routine) => new(routine);

    internal bool Over => What switch
    {
        null => true,
        Func<bool> condition => condition(),
        GameTask task => !task.Running,
        Tween tween => !tween.Running,
        _ => false,
    };
}
