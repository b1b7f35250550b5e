namespace Morvane.Engine;

/// <summary>Plays tweens, pauses and callbacks one after another or together, as a single tween.</summary>
/// <remarks>With <see cref="Loop.Increment"/>, the tweens in the sequence read new start values in each round.</remarks>
public sealed class Sequence : Tween
{
    private readonly record struct Part(float At, Tween Tween);

    private readonly List<Part> _parts = [];
    private double _now = -1;
    private float _lastStart;
    private int _round;

    internal Sequence(App app) : base(app) => Ease = Ease.Linear;

    /// <summary>Adds a tween that starts when everything added before has ended.</summary>
    public Sequence Append(Tween tween) => Insert(Duration, tween);

    /// <summary>Adds a tween that starts at the same time as the part added last.</summary>
    public Sequence Join(Tween tween) => Insert(_lastStart, tween);

    /// <summary>Adds a tween that starts <paramref name="at"/> seconds after the sequence.</summary>
    public Sequence Insert(float at, Tween tween)
    {
        if (tween.InSequence || tween == this)
            throw new InvalidOperationException("A tween can be part of one sequence only");
        if (double.IsInfinity(tween.Length))
            throw new InvalidOperationException("An endless tween can't be part of a sequence");
        tween.InSequence = true;
        var index = _parts.FindIndex(part => part.At > at);
        _parts.Insert(index < 0 ? _parts.Count : index, new Part(at, tween));
        _lastStart = at;
        Duration = Math.Max(Duration, (float)(at + tween.Length));
        return this;
    }

    /// <summary>Adds a pause at the end of the sequence.</summary>
    public Sequence Interval(float seconds)
    {
        _lastStart = Duration;
        Duration += seconds;
        return this;
    }

    /// <summary>Adds a callback that runs after everything added before. With <see cref="Loop.YoYo"/>, it is skipped on the way back.</summary>
    public Sequence Call(Action action) => Insert(Duration, new Sequence(App) { Started = action });

    public Sequence CallAt(float at, Action action) => Insert(at, new Sequence(App) { Started = action });

    internal override bool Moves => _parts.Exists(static part => part.Tween.Moves);

    /// <summary>Whether all objects that the sequence still has to change are destroyed.</summary>
    internal override bool Orphaned
    {
        get
        {
            var gone = false;
            foreach (var (_, tween) in _parts)
                if (!tween.Running && !tween.Ended && Rounds == 1)
                    continue;
                else if (tween.Ended || tween.Orphaned)
                    gone = true;
                else if (tween.Moves)
                    return base.Orphaned;
            return gone || base.Orphaned;
        }
    }

    private protected override void Show(int round, float progress, bool quiet)
    {
        for (; _round != round && !Ended; _round += _round < round ? 1 : -1)
        {
            // Play to the end of this round, then go to the start of the next one.
            var forward = _round < round;
            var back = Loop == Loop.YoYo && _round % 2 == 1;
            Play(forward != back ? Duration : 0, quiet);
            if (Loop == Loop.Restart)
                Play(forward ? 0 : Duration, true);
            else if (Loop == Loop.Increment)
                ForgetParts();
        }
        Play(Math.Clamp(progress, 0, 1) * (double)Duration, quiet);
    }

    private protected override void ShowStart()
    {
        Play(0, true);
        _round = 0;
    }

    private void Play(double time, bool quiet)
    {
        if (time > _now)
            for (var i = 0; i < _parts.Count && _parts[i].At <= time + Clock.Rounding && !Ended; i++)
            {
                var (at, tween) = _parts[i];
                if (tween.Running && !tween.Orphaned)
                    tween.GoTo(time - at, quiet);
            }
        else if (time < _now)
            for (var i = _parts.Count - 1; i >= 0 && !Ended; i--)
            {
                var (at, tween) = _parts[i];
                if (at > _now + Clock.Rounding || tween.Ended)
                    continue;
                if (tween.Orphaned)
                    tween.Forget();
                else if (time <= at)
                    tween.Reset();
                else if (time - at < tween.Length)
                    tween.GoTo(time - at, quiet);
            }
        // -1 means before the start. With 0, parts that begin at 0 would not be played again.
        _now = time > 0 ? time : -1;
    }

    internal override void Forget()
    {
        base.Forget();
        _round = 0;
        ForgetParts();
    }

    private void ForgetParts()
    {
        _now = -1;
        foreach (var part in _parts)
            part.Tween.Forget();
    }

    internal override int KillOn(object target, bool complete)
    {
        var count = base.KillOn(target, complete);
        if (!Ended)
            foreach (var part in _parts)
                count += part.Tween.KillOn(target, complete);
        return count;
    }

    internal override void End()
    {
        base.End();
        foreach (var part in _parts)
            part.Tween.End();
    }
}
