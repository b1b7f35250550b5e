namespace Morvane.Engine;

/// <summary>How a tween repeats after its first loop.</summary>
public enum LoopMode
{
    /// <summary>Starts again from the beginning.</summary>
    Restart,

    /// <summary>Alternates between forward and backward. Each direction counts as a loop.</summary>
    YoYo,

    /// <summary>Each loop starts at the value with which the previous loop ended.</summary>
    Increment,
}

/// <summary>Changes a value over time. Starts automatically, so set its <see cref="TweenOptions"/> in the expression that creates it.</summary>
/// <remarks>The start value is read after the delay. Tweens also run on inactive objects, and are killed when their target is destroyed.</remarks>
public abstract class Tween
{
    private double _time;
    private bool _hasStartValue, _started, _isComplete, _isPaused;

    internal Tween(App app)
    {
        App = app;
        CreatedFrame = app.Clock.FrameCount;
        app.Tweens.Add(this);
    }

    /// <summary>Factor for the speed. Ignored for tweens in a sequence, which has a speed of its own.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>Whether the tween has neither reached its end nor been killed. It may be paused.</summary>
    public bool IsRunning => !Ended && !_isComplete;

    internal App App { get; }
    internal float Duration { get; set; }
    internal float Delay { get; set; }
    internal int LoopCount { get; set; } = 1;
    internal LoopMode LoopMode { get; set; }
    internal Ease Ease { get; set; } = Ease.OutQuad;
    internal Curve? Curve { get; set; }
    internal string? Id { get; set; }
    internal object? Target { get; set; }
    internal bool IsKeptAfterEnd { get; set; }
    internal Action? Started { get; set; }
    internal Action? Updated { get; set; }
    internal Action? Completed { get; set; }
    internal Action? Killed { get; set; }

    /// <summary>Frame in which the tween was created. The tween runs from the next frame on.</summary>
    internal long CreatedFrame { get; }
    internal bool IsInSequence { get; set; }
    internal bool Ended { get; private set; }

    /// <summary>Total seconds of the delay and all loops. Infinite for an endless tween.</summary>
    internal double TotalDuration => Delay + (LoopCount < 0 ? double.PositiveInfinity : (double)Duration * LoopCount);

    /// <summary>Whether the target is destroyed.</summary>
    internal virtual bool IsOrphaned =>
        Target is SceneObject { IsDestroyed: true } or Behaviour { IsDestroyed: true } or Tween { Ended: true };

    /// <summary>Whether the tween changes anything. False if it only waits or runs callbacks.</summary>
    internal virtual bool ChangesValue => true;

    /// <summary>Whether the start value is already applied during the delay.</summary>
    private protected virtual bool ShowsStartDuringDelay => false;

    private protected virtual void ReadStartValue() { }

    /// <summary>Sets the target to the value that belongs to a progress.</summary>
    /// <param name="loop">Index of the current loop, starting at 0.</param>
    /// <param name="progress">Eased progress within the current loop, from 0 to 1. Some eases overshoot this range.</param>
    private protected abstract void Show(int loop, float progress, bool skipCallbacks);

    internal void Update(float seconds)
    {
        if (Ended)
            return;
        if (IsOrphaned)
            End();
        else if (!_isPaused && !_isComplete)
            Advance(_time + seconds * Speed);
    }

    private void Advance(double time)
    {
        try
        {
            GoTo(time, false);
        }
        catch (Exception error)
        {
            App.ReportError(error);
            End();
        }
        if (_isComplete && !IsKeptAfterEnd)
            End();
    }

    /// <summary>Jumps to a time in seconds, counted from the start of the delay.</summary>
    internal void GoTo(double time, bool skipCallbacks)
    {
        var length = TotalDuration;
        _time = time > length - Clock.RoundingTolerance ? length : Math.Max(time, 0);
        if (_time < Delay - Clock.RoundingTolerance)
        {
            if (_started)
                Reset();
            else if (!_hasStartValue && ShowsStartDuringDelay)
            {
                EnsureStartValue();
                ShowStart();
            }
            return;
        }
        if (!_started)
        {
            _started = true;
            InvokeCallback(Started, skipCallbacks);
            if (Ended)
                return;
        }
        EnsureStartValue();
        var (loop, part) = GetLoopAt(_time - Delay);
        ShowEased(loop, part, skipCallbacks);
        InvokeCallback(Updated, skipCallbacks);
        if (_time < length)
            _isComplete = false;
        else if (!_isComplete)
        {
            _isComplete = true;
            InvokeCallback(Completed, skipCallbacks);
        }
    }

    /// <summary>Returns the index of the loop at a time, and the progress within this loop from 0 to 1, without the ease.</summary>
    private (int Round, float Part) GetLoopAt(double time)
    {
        if (Duration <= 0)
            return (Math.Max(LoopCount, 1) - 1, 1);
        var rounds = time / Duration;
        var loop = LoopCount < 0 ? (int)rounds : Math.Min((int)rounds, LoopCount - 1);
        return (loop, (float)Math.Min(rounds - loop, 1));
    }

    private void EnsureStartValue()
    {
        if (_hasStartValue)
            return;
        _hasStartValue = true;
        ReadStartValue();
    }

    private protected virtual void ShowStart() => ShowEased(0, 0, true);

    private void ShowEased(int loop, float progress, bool skipCallbacks)
    {
        if (LoopMode == LoopMode.YoYo && loop % 2 == 1)
            progress = 1 - progress;
        Show(loop, Curve?.Evaluate(progress) ?? Ease.Evaluate(progress), skipCallbacks);
    }

    /// <summary>Goes back to the start of the delay, and sets the target to its start value.</summary>
    internal void Reset()
    {
        if (_hasStartValue)
            ShowStart();
        _time = 0;
        _started = _isComplete = false;
    }

    /// <summary>Resets the tween without changing its target. When it is played again, it reads a new start value.</summary>
    internal virtual void ResetState()
    {
        _time = 0;
        _hasStartValue = _started = _isComplete = false;
    }

    private void InvokeCallback(Action? callback, bool skipCallbacks)
    {
        if (!skipCallbacks && !Ended)
            InvokeCallback(callback);
    }

    private void InvokeCallback(Action? callback)
    {
        try
        {
            callback?.Invoke();
        }
        catch (Exception error)
        {
            App.ReportError(error);
        }
    }

    /// <summary>Ends the tween at its current value, or at its end value if <paramref name="complete"/> is true.</summary>
    public void Kill(bool complete = false)
    {
        if (complete)
            Complete();
        End();
    }

    /// <summary>Kills the tween if this is its target. Otherwise, a sequence kills those of its tweens that have this target.</summary>
    /// <returns>Number of killed tweens.</returns>
    internal virtual int KillByTarget(object target, bool complete)
    {
        if (Ended || Target != target)
            return 0;
        Kill(complete);
        return 1;
    }

    /// <summary>Jumps to the end and runs all callbacks on the way. An endless tween is killed instead.</summary>
    public void Complete()
    {
        if (Ended)
            return;
        if (LoopCount < 0)
            End();
        else
            Advance(TotalDuration);
    }

    public void Pause() => _isPaused = true;

    public void Resume() => _isPaused = false;

    /// <summary>Goes back to the start and pauses there.</summary>
    public void Rewind()
    {
        if (Ended)
            return;
        Reset();
        _isPaused = true;
    }

    internal virtual void End()
    {
        if (Ended)
            return;
        Ended = true;
        InvokeCallback(Killed);
    }
}
