namespace Morvane.Engine;

/// <summary>Runs one task at a time. If the previous task is still running, <see cref="OverlapMode"/> says what happens to both tasks.</summary>
public sealed class TaskSlot(App app)
{
    /// <summary>The running task, followed by those that wait for it to end. Ended tasks are removed when the next one is started.</summary>
    private readonly List<GameTask> _tasks = [];

    public bool IsRunning => _tasks.Exists(static task => task.IsRunning);

    /// <returns>The new task, or the running one if the new task was dropped.</returns>
    public GameTask Run(Func<IEnumerator<Wait>> routine, OverlapMode overlap = OverlapMode.Replace, SceneObject? owner = null, string? tag = null,
        bool usesFixedSteps = false, Func<bool>? runWhile = null) =>
        app.Tasks.RunSingle(_tasks, routine, overlap, owner, tag, usesFixedSteps, runWhile);

    /// <summary>Kills the running task, and those that wait for it to end.</summary>
    public void Kill()
    {
        foreach (var task in _tasks.ToArray())
            task.Kill();
        _tasks.Clear();
    }

    public void Pause() => _tasks.ForEach(static task => task.Pause());
    public void Resume() => _tasks.ForEach(static task => task.Resume());
}
