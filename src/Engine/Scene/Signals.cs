namespace Morvane.Engine;

/// <summary>What all signals have in common. Many are static, and outlive the program whose parts listen to them.</summary>
public abstract class Signals
{
    public abstract int Listeners { get; }

    /// <summary>The program has ended: none of its parts listens any more.</summary>
    internal abstract void Forget(App app);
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

    /// <summary>For those who are no behaviour: they listen until they are removed, or the program ends. Who is added twice hears it once.</summary>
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
