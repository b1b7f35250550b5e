namespace Morvane.Engine;

/// <summary>All signals of the process. Most are static, and outlive the program that runs in it.</summary>
public abstract class Signals
{
    private static readonly List<WeakReference<Signals>> _all = [];

    private protected Signals()
    {
        lock (_all)
            _all.Add(new WeakReference<Signals>(this));
    }

    public abstract int Listeners { get; }

    private protected abstract void Clear();

    /// <summary>For a program that begins anew in the same process: nobody of the former one may still listen.</summary>
    public static void ClearAll()
    {
        lock (_all)
        {
            _all.RemoveAll(static signal => !signal.TryGetTarget(out _));
            foreach (var reference in _all)
                if (reference.TryGetTarget(out var signal))
                    signal.Clear();
        }
    }
}

/// <summary>Who listens to a signal, and how they are told: one by one, so that one who fails stops neither the others nor who raised it.</summary>
/// <typeparam name="T">What a listener looks like.</typeparam>
public abstract class Signals<T> : Signals where T : Delegate
{
    private sealed class Listener(App app, T call)
    {
        public App App => app;
        public T Call => call;
        public bool HasLeft { get; set; }
    }

    /// <summary>Never changed, but replaced: whoever joins while they are told waits for the next time.</summary>
    private Listener[] _listeners = [];

    public override int Listeners => _listeners.Length;

    /// <summary>For those who are no behaviour: they listen until they are removed. Who is added twice hears it once.</summary>
    /// <param name="app">Hears of it when the listener fails.</param>
    /// <param name="listener">Called each time.</param>
    public void Add(App app, T listener)
    {
        Remove(listener);
        _listeners = [.. _listeners, new Listener(app, listener)];
    }

    public void Remove(T listener)
    {
        var index = Array.FindIndex(_listeners, other => other.Call.Equals(listener));
        if (index < 0)
            return;
        _listeners[index].HasLeft = true;
        _listeners = [.. _listeners[..index], .. _listeners[(index + 1)..]];
    }

    private protected void Tell<TNews>(Action<T, TNews> call, TNews news)
    {
        foreach (var listener in _listeners)
            if (!listener.HasLeft)
                listener.App.Loop.Guard(listener.Call, call, news);
    }

    private protected override void Clear() => _listeners = [];
}
