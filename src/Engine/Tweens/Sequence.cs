namespace Morvane.Engine;

/// <summary>Plays tweens, pauses and callbacks one after another or together, as a single tween.</summary>
/// <remarks>With <see cref="LoopMode.Increment"/>, the tweens in the sequence read new start values in each loop.</remarks>
public sealed class Sequence : Tween
{
    private readonly record struct Part(float StartTime, Tween Tween);

    private readonly List<Part> _parts = [];
    private double _currentTime = -1;
    private float _lastStartTime;
    private int _currentLoop;

    internal Sequence(App app) : base(app) => Ease = Ease.Linear;

    /// <summary>Adds a tween that starts when everything added before has ended.</summary>
    public Sequence Append(Tween tween) => Insert(Duration, tween);

    /// <summary>Adds a tween that starts at the same time as the tween, pause or callback that was added last.</summary>
    public Sequence Join(Tween tween) => Insert(_lastStartTime, tween);

    /// <summary>Adds a tween that starts <paramref name="startTime"/> seconds after the start of the sequence.</summary>
    public Sequence Insert(float startTime, Tween tween)
    {
        if (tween.IsInSequence || tween == this)
            throw new InvalidOperationException("A tween can be part of one sequence only");
        if (double.IsInfinity(tween.TotalDuration))
            throw new InvalidOperationException("An endless tween can't be part of a sequence");
        tween.IsInSequence = true;
        var index = _parts.FindIndex(part => part.StartTime > startTime);
        _parts.Insert(index < 0 ? _parts.Count : index, new Part(startTime, tween));
        _lastStartTime = startTime;
        Duration = Math.Max(Duration, (float)(startTime + tween.TotalDuration));
        return this;
    }

    /// <summary>Adds a pause at the end of the sequence.</summary>
    public Sequence AppendInterval(float seconds)
    {
        _lastStartTime = Duration;
        Duration += seconds;
        return this;
    }

    /// <summary>Adds a callback that runs after everything added before. With <see cref="LoopMode.YoYo"/>, it is skipped on the way back.</summary>
    public Sequence AppendCallback(Action action) => Insert(Duration, new Sequence(App) { Started = action });

    public Sequence InsertCallback(float startTime, Action action) => Insert(startTime, new Sequence(App) { Started = action });

    internal override bool ChangesValue => _parts.Exists(static part => part.Tween.ChangesValue);

    /// <summary>Whether all objects that the sequence still has to change are destroyed.</summary>
    internal override bool IsOrphaned
    {
        get
        {
            var hasEndedParts = false;
            foreach (var (_, tween) in _parts)
                if (!tween.IsRunning && !tween.Ended && LoopCount == 1)
                    continue;
                else if (tween.Ended || tween.IsOrphaned)
                    hasEndedParts = true;
                else if (tween.ChangesValue)
                    return base.IsOrphaned;
            return hasEndedParts || base.IsOrphaned;
        }
    }

    private protected override void Show(int loop, float progress, bool skipCallbacks)
    {
        for (; _currentLoop != loop && !Ended; _currentLoop += _currentLoop < loop ? 1 : -1)
        {
            // Play the rest of the current loop, and then enter the next one or, when playing backwards, the previous one.
            var forward = _currentLoop < loop;
            var back = LoopMode == LoopMode.YoYo && _currentLoop % 2 == 1;
            PlayTo(forward != back ? Duration : 0, skipCallbacks);
            if (LoopMode == LoopMode.Restart)
                PlayTo(forward ? 0 : Duration, true);
            else if (LoopMode == LoopMode.Increment)
                ResetParts();
        }
        PlayTo(Math.Clamp(progress, 0, 1) * (double)Duration, skipCallbacks);
    }

    private protected override void ShowStart()
    {
        PlayTo(0, true);
        _currentLoop = 0;
    }

    private void PlayTo(double time, bool skipCallbacks)
    {
        if (time > _currentTime)
            for (var i = 0; i < _parts.Count && _parts[i].StartTime <= time + Clock.RoundingTolerance && !Ended; i++)
            {
                var (at, tween) = _parts[i];
                if (tween.IsRunning && !tween.IsOrphaned)
                    tween.GoTo(time - at, skipCallbacks);
            }
        else if (time < _currentTime)
            for (var i = _parts.Count - 1; i >= 0 && !Ended; i--)
            {
                var (at, tween) = _parts[i];
                if (at > _currentTime + Clock.RoundingTolerance || tween.Ended)
                    continue;
                if (tween.IsOrphaned)
                    tween.ResetState();
                else if (time <= at)
                    tween.Reset();
                else if (time - at < tween.TotalDuration)
                    tween.GoTo(time - at, skipCallbacks);
            }
        // -1 means before the start. With 0, parts that begin at 0 would not be played again.
        _currentTime = time > 0 ? time : -1;
    }

    internal override void ResetState()
    {
        base.ResetState();
        _currentLoop = 0;
        ResetParts();
    }

    private void ResetParts()
    {
        _currentTime = -1;
        foreach (var part in _parts)
            part.Tween.ResetState();
    }

    internal override int KillByTarget(object target, bool complete)
    {
        var count = base.KillByTarget(target, complete);
        if (!Ended)
            foreach (var part in _parts)
                count += part.Tween.KillByTarget(target, complete);
        return count;
    }

    internal override void End()
    {
        base.End();
        foreach (var part in _parts)
            part.Tween.End();
    }
}
