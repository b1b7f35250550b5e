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
    private double _elapsedSeconds;
    private bool _hasStartValue, _hasStarted, _isComplete, _isPaused;

    internal Tween(App app)
    {
        App = app;
        CreationFrameNumber = app.Clock.FrameCount;
        app.Tweens.Add(this);
    }

    /// <summary>Factor for the speed. Ignored for tweens in a sequence, which has a speed of its own.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>Whether the tween has neither reached its end nor been killed. It may be paused.</summary>
    public bool IsRunning => !HasEnded && !_isComplete;

    internal App App { get; }
    internal float DurationSeconds { get; set; }
    internal float DelaySeconds { get; set; }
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
    internal long CreationFrameNumber { get; }
    internal bool IsInSequence { get; set; }
    internal bool HasEnded { get; private set; }

    /// <summary>Total seconds of the delay and all loops. Infinite for an endless tween.</summary>
    internal double TotalSeconds => DelaySeconds + (LoopCount < 0 ? double.PositiveInfinity : (double)DurationSeconds * LoopCount);

    /// <summary>Whether the target is destroyed.</summary>
    internal virtual bool IsOrphaned =>
        Target is SceneObject { IsDestroyed: true } or Behaviour { IsDestroyed: true } or Tween { HasEnded: true };

    /// <summary>Whether the tween changes anything. False if it only waits or runs callbacks.</summary>
    internal virtual bool ChangesValue => true;

    /// <summary>Whether the start value is already applied during the delay.</summary>
    private protected virtual bool AppliesStartValueDuringDelay => false;

    private protected virtual void ReadStartValue() { }

    /// <summary>Sets the target to its value at the given progress.</summary>
    /// <param name="loopIndex">Index of the current loop, starting at 0.</param>
    /// <param name="progress">Eased progress within the current loop, from 0 to 1. Some eases overshoot this range.</param>
    private protected abstract void ApplyProgress(int loopIndex, float progress, bool skipCallbacks);

    internal void Update(float seconds)
    {
        if (HasEnded)
            return;
        if (IsOrphaned)
            End();
        else if (!_isPaused && !_isComplete)
            Advance(_elapsedSeconds + seconds * Speed);
    }

    private void Advance(double seconds)
    {
        try
        {
            GoTo(seconds, false);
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
    internal void GoTo(double seconds, bool skipCallbacks)
    {
        var length = TotalSeconds;
        _elapsedSeconds = seconds > length - Clock.RoundingToleranceSeconds ? length : Math.Max(seconds, 0);
        if (_elapsedSeconds < DelaySeconds - Clock.RoundingToleranceSeconds)
        {
            if (_hasStarted)
                Reset();
            else if (!_hasStartValue && AppliesStartValueDuringDelay)
            {
                EnsureStartValue();
                ApplyStartValue();
            }
            return;
        }
        if (!_hasStarted)
        {
            _hasStarted = true;
            InvokeCallbackUnlessSkipped(Started, skipCallbacks);
            if (HasEnded)
                return;
        }
        EnsureStartValue();
        var (loopIndex, progress) = GetLoopAt(_elapsedSeconds - DelaySeconds);
        ApplyEasedProgress(loopIndex, progress, skipCallbacks);
        InvokeCallbackUnlessSkipped(Updated, skipCallbacks);
        if (_elapsedSeconds < length)
            _isComplete = false;
        else if (!_isComplete)
        {
            _isComplete = true;
            InvokeCallbackUnlessSkipped(Completed, skipCallbacks);
        }
    }

    /// <summary>Returns the index of the loop that is played at the given time, and the progress within this loop from 0 to 1, before easing.</summary>
    private (int Index, float Progress) GetLoopAt(double seconds)
    {
        if (DurationSeconds <= 0)
            return (Math.Max(LoopCount, 1) - 1, 1);
        var loopsPlayed = seconds / DurationSeconds;
        var loopIndex = LoopCount < 0 ? (int)loopsPlayed : Math.Min((int)loopsPlayed, LoopCount - 1);
        return (loopIndex, (float)Math.Min(loopsPlayed - loopIndex, 1));
    }

    private void EnsureStartValue()
    {
        if (_hasStartValue)
            return;
        _hasStartValue = true;
        ReadStartValue();
    }

    private protected virtual void ApplyStartValue() => ApplyEasedProgress(0, 0, true);

    private void ApplyEasedProgress(int loopIndex, float progress, bool skipCallbacks)
    {
        if (LoopMode == LoopMode.YoYo && loopIndex % 2 == 1)
            progress = 1 - progress;
        ApplyProgress(loopIndex, Curve?.Evaluate(progress) ?? Ease.Evaluate(progress), skipCallbacks);
    }

    /// <summary>Goes back to the start of the delay, and sets the target to its start value.</summary>
    internal void Reset()
    {
        if (_hasStartValue)
            ApplyStartValue();
        _elapsedSeconds = 0;
        _hasStarted = _isComplete = false;
    }

    /// <summary>Resets the tween without changing its target. When it is played again, it reads a new start value.</summary>
    internal virtual void ResetState()
    {
        _elapsedSeconds = 0;
        _hasStartValue = _hasStarted = _isComplete = false;
    }

    private void InvokeCallbackUnlessSkipped(Action? callback, bool skipCallbacks)
    {
        if (!skipCallbacks && !HasEnded)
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

    /// <summary>Kills the tween if it has this target. A sequence with another target only kills the tweens in it that have this target.</summary>
    /// <returns>Number of killed tweens.</returns>
    internal virtual int KillByTarget(object target, bool complete)
    {
        if (HasEnded || Target != target)
            return 0;
        Kill(complete);
        return 1;
    }

    /// <summary>Jumps to the end and runs all callbacks on the way. An endless tween is killed instead.</summary>
    public void Complete()
    {
        if (HasEnded)
            return;
        if (LoopCount < 0)
            End();
        else
            Advance(TotalSeconds);
    }

    public void Pause() => _isPaused = true;

    public void Resume() => _isPaused = false;

    /// <summary>Goes back to the start and pauses there.</summary>
    public void Rewind()
    {
        if (HasEnded)
            return;
        Reset();
        _isPaused = true;
    }

    internal virtual void End()
    {
        if (HasEnded)
            return;
        HasEnded = true;
        InvokeCallback(Killed);
    }
}
