using System.Numerics;

namespace Morvane.Engine;

/// <summary>All running tweens. Creates tweens for which <see cref="TweenExtensions"/> has no method, and controls tweens by id or target.</summary>
public sealed class Tweens(App app)
{
    private readonly List<Tween> _tweens = [];

    /// <summary>Number of tweens that have not ended. A sequence counts as one.</summary>
    public int RunningCount => _tweens.Count(static tween => tween is { HasEnded: false, IsInSequence: false });

    /// <summary>Whether a tween was created in this frame.</summary>
    internal bool HasNewTweens { get; private set; }

    internal void Add(Tween tween) => _tweens.Add(tween);

    /// <summary>Tweens a number, vector or colour of any object. Pass static lambdas to avoid memory allocations.</summary>
    public Tween<float> To<T>(T target, Func<T, float> get, Action<T, float> set, float to, float seconds) where T : class =>
        new PropertyTween<T, float>(app, target, get, set, to, ValueArithmetic.FloatArithmetic) { Target = target, DurationSeconds = seconds };

    public Tween<Vector2> To<T>(T target, Func<T, Vector2> get, Action<T, Vector2> set, Vector2 to, float seconds) where T : class =>
        new PropertyTween<T, Vector2>(app, target, get, set, to, ValueArithmetic.VectorArithmetic) { Target = target, DurationSeconds = seconds };

    public Tween<Color> To<T>(T target, Func<T, Color> get, Action<T, Color> set, Color to, float seconds) where T : class =>
        new PropertyTween<T, Color>(app, target, get, set, to, ValueArithmetic.ColorArithmetic) { Target = target, DurationSeconds = seconds };

    /// <summary>
    /// Passes a changing value to a callback. Use <see cref="TweenOptions.SetTarget"/> to bind the tween to the object that the callback changes.
    /// </summary>
    public Tween<float> AnimateValue(float from, float to, float seconds, Action<float> onUpdate) =>
        To(onUpdate, static _ => 0, static (onUpdate, value) => onUpdate(value), to, seconds).From(from);

    public Tween<Vector2> AnimateValue(Vector2 from, Vector2 to, float seconds, Action<Vector2> onUpdate) =>
        To(onUpdate, static _ => Vector2.Zero, static (onUpdate, value) => onUpdate(value), to, seconds).From(from);

    public Tween<Color> AnimateValue(Color from, Color to, float seconds, Action<Color> onUpdate) =>
        To(onUpdate, static _ => Color.White, static (onUpdate, value) => onUpdate(value), to, seconds).From(from);

    /// <summary>Tweens a whole number. The callback runs only when the number changes.</summary>
    public Tween<float> AnimateNumber(int from, int to, float seconds, Action<int> onUpdate)
    {
        int? lastNumber = null;
        return AnimateValue(0f, 1f, seconds, progress =>
        {
            var number = (int)Math.Round(from + ((double)to - from) * progress);
            if (number == lastNumber)
                return;
            lastNumber = number;
            onUpdate(number);
        });
    }

    public Sequence CreateSequence() => new(app);

    /// <summary>Kills all tweens with this id. If <paramref name="complete"/> is true, they jump to their end value first.</summary>
    /// <returns>Number of killed tweens.</returns>
    public int Kill(string id, bool complete = false) => ForEachWithId(id, complete ? static tween => tween.Kill(true) : static tween => tween.Kill());

    /// <summary>Kills all tweens of this target, including those in sequences.</summary>
    /// <returns>Number of killed tweens.</returns>
    public int Kill(object target, bool complete = false)
    {
        var count = 0;
        for (int i = 0, end = _tweens.Count; i < end; i++)
            if (!_tweens[i].IsInSequence)
                count += _tweens[i].KillByTarget(target, complete);
        return count;
    }

    public int KillAll()
    {
        var running = _tweens.FindAll(static tween => tween is { HasEnded: false, IsInSequence: false });
        running.ForEach(static tween => tween.Kill());
        return running.Count;
    }

    /// <summary>Makes all tweens with this id jump to their end. Their callbacks run on the way.</summary>
    public int Complete(string id) => ForEachWithId(id, static tween => tween.Complete());
    public int Pause(string id) => ForEachWithId(id, static tween => tween.Pause());
    public int Resume(string id) => ForEachWithId(id, static tween => tween.Resume());

    /// <summary>Makes all tweens with this id go back to their start and pause there.</summary>
    public int Rewind(string id) => ForEachWithId(id, static tween => tween.Rewind());

    public bool IsRunning(string id)
    {
        foreach (var tween in _tweens)
            if (tween is { IsRunning: true, IsInSequence: false } && tween.Id == id)
                return true;
        return false;
    }

    private int ForEachWithId(string id, Action<Tween> action)
    {
        var count = 0;
        for (int i = 0, end = _tweens.Count; i < end; i++)
            if (_tweens[i] is { HasEnded: false, IsInSequence: false } tween && tween.Id == id)
            {
                action(tween);
                count++;
            }
        return count;
    }

    /// <summary>Updates all tweens except those created in this frame.</summary>
    internal void Update(float seconds)
    {
        var hasEndedTweens = false;
        for (int i = 0, end = _tweens.Count; i < end; i++)
        {
            var tween = _tweens[i];
            if (tween.CreationFrameNumber < app.Clock.FrameCount && !tween.IsInSequence)
                tween.Update(seconds);
            hasEndedTweens |= tween.HasEnded || tween.IsInSequence;
        }
        if (hasEndedTweens)
            _tweens.RemoveAll(static tween => tween.HasEnded || tween.IsInSequence);
    }

    /// <summary>Applies the start values of tweens created in this frame. Otherwise, their targets would be drawn with the old values for one frame.</summary>
    internal void ApplyStartValues()
    {
        var end = _tweens.Count;
        var i = end;
        while (i > 0 && _tweens[i - 1].CreationFrameNumber == app.Clock.FrameCount)
            i--;
        HasNewTweens = i < end;
        for (; i < end; i++)
            if (!_tweens[i].IsInSequence)
                _tweens[i].Update(0);
    }
}
