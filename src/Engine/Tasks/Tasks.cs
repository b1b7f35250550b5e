namespace Morvane.Engine;

/// <summary>What to do if a task is started while the previous one of its kind is still running.</summary>
public enum OverlapMode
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
    private readonly List<GameTask> _everyFrameTasks = [];
    private readonly List<GameTask> _fixedStepTasks = [];

    /// <summary>Number of running tasks.</summary>
    public int RunningCount => _everyFrameTasks.Count(static task => task.IsRunning) + _fixedStepTasks.Count(static task => task.IsRunning);

    /// <param name="owner">The task is killed when this object is destroyed or becomes inactive.</param>
    /// <param name="tag">Tasks with the same tag can be killed together.</param>
    /// <param name="usesFixedSteps">Runs the task every 0.02 seconds of game time instead of in every frame.</param>
    /// <param name="runWhile">The task is killed as soon as this function returns false.</param>
    public GameTask Run(IEnumerator<Wait> routine, SceneObject? owner = null, string? tag = null, bool usesFixedSteps = false,
        Func<bool>? runWhile = null) =>
        Start(new GameTask(app, routine, owner, tag, usesFixedSteps, runWhile), usesFixedSteps);

    /// <summary>
    /// Runs one task with this tag at a time. If the previous task is still running, <paramref name="overlap"/> says what happens to both tasks.
    /// </summary>
    /// <returns>The new task, or the running one if the new task was dropped.</returns>
    public GameTask RunSingle(string tag, Func<IEnumerator<Wait>> routine, OverlapMode overlap = OverlapMode.Replace, SceneObject? owner = null,
        bool usesFixedSteps = false, Func<bool>? runWhile = null) =>
        RunSingle(FindByTag(tag), routine, overlap, owner, tag, usesFixedSteps, runWhile);

    internal GameTask RunSingle(List<GameTask> previousTasks, Func<IEnumerator<Wait>> routine, OverlapMode overlap, SceneObject? owner, string? tag,
        bool usesFixedSteps, Func<bool>? runWhile)
    {
        foreach (var task in previousTasks.ToArray())
            if (overlap == OverlapMode.Replace || !task.IsRunning)
            {
                task.Kill();
                previousTasks.Remove(task);
            }
        if (previousTasks.Count > 0 && overlap == OverlapMode.Drop)
            return previousTasks[^1];
        var next = new GameTask(app, previousTasks.Count > 0 ? RunAfter(previousTasks[^1], routine) : routine(), owner, tag, usesFixedSteps, runWhile);
        previousTasks.Add(next);
        return Start(next, usesFixedSteps);
    }

    private static IEnumerator<Wait> RunAfter(GameTask previous, Func<IEnumerator<Wait>> routine)
    {
        // Don't use Wait.For(previous): if the new task were killed while it waits, the previous one would be killed, too.
        yield return Wait.Until(() => !previous.IsRunning);
        yield return Wait.For(routine());
    }

    /// <summary>Calls an action after a delay, or immediately if the delay is 0. Kill the task to cancel the call.</summary>
    public GameTask RunDelayed(float seconds, Action action, SceneObject? owner = null, string? tag = null) =>
        Run(WaitAndCall(seconds, action), owner, tag);

    private static IEnumerator<Wait> WaitAndCall(float seconds, Action action)
    {
        if (seconds > 0)
            yield return Wait.Seconds(seconds);
        action();
    }

    private GameTask Start(GameTask task, bool usesFixedSteps)
    {
        (usesFixedSteps ? _fixedStepTasks : _everyFrameTasks).Add(task);
        if (usesFixedSteps)
            task.Update(app.Clock.FixedStepCount, app.Clock.ElapsedSecondsAtFixedStep);
        else
            task.Update(app.Clock.FrameCount, app.Clock.ElapsedSeconds);
        return task;
    }

    /// <returns>Number of running tasks that were killed.</returns>
    public int Kill(string tag) => Kill(FindByTag(tag));

    /// <returns>Number of running tasks that were killed.</returns>
    public int KillAll() => Kill([.. _everyFrameTasks, .. _fixedStepTasks]);

    private static int Kill(List<GameTask> tasks)
    {
        var runningCount = tasks.Count(static task => task.IsRunning);
        foreach (var task in tasks)
            task.Kill();
        return runningCount;
    }

    private List<GameTask> FindByTag(string tag)
    {
        var found = _everyFrameTasks.FindAll(task => task.Tag == tag && !task.HasEnded);
        found.AddRange(_fixedStepTasks.FindAll(task => task.Tag == tag && !task.HasEnded));
        return found;
    }

    internal void Update() => Update(_everyFrameTasks, app.Clock.FrameCount, app.Clock.ElapsedSeconds);

    internal void FixedUpdate() => Update(_fixedStepTasks, app.Clock.FixedStepCount, app.Clock.ElapsedSecondsAtFixedStep);

    private static void Update(List<GameTask> tasks, long stepNumber, double now)
    {
        // Skip tasks that are started during this loop: their first step has already run.
        var count = tasks.Count;
        var hasEndedTasks = false;
        for (var i = 0; i < count; i++)
        {
            tasks[i].Update(stepNumber, now);
            hasEndedTasks |= tasks[i].HasEnded;
        }
        if (hasEndedTasks)
            tasks.RemoveAll(static task => task.HasEnded);
    }
}
