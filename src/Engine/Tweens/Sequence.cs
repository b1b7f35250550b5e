namespace Morvane.Engine;

/// <summary>Plays tweens, pauses and callbacks one after another or together, as a single tween.</summary>
/// <remarks>With <see cref="LoopMode.Increment"/>, the tweens in the sequence read new start values in each loop.</remarks>
public sealed class Sequence : Tween
{
    private readonly record struct Part(float StartSeconds, Tween Tween);

    private readonly List<Part> _parts = [];
    private double _currentSeconds = -1;
    private float _lastPartStartSeconds;
    private int _currentLoopIndex;

    internal Sequence(App app) : base(app) => Ease = Ease.Linear;

    /// <summary>Adds a tween that starts when everything added before has ended.</summary>
    public Sequence Append(Tween tween) => Insert(DurationSeconds, tween);

    /// <summary>Adds a tween that starts at the same time as the tween, pause or callback that was added last.</summary>
    public Sequence Join(Tween tween) => Insert(_lastPartStartSeconds, tween);

    /// <summary>Adds a tween that starts <paramref name="startSeconds"/> seconds after the start of the sequence.</summary>
    public Sequence Insert(float startSeconds, Tween tween)
    {
        if (tween.IsInSequence || tween == this)
            throw new InvalidOperationException("A tween can be part of one sequence only");
        if (double.IsInfinity(tween.TotalSeconds))
            throw new InvalidOperationException("An endless tween can't be part of a sequence");
        tween.IsInSequence = true;
        var index = _parts.FindIndex(part => part.StartSeconds > startSeconds);
        _parts.Insert(index < 0 ? _parts.Count : index, new Part(startSeconds, tween));
        _lastPartStartSeconds = startSeconds;
        DurationSeconds = Math.Max(DurationSeconds, (float)(startSeconds + tween.TotalSeconds));
        return this;
    }

    /// <summary>Adds a pause at the end of the sequence.</summary>
    public Sequence AppendInterval(float seconds)
    {
        _lastPartStartSeconds = DurationSeconds;
        DurationSeconds += seconds;
        return this;
    }

    /// <summary>Adds a callback that runs after everything added before. With <see cref="LoopMode.YoYo"/>, it is skipped on the way back.</summary>
    public Sequence AppendCallback(Action action) => Insert(DurationSeconds, new Sequence(App) { Started = action });

    public Sequence InsertCallback(float startSeconds, Action action) => Insert(startSeconds, new Sequence(App) { Started = action });

    internal override bool ChangesValue => _parts.Exists(static part => part.Tween.ChangesValue);

    /// <summary>
    /// Whether the sequence must end, because its own target is destroyed, or because all remaining tweens that change a value were killed or have lost
    /// their targets.
    /// </summary>
    internal override bool IsOrphaned
    {
        get
        {
            var hasEndedParts = false;
            foreach (var (_, tween) in _parts)
                if (!tween.IsRunning && !tween.HasEnded && LoopCount == 1)
                    continue;
                else if (tween.HasEnded || tween.IsOrphaned)
                    hasEndedParts = true;
                else if (tween.ChangesValue)
                    return base.IsOrphaned;
            return hasEndedParts || base.IsOrphaned;
        }
    }

    private protected override void ApplyProgress(int loopIndex, float progress, bool skipCallbacks)
    {
        for (; _currentLoopIndex != loopIndex && !HasEnded; _currentLoopIndex += _currentLoopIndex < loopIndex ? 1 : -1)
        {
            // Play the rest of the current loop, and then enter the next one or, when playing backwards, the previous one.
            var isForward = _currentLoopIndex < loopIndex;
            var isReversed = LoopMode == LoopMode.YoYo && _currentLoopIndex % 2 == 1;
            PlayTo(isForward != isReversed ? DurationSeconds : 0, skipCallbacks);
            if (LoopMode == LoopMode.Restart)
                PlayTo(isForward ? 0 : DurationSeconds, true);
            else if (LoopMode == LoopMode.Increment)
                ResetParts();
        }
        PlayTo(Math.Clamp(progress, 0, 1) * (double)DurationSeconds, skipCallbacks);
    }

    private protected override void ApplyStartValue()
    {
        PlayTo(0, true);
        _currentLoopIndex = 0;
    }

    private void PlayTo(double seconds, bool skipCallbacks)
    {
        if (seconds > _currentSeconds)
            for (var i = 0; i < _parts.Count && _parts[i].StartSeconds <= seconds + Clock.RoundingToleranceSeconds && !HasEnded; i++)
            {
                var (startSeconds, tween) = _parts[i];
                if (tween.IsRunning && !tween.IsOrphaned)
                    tween.GoTo(seconds - startSeconds, skipCallbacks);
            }
        else if (seconds < _currentSeconds)
            for (var i = _parts.Count - 1; i >= 0 && !HasEnded; i--)
            {
                var (startSeconds, tween) = _parts[i];
                if (startSeconds > _currentSeconds + Clock.RoundingToleranceSeconds || tween.HasEnded)
                    continue;
                if (tween.IsOrphaned)
                    tween.ResetState();
                else if (seconds <= startSeconds)
                    tween.Reset();
                else if (seconds - startSeconds < tween.TotalSeconds)
                    tween.GoTo(seconds - startSeconds, skipCallbacks);
            }
        // -1 means before the start. With 0, parts that begin at 0 would not be played again.
        _currentSeconds = seconds > 0 ? seconds : -1;
    }

    internal override void ResetState()
    {
        base.ResetState();
        _currentLoopIndex = 0;
        ResetParts();
    }

    private void ResetParts()
    {
        _currentSeconds = -1;
        foreach (var part in _parts)
            part.Tween.ResetState();
    }

    internal override int KillByTarget(object target, bool complete)
    {
        var count = base.KillByTarget(target, complete);
        if (!HasEnded)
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
