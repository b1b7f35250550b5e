namespace Morvane.Engine;

/// <summary>Base class of all signals. Many signals are static, and exist longer than the app whose objects listen to them.</summary>
public abstract class Signals
{
    public abstract int Listeners { get; }

    /// <summary>Removes all listeners of an app that has ended.</summary>
    internal abstract void Forget(App app);
}

/// <summary>
/// An event that calls its listeners one by one. If a listener throws, the exception is reported, and the other listeners are still called.
/// </summary>
/// <typeparam name="T">Delegate type of the listeners.</typeparam>
public abstract class Signals<T> : Signals where T : Delegate
{
    private sealed class Listener(App app, T call)
    {
        public App App => app;
        public T Call => call;
        public bool HasLeft { get; set; }
    }

    /// <summary>
    /// This array is replaced instead of modified. So a listener that is added while the signal is being raised is first called the next time.
    /// </summary>
    private Listener[] _listeners = [];

    public override int Listeners => _listeners.Length;

    /// <summary>
    /// Adds a listener until it is removed or the app ends. A listener that is added twice is still called only once. Behaviours should use
    /// <see cref="Behaviour.Hear"/> instead.
    /// </summary>
    public void Add(App app, T listener)
    {
        Remove(listener);
        _listeners = [.. _listeners, new Listener(app, listener)];
        app.Heard.Add(this);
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

    internal override void Forget(App app) => _listeners = [.. _listeners.Where(listener => listener.App != app)];
}
