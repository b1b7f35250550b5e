using System.Numerics;

namespace Morvane.Engine;

/// <summary>All running tweens: starts those without a method of their own, and reaches the others by id or target.</summary>
public sealed class Tweens(App app)
{
    private readonly List<Tween> _tweens = [];

    /// <summary>How many run now; a sequence is one.</summary>
    public int Running => _tweens.Count(static tween => tween is { Ended: false, InSequence: false });

    /// <summary>This frame made one.</summary>
    internal bool Began { get; private set; }

    internal void Add(Tween tween) => _tweens.Add(tween);

    /// <summary>Moves any number, vector or colour of a thing. Give the accessors as static lambdas.</summary>
    public Tween<float> To<T>(T thing, Func<T, float> get, Action<T, float> set, float to, float seconds) where T : class =>
        new PropertyTween<T, float>(app, thing, get, set, to, Spaces.Number) { Target = thing, Duration = seconds };

    public Tween<Vector2> To<T>(T thing, Func<T, Vector2> get, Action<T, Vector2> set, Vector2 to, float seconds) where T : class =>
        new PropertyTween<T, Vector2>(app, thing, get, set, to, Spaces.Vector) { Target = thing, Duration = seconds };

    public Tween<Color> To<T>(T thing, Func<T, Color> get, Action<T, Color> set, Color to, float seconds) where T : class =>
        new PropertyTween<T, Color>(app, thing, get, set, to, Spaces.Color) { Target = thing, Duration = seconds };

    /// <summary>Hands each step to a call. Bind it with <see cref="TweenOptions.On"/> to what it changes.</summary>
    public Tween<float> Value(float from, float to, float seconds, Action<float> step) =>
        To(step, static _ => 0, static (step, value) => step(value), to, seconds).From(from);

    public Tween<Vector2> Value(Vector2 from, Vector2 to, float seconds, Action<Vector2> step) =>
        To(step, static _ => Vector2.Zero, static (step, value) => step(value), to, seconds).From(from);

    public Tween<Color> Value(Color from, Color to, float seconds, Action<Color> step) =>
        To(step, static _ => Color.White, static (step, value) => step(value), to, seconds).From(from);

    /// <summary>Counts in whole numbers; the call comes once for each new one.</summary>
    public Tween<float> Count(int from, int to, float seconds, Action<int> step)
    {
        int? last = null;
        return Value(0f, 1f, seconds, part =>
        {
            var number = (int)Math.Round(from + ((double)to - from) * part);
            if (number == last)
                return;
            last = number;
            step(number);
        });
    }

    public Sequence Sequence() => new(app);

    /// <summary>Ends all with this id where they are, or at their end.</summary>
    /// <returns>How many there were.</returns>
    public int Kill(string id, bool complete = false) => Each(id, complete ? static tween => tween.Kill(true) : static tween => tween.Kill());

    /// <summary>Ends all that move this thing, also as a part of sequences.</summary>
    /// <returns>How many there were.</returns>
    public int Kill(object target, bool complete = false)
    {
        var count = 0;
        for (int i = 0, end = _tweens.Count; i < end; i++)
            if (!_tweens[i].InSequence)
                count += _tweens[i].KillOn(target, complete);
        return count;
    }

    public int KillAll()
    {
        var running = _tweens.FindAll(static tween => tween is { Ended: false, InSequence: false });
        running.ForEach(static tween => tween.Kill());
        return running.Count;
    }

    /// <summary>Jumps to the end, with all callbacks on the way.</summary>
    public int Complete(string id) => Each(id, static tween => tween.Complete());
    public int Pause(string id) => Each(id, static tween => tween.Pause());
    public int Resume(string id) => Each(id, static tween => tween.Resume());

    /// <summary>Back to the start, where they stay paused.</summary>
    public int Rewind(string id) => Each(id, static tween => tween.Rewind());

    public bool IsRunning(string id)
    {
        foreach (var tween in _tweens)
            if (tween is { Running: true, InSequence: false } && tween.Id == id)
                return true;
        return false;
    }

    private int Each(string id, Action<Tween> act)
    {
        var count = 0;
        for (int i = 0, end = _tweens.Count; i < end; i++)
            if (_tweens[i] is { Ended: false, InSequence: false } tween && tween.Id == id)
            {
                act(tween);
                count++;
            }
        return count;
    }

    /// <summary>Moves all but those that this frame made.</summary>
    internal void Update(float seconds)
    {
        var gone = false;
        for (int i = 0, end = _tweens.Count; i < end; i++)
        {
            var tween = _tweens[i];
            if (tween.Born < app.Clock.Frame && !tween.InSequence)
                tween.Update(seconds);
            gone |= tween.Ended || tween.InSequence;
        }
        if (gone)
            _tweens.RemoveAll(static tween => tween.Ended || tween.InSequence);
    }

    /// <summary>Lets those that this frame made take and show their start, so that none is drawn as it was before.</summary>
    internal void Begin()
    {
        var end = _tweens.Count;
        var i = end;
        while (i > 0 && _tweens[i - 1].Born == app.Clock.Frame)
            i--;
        Began = i < end;
        for (; i < end; i++)
            if (!_tweens[i].InSequence)
                _tweens[i].Update(0);
    }
}
