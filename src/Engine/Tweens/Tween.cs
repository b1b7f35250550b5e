namespace Morvane.Engine;

/// <summary>How a tween goes on after its first round.</summary>
public enum Loop
{
    /// <summary>Again from the start.</summary>
    Restart,

    /// <summary>There and back by turns; each way counts as a round.</summary>
    YoYo,

    /// <summary>On from where the last round ended.</summary>
    Increment,
}

/// <summary>Moves something over time. Starts by itself; set it up with <see cref="TweenOptions"/> in the call that makes it.</summary>
/// <remarks>
/// It takes its start value when its delay is over, runs on objects that are inactive too, and ends quietly when its target is
/// destroyed.
/// </remarks>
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

    /// <summary>How fast its time runs; can be tweened itself. In a sequence, the sequence's speed counts.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>Neither at its end nor killed; a paused one still counts as running.</summary>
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

    /// <summary>The frame that made it: it moves from the next one on.</summary>
    internal long Born { get; }
    internal bool InSequence { get; set; }
    internal bool Ended { get; private set; }

    /// <summary>Delay and all rounds.</summary>
    internal double Length => Delay + (Rounds < 0 ? double.PositiveInfinity : (double)Duration * Rounds);

    /// <summary>What it moves is gone.</summary>
    internal virtual bool Orphaned =>
        Target is SceneObject { Destroyed: true } or Behaviour { Destroyed: true } or Tween { Ended: true };

    /// <summary>Whether it does more than wait and call.</summary>
    internal virtual bool Moves => true;

    /// <summary>Shows its first value already during the delay.</summary>
    private protected virtual bool BeginsAtOnce => false;

    /// <summary>Takes the start value.</summary>
    private protected virtual void Begin() { }

    /// <param name="progress">Eased; 0 and 1 are the ends, it may swing beyond them.</param>
    /// <param name="quiet">Without callbacks.</param>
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

    /// <summary>Takes the state that belongs to a time of its own, which counts from before the delay.</summary>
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

    /// <summary>Back to before its delay, and what it moves to where it was then.</summary>
    internal void Reset()
    {
        if (_begun)
            ShowStart();
        _time = 0;
        _started = _complete = false;
    }

    /// <summary>Like new: it will take its start value afresh.</summary>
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

    /// <summary>Ends it where it is, or at its end.</summary>
    public void Kill(bool complete = false)
    {
        if (complete)
            Complete();
        End();
    }

    /// <summary>Ends what moves this thing: itself, or parts of it.</summary>
    internal virtual int KillOn(object target, bool complete)
    {
        if (Ended || Target != target)
            return 0;
        Kill(complete);
        return 1;
    }

    /// <summary>Jumps to the end, with all callbacks on the way. An endless one just ends.</summary>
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

    /// <summary>Back to the start, where it stays paused.</summary>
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
