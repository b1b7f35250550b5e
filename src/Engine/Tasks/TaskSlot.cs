namespace Morvane.Engine;

/// <summary>Holds at most one running task: the handle of something that must not run twice.</summary>
public sealed class TaskSlot(App app)
{
    private readonly List<GameTask> _tasks = [];

    public bool Running => _tasks.Exists(static task => task.Running);

    /// <returns>The new task, or the running one if the new was dropped.</returns>
    public GameTask Run(Func<IEnumerator<Wait>> routine, Busy busy = Busy.Replace, SceneObject? bound = null, string? tag = null,
        bool fixedStep = false, Func<bool>? runWhile = null) =>
        app.Tasks.RunSingle(_tasks, routine, busy, bound, tag, fixedStep, runWhile);

    /// <summary>Ends the running task and those that wait for their turn.</summary>
    public void Kill()
    {
        foreach (var task in _tasks.ToArray())
            task.Kill();
        _tasks.Clear();
    }

    public void Pause() => _tasks.ForEach(static task => task.Pause());
    public void Resume() => _tasks.ForEach(static task => task.Resume());
}
