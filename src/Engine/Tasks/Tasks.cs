namespace Morvane.Engine;

/// <summary>What to do if a task is started while the previous one of its kind is still running.</summary>
public enum Busy
{
    /// <summary>Kills the running task.</summary>
    Replace,

    /// <summary>Doesn't start the new task.</summary>
    Drop,

    /// <summary>Starts the new task when the running one has ended.</summary>
    Wait,
}

/// <summary>Runs coroutines over several frames. The first step of a coroutine runs within the call that starts it.</summary>
public sealed class Tasks(App app)
{
    private readonly List<GameTask> _frame = [];
    private readonly List<GameTask> _fixed = [];

    /// <summary>Number of running tasks.</summary>
    public int Running => _frame.Count(static task => task.Running) + _fixed.Count(static task => task.Running);

    /// <param name="bound">The task is killed when this object is destroyed or becomes inactive.</param>
    /// <param name="tag">Tasks with the same tag can be killed together.</param>
    /// <param name="fixedStep">Runs the task every 0.02 seconds of game time instead of in every frame.</param>
    /// <param name="runWhile">The task is killed as soon as this function returns false.</param>
    public GameTask Run(IEnumerator<Wait> routine, SceneObject? bound = null, string? tag = null, bool fixedStep = false,
        Func<bool>? runWhile = null) =>
        Start(new GameTask(app, routine, bound, tag, fixedStep, runWhile), fixedStep);

    /// <summary>Runs at most one task with this tag at a time.</summary>
    /// <returns>The new task, or the running one if the new task was dropped.</returns>
    public GameTask RunSingle(string tag, Func<IEnumerator<Wait>> routine, Busy busy = Busy.Replace, SceneObject? bound = null,
        bool fixedStep = false, Func<bool>? runWhile = null) =>
        RunSingle(Tagged(tag), routine, busy, bound, tag, fixedStep, runWhile);

    internal GameTask RunSingle(List<GameTask> former, Func<IEnumerator<Wait>> routine, Busy busy, SceneObject? bound, string? tag,
        bool fixedStep, Func<bool>? runWhile)
    {
        foreach (var task in former.ToArray())
            if (busy == Busy.Replace || !task.Running)
            {
                task.Kill();
                former.Remove(task);
            }
        if (former.Count > 0 && busy == Busy.Drop)
            return former[^1];
        var next = new GameTask(app, former.Count > 0 ? After(former[^1], routine) : routine(), bound, tag, fixedStep, runWhile);
        former.Add(next);
        return Start(next, fixedStep);
    }

    private static IEnumerator<Wait> After(GameTask former, Func<IEnumerator<Wait>> routine)
    {
        // Don't use Wait.For(former): if the new task were killed while it waits, the former one would be killed, too.
        yield return Wait.Until(() => !former.Running);
        yield return Wait.For(routine());
    }

    /// <summary>Calls an action after a delay, or immediately if the delay is 0. Kill the task to cancel the call.</summary>
    public GameTask Call(float seconds, Action action, SceneObject? bound = null, string? tag = null) =>
        Run(CallLater(seconds, action), bound, tag);

    private static IEnumerator<Wait> CallLater(float seconds, Action action)
    {
        if (seconds > 0)
            yield return Wait.Seconds(seconds);
        action();
    }

    private GameTask Start(GameTask task, bool fixedStep)
    {
        (fixedStep ? _fixed : _frame).Add(task);
        if (fixedStep)
            task.Update(app.Clock.FixedSteps, app.Clock.FixedSeconds);
        else
            task.Update(app.Clock.Frame, app.Clock.Seconds);
        return task;
    }

    /// <returns>Number of running tasks that were killed.</returns>
    public int Kill(string tag) => Kill(Tagged(tag));

    /// <returns>Number of running tasks that were killed.</returns>
    public int KillAll() => Kill([.. _frame, .. _fixed]);

    private static int Kill(List<GameTask> tasks)
    {
        var running = tasks.Count(static task => task.Running);
        foreach (var task in tasks)
            task.Kill();
        return running;
    }

    private List<GameTask> Tagged(string tag)
    {
        var found = _frame.FindAll(task => task.Tag == tag && !task.Ended);
        found.AddRange(_fixed.FindAll(task => task.Tag == tag && !task.Ended));
        return found;
    }

    internal void Update() => Update(_frame, app.Clock.Frame, app.Clock.Seconds);

    internal void FixedUpdate() => Update(_fixed, app.Clock.FixedSteps, app.Clock.FixedSeconds);

    private static void Update(List<GameTask> tasks, long step, double now)
    {
        // Skip tasks that are started during this loop: their first step has already run.
        var count = tasks.Count;
        var ended = false;
        for (var i = 0; i < count; i++)
        {
            tasks[i].Update(step, now);
            ended |= tasks[i].Ended;
        }
        if (ended)
            tasks.RemoveAll(static task => task.Ended);
    }
}
