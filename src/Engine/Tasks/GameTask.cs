namespace Morvane.Engine;

/// <summary>A coroutine that runs over several frames. Started by <see cref="Tasks"/>.</summary>
public sealed class GameTask
{
    /// <summary>
    /// Maximum number of waits in one step. If a wait is already over, the coroutine continues in the same step, and an endless loop of such waits
    /// would hang the game.
    /// </summary>
    private const int MaxWaitsPerStep = 1000;

    private readonly App _app;
    private readonly SceneObject? _owner;
    private readonly int _ownerDeactivationCountAtStart;
    private readonly Func<bool>? _runWhile;
    private readonly bool _usesFixedSteps;
    private IEnumerator<Wait> _routine;
    private Stack<IEnumerator<Wait>>? _callingRoutines;
    private Wait _wait;
    private double _dueTime;
    private long _lastStepNumber = -1;
    private int _waitingTaskCount;
    private bool _hasEnded, _isPaused, _isStepping;

    internal GameTask(App app, IEnumerator<Wait> routine, SceneObject? owner, string? tag, bool usesFixedSteps, Func<bool>? runWhile)
    {
        _app = app;
        _routine = routine;
        _owner = owner;
        Tag = tag;
        _usesFixedSteps = usesFixedSteps;
        _runWhile = runWhile;
        _ownerDeactivationCountAtStart = owner?.DeactivationCount ?? 0;
    }

    public string? Tag { get; }

    /// <summary>True until the task ends or is killed, even while it is paused.</summary>
    public bool IsRunning => !_hasEnded && IsOwnerActive;
    internal bool HasEnded => _hasEnded;

    /// <summary>
    /// Whether the owner has been active ever since the task was started. The task doesn't continue when its owner becomes active again, because
    /// the object may then be used for something else.
    /// </summary>
    private bool IsOwnerActive => _owner is null || _owner.ActiveInTree && _owner.DeactivationCount == _ownerDeactivationCountAtStart;

    private double Now => _usesFixedSteps ? _app.Clock.ElapsedSecondsAtFixedStep : _app.Clock.ElapsedSeconds;

    /// <summary>Runs the next step if it is due.</summary>
    internal void Update(long stepNumber, double now)
    {
        if (_hasEnded)
            return;
        try
        {
            if (!IsOwnerActive || _runWhile?.Invoke() == false)
                Kill();
            else if (!_isPaused && stepNumber != _lastStepNumber && now >= _dueTime && _wait.IsOver)
                RunStep(stepNumber);
        }
        catch (Exception error)
        {
            _app.ReportError(error);
            Kill();
        }
    }

    private void RunStep(long stepNumber)
    {
        _lastStepNumber = stepNumber;
        _isStepping = true;
        var continues = false;
        try
        {
            continues = TryRunToNextWait();
        }
        catch (Exception error)
        {
            _app.ReportError(error);
        }
        _isStepping = false;
        if (continues && !_hasEnded)
        {
            if (_isPaused)
                PauseOrResumeWait(true);
            return;
        }
        _hasEnded = true;
        DetachAwaitedTask()?.Kill();
        DisposeRoutines();
    }

    /// <returns>False if the coroutine has ended.</returns>
    private bool TryRunToNextWait()
    {
        for (var waitCount = 0; waitCount < MaxWaitsPerStep; waitCount++)
        {
            DetachAwaitedTask();
            if (!_routine.MoveNext())
            {
                if (_callingRoutines is not { Count: > 0 })
                    return false;
                _routine.Dispose();
                _routine = _callingRoutines.Pop();
            }
            else if (_routine.Current.AwaitedObject is IEnumerator<Wait> inner)
            {
                (_callingRoutines ??= []).Push(_routine);
                _routine = inner;
            }
            else
            {
                _wait = _routine.Current;
                _dueTime = _wait.DurationSeconds > 0 ? Now + _wait.DurationSeconds - Clock.RoundingToleranceSeconds : 0;
                if (_wait.AwaitedObject is GameTask task)
                    task._waitingTaskCount++;
                if (_wait.AwaitedObject is null || !_wait.IsOver)
                    return true;
            }
            if (_hasEnded)
                return false;
        }
        return true;
    }

    /// <summary>Stops waiting for a task, time or condition.</summary>
    /// <returns>The task that this task was waiting for, if no other task waits for it. Otherwise null.</returns>
    private GameTask? DetachAwaitedTask()
    {
        var task = _wait.AwaitedObject as GameTask;
        _wait = default;
        return task is not null && --task._waitingTaskCount == 0 ? task : null;
    }

    /// <summary>
    /// Kills this task. The task that it waits for is killed as well, unless other tasks also wait for it. The coroutines' <c>finally</c> blocks
    /// are executed.
    /// </summary>
    public void Kill()
    {
        if (_hasEnded)
            return;
        _hasEnded = true;
        DetachAwaitedTask()?.Kill();
        // A running coroutine can't be disposed. If it kills its own task, it continues until its next wait.
        if (!_isStepping)
            DisposeRoutines();
    }

    /// <summary>Disposes the running coroutine, and then those that wait for it, from the innermost to the outermost.</summary>
    private void DisposeRoutines()
    {
        DisposeSafely(_routine);
        while (_callingRoutines is { Count: > 0 })
            DisposeSafely(_callingRoutines.Pop());
    }

    private void DisposeSafely(IEnumerator<Wait> routine)
    {
        try
        {
            routine.Dispose();
        }
        catch (Exception error)
        {
            _app.ReportError(error);
        }
    }

    /// <summary>
    /// Pauses this task. The task that it waits for is paused as well, unless other tasks also wait for it. Tweens and delayed calls started by this
    /// task aren't paused.
    /// </summary>
    public void Pause() => SetPaused(true);

    public void Resume() => SetPaused(false);

    private void SetPaused(bool isPaused)
    {
        if (_isPaused == isPaused || _hasEnded)
            return;
        _isPaused = isPaused;
        if (!_isStepping)
            PauseOrResumeWait(isPaused);
    }

    private void PauseOrResumeWait(bool isPaused)
    {
        // While paused, _dueTime is the remaining time instead of the due time.
        if (_dueTime != 0)
            _dueTime += isPaused ? -Now : Now;
        if (_wait.AwaitedObject is GameTask { _waitingTaskCount: 1 } task)
            task.SetPaused(isPaused);
    }
}
