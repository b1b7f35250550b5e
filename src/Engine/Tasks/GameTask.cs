namespace Morvane.Engine;

/// <summary>A coroutine that runs over several frames. Started by <see cref="Tasks"/>.</summary>
public sealed class GameTask
{
    /// <summary>
    /// Maximum number of waits in one step. If a wait is already over, the coroutine continues in the same step, and an endless loop of such waits
    /// would hang the game.
    /// </summary>
    private const int MostWaitsInAStep = 1000;

    private readonly App _app;
    private readonly SceneObject? _bound;
    private readonly int _boundSince;
    private readonly Func<bool>? _runWhile;
    private readonly bool _fixedStep;
    private IEnumerator<Wait> _routine;
    private Stack<IEnumerator<Wait>>? _callers;
    private Wait _wait;
    private double _due;
    private long _lastStep = -1;
    private int _waiting;
    private bool _ended, _paused, _stepping;

    internal GameTask(App app, IEnumerator<Wait> routine, SceneObject? bound, string? tag, bool fixedStep, Func<bool>? runWhile)
    {
        (_app, _routine, _bound, Tag, _fixedStep, _runWhile) = (app, routine, bound, tag, fixedStep, runWhile);
        _boundSince = bound?.TimesHidden ?? 0;
    }

    public string? Tag { get; }

    /// <summary>True until the task has ended or was killed, also while it is paused.</summary>
    public bool Running => !_ended && BoundLives;
    internal bool Ended => _ended;

    /// <summary>
    /// False if the bound object has been inactive since the task was started. This stays false when the object is active again, because it may then
    /// be used for something else.
    /// </summary>
    private bool BoundLives => _bound is null || _bound.ActiveInTree && _bound.TimesHidden == _boundSince;

    private double Now => _fixedStep ? _app.Clock.FixedSeconds : _app.Clock.Seconds;

    /// <summary>Runs the next step if it is due.</summary>
    internal void Update(long step, double now)
    {
        if (_ended)
            return;
        try
        {
            if (!BoundLives || _runWhile?.Invoke() == false)
                Kill();
            else if (!_paused && step != _lastStep && now >= _due && _wait.Over)
                Step(step);
        }
        catch (Exception error)
        {
            _app.Report(error);
            Kill();
        }
    }

    private void Step(long step)
    {
        _lastStep = step;
        _stepping = true;
        var goesOn = false;
        try
        {
            goesOn = RunToNextWait();
        }
        catch (Exception error)
        {
            _app.Report(error);
        }
        _stepping = false;
        if (goesOn && !_ended)
        {
            if (_paused)
                HoldWait(true);
            return;
        }
        _ended = true;
        StopWaiting()?.Kill();
        Unwind();
    }

    /// <returns>False if the coroutine has ended.</returns>
    private bool RunToNextWait()
    {
        for (var waits = 0; waits < MostWaitsInAStep; waits++)
        {
            StopWaiting();
            if (!_routine.MoveNext())
            {
                if (_callers is not { Count: > 0 })
                    return false;
                _routine.Dispose();
                _routine = _callers.Pop();
            }
            else if (_routine.Current.What is IEnumerator<Wait> inner)
            {
                (_callers ??= []).Push(_routine);
                _routine = inner;
            }
            else
            {
                _wait = _routine.Current;
                _due = _wait.Time > 0 ? Now + _wait.Time - Clock.Rounding : 0;
                if (_wait.What is GameTask task)
                    task._waiting++;
                if (_wait.What is null || !_wait.Over)
                    return true;
            }
            if (_ended)
                return false;
        }
        return true;
    }

    /// <returns>The task that this one was waiting for. Null if other tasks are waiting for it, too.</returns>
    private GameTask? StopWaiting()
    {
        var task = _wait.What as GameTask;
        _wait = default;
        return task is not null && --task._waiting == 0 ? task : null;
    }

    /// <summary>
    /// Kills this task, and also the task that it waits for, unless other tasks wait for that one, too. The coroutines' <c>finally</c> blocks are
    /// executed.
    /// </summary>
    public void Kill()
    {
        if (_ended)
            return;
        _ended = true;
        StopWaiting()?.Kill();
        // A running coroutine can't be disposed. If it kills its own task, it continues until its next wait.
        if (!_stepping)
            Unwind();
    }

    private void Unwind()
    {
        do
            try
            {
                _routine.Dispose();
            }
            catch (Exception error)
            {
                _app.Report(error);
            }
        while (_callers?.TryPop(out _routine!) == true);
    }

    /// <summary>
    /// Pauses this task, and also the task that it waits for, unless other tasks wait for that one, too. Tweens and delayed calls that were started
    /// by a paused task continue.
    /// </summary>
    public void Pause() => SetPaused(true);

    public void Resume() => SetPaused(false);

    private void SetPaused(bool paused)
    {
        if (_paused == paused || _ended)
            return;
        _paused = paused;
        if (!_stepping)
            HoldWait(paused);
    }

    private void HoldWait(bool hold)
    {
        // While paused, _due is the remaining time instead of the due time.
        if (_due != 0)
            _due += hold ? -Now : Now;
        if (_wait.What is GameTask { _waiting: 1 } task)
            task.SetPaused(hold);
    }
}
