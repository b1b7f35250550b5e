namespace Morvane.Engine;

/// <summary>Base class of all signals. Many signals are static, and outlive the app to which their listeners belong.</summary>
public abstract class SignalBase
{
    public abstract int ListenerCount { get; }

    /// <summary>Removes all listeners of an app that has ended.</summary>
    internal abstract void RemoveListeners(App app);
}

/// <summary>
/// An event that calls its listeners one by one. If a listener throws, the exception is reported, and the other listeners are still called.
/// </summary>
/// <typeparam name="T">Delegate type of the listeners.</typeparam>
public abstract class SignalBase<T> : SignalBase where T : Delegate
{
    private sealed class Listener(App app, T callback)
    {
        public App App => app;
        public T Callback => callback;

        /// <summary>
        /// True after the listener was removed from the signal. The listener is no longer called, even if the signal is currently being raised.
        /// </summary>
        public bool IsUnsubscribed { get; set; }
    }

    /// <summary>
    /// This array is replaced, never modified, so that listeners can be added while the signal is being raised. New listeners are called from the
    /// next time on.
    /// </summary>
    private Listener[] _listeners = [];

    public override int ListenerCount => _listeners.Length;

    /// <summary>
    /// Adds a listener, which is called until it is removed or the app ends. A listener that is added twice is still called only once. Behaviours should
    /// use <see cref="Behaviour.Listen"/> instead.
    /// </summary>
    public void Add(App app, T listener)
    {
        Remove(listener);
        _listeners = [.. _listeners, new Listener(app, listener)];
        app.SignalsWithListeners.Add(this);
    }

    public void Remove(T listener)
    {
        var index = Array.FindIndex(_listeners, other => other.Callback.Equals(listener));
        if (index < 0)
            return;
        _listeners[index].IsUnsubscribed = true;
        _listeners = [.. _listeners[..index], .. _listeners[(index + 1)..]];
    }

    private protected void Notify<TArgs>(Action<T, TArgs> invoke, TArgs args)
    {
        foreach (var listener in _listeners)
            if (!listener.IsUnsubscribed)
                listener.App.Loop.CallSafely(listener.Callback, invoke, args);
    }

    internal override void RemoveListeners(App app) => _listeners = [.. _listeners.Where(listener => listener.App != app)];
}
