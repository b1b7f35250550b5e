namespace Morvane.Engine;

/// <summary>
/// An event with any number of listeners. Behaviours subscribe with <see cref="Behaviour.Hear"/>, and are unsubscribed automatically.
/// </summary>
public sealed class Signal : Signals<Action>
{
    public void Raise() => Tell(static (listener, _) => listener(), 0);
}

/// <inheritdoc cref="Signal"/>
public sealed class Signal<T> : Signals<Action<T>>
{
    public void Raise(T value) => Tell(static (listener, value) => listener(value), value);
}

/// <inheritdoc cref="Signal"/>
public sealed class Signal<T1, T2> : Signals<Action<T1, T2>>
{
    public void Raise(T1 first, T2 second) => Tell(static (listener, both) => listener(both.first, both.second), (first, second));
}
