namespace Morvane.Engine;

/// <summary>How a tween repeats after its first round.</summary>
public enum Loop
{
    /// <summary>Starts again from the beginning.</summary>
    Restart,

    /// <summary>Alternates between forward and backward. Each direction counts as a round.</summary>
    YoYo,

    /// <summary>Each round starts at the value with which the last one ended.</summary>
    Increment,
}

/// <summary>Changes a value over time. Starts by itself, so set its <see cref="TweenOptions"/> in the expression that creates it.</summary>
/// <remarks>The start value is read after the delay. Tweens also run on inactive objects, and are killed when their target is destroyed.</remarks>
public abstract class Tween
{
    private double _time;
    private bool _begun, _started, _complete, _paused;

    internal Tween(App app)
    {
        App = app;
        Born = app.Clock.Frame;
        app.Tweens.Add(this);
    }

    /// <summary>Factor for the speed. Ignored for tweens in a sequence, which has a speed of its own.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>Whether the tween has neither reached its end nor been killed. It may be paused.</summary>
    public bool Running => !Ended && !_complete;

    internal App App { get; }
    internal float Duration { get; set; }
    internal float Delay { get; set; }
    internal int Rounds { get; set; } = 1;
    internal Loop Loop { get; set; }
    internal Ease Ease { get; set; } = Ease.OutQuad;
    internal Curve? Curve { get; set; }
    internal string? Id { get; set; }
    internal object? Target { get; set; }
    internal bool Kept { get; set; }
    internal Action? Started { get; set; }
    internal Action? Updated { get; set; }
    internal Action? Completed { get; set; }
    internal Action? Killed { get; set; }

    /// <summary>Frame in which the tween was created. The tween runs from the next frame on.</summary>
    internal long Born { get; }
    internal bool InSequence { get; set; }
    internal bool Ended { get; private set; }

    /// <summary>Total seconds of the delay and all rounds. Infinite for an endless tween.</summary>
    internal double Length => Delay + (Rounds < 0 ? double.PositiveInfinity : (double)Duration * Rounds);

    /// <summary>Whether the target is destroyed.</summary>
    internal virtual bool Orphaned =>
        Target is SceneObject { Destroyed: true } or Behaviour { Destroyed: true } or Tween { Ended: true };

    /// <summary>Whether the tween changes anything. False if it only waits or runs callbacks.</summary>
    internal virtual bool Moves => true;

    /// <summary>Whether the start value is already applied during the delay.</summary>
    private protected virtual bool BeginsAtOnce => false;

    /// <summary>Reads the start value.</summary>
    private protected virtual void Begin() { }

    /// <param name="progress">Eased progress of the round from 0 to 1. Some eases overshoot.</param>
    /// <param name="quiet">Skips all callbacks.</param>
    private protected abstract void Show(int round, float progress, bool quiet);

    internal void Update(float seconds)
    {
        if (Ended)
            return;
        if (Orphaned)
            End();
        else if (!_paused && !_complete)
            GoOn(_time + seconds * Speed);
    }

    private void GoOn(double time)
    {
        try
        {
            GoTo(time, false);
        }
        catch (Exception error)
        {
            App.Report(error);
            End();
        }
        if (_complete && !Kept)
            End();
    }

    /// <summary>Jumps to a time in seconds, counted from the start of the delay.</summary>
    internal void GoTo(double time, bool quiet)
    {
        var length = Length;
        _time = time > length - Clock.Rounding ? length : Math.Max(time, 0);
        if (_time < Delay - Clock.Rounding)
        {
            if (_started)
                Reset();
            else if (!_begun && BeginsAtOnce)
            {
                BeginOnce();
                ShowStart();
            }
            return;
        }
        if (!_started)
        {
            _started = true;
            Call(Started, quiet);
            if (Ended)
                return;
        }
        BeginOnce();
        var (round, part) = Place(_time - Delay);
        ShowEased(round, part, quiet);
        Call(Updated, quiet);
        if (_time < length)
            _complete = false;
        else if (!_complete)
        {
            _complete = true;
            Call(Completed, quiet);
        }
    }

    private (int Round, float Part) Place(double time)
    {
        if (Duration <= 0)
            return (Math.Max(Rounds, 1) - 1, 1);
        var rounds = time / Duration;
        var round = Rounds < 0 ? (int)rounds : Math.Min((int)rounds, Rounds - 1);
        return (round, (float)Math.Min(rounds - round, 1));
    }

    private void BeginOnce()
    {
        if (_begun)
            return;
        _begun = true;
        Begin();
    }

    private protected virtual void ShowStart() => ShowEased(0, 0, true);

    private void ShowEased(int round, float part, bool quiet)
    {
        if (Loop == Loop.YoYo && round % 2 == 1)
            part = 1 - part;
        Show(round, Curve?.At(part) ?? Ease.At(part), quiet);
    }

    /// <summary>Goes back to the start of the delay, and sets the target to its start value.</summary>
    internal void Reset()
    {
        if (_begun)
            ShowStart();
        _time = 0;
        _started = _complete = false;
    }

    /// <summary>Resets the tween without changing its target. When it is played again, it reads a new start value.</summary>
    internal virtual void Forget()
    {
        _time = 0;
        _begun = _started = _complete = false;
    }

    private void Call(Action? callback, bool quiet)
    {
        if (!quiet && !Ended)
            Call(callback);
    }

    private void Call(Action? callback)
    {
        try
        {
            callback?.Invoke();
        }
        catch (Exception error)
        {
            App.Report(error);
        }
    }

    /// <summary>Ends the tween at its current value, or at its end value if <paramref name="complete"/> is true.</summary>
    public void Kill(bool complete = false)
    {
        if (complete)
            Complete();
        End();
    }

    /// <summary>Kills the tween if it changes this target, or the parts of a sequence that do. Returns the number of killed tweens.</summary>
    internal virtual int KillOn(object target, bool complete)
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
        if (Rounds < 0)
            End();
        else
            GoOn(Length);
    }

    public void Pause() => _paused = true;

    public void Resume() => _paused = false;

    /// <summary>Goes back to the start and pauses there.</summary>
    public void Rewind()
    {
        if (Ended)
            return;
        Reset();
        _paused = true;
    }

    internal virtual void End()
    {
        if (Ended)
            return;
        Ended = true;
        Call(Killed);
    }
}
