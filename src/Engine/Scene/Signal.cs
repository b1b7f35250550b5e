namespace Morvane.Engine;

/// <summary>
/// An event with any number of listeners. Behaviours subscribe with <see cref="Behaviour.Listen"/>, and are unsubscribed automatically.
/// </summary>
public sealed class Signal : SignalBase<Action>
{
    public void Raise() => Notify(static (listener, _) => listener(), 0);
}

/// <inheritdoc cref="Signal"/>
public sealed class Signal<T> : SignalBase<Action<T>>
{
    public void Raise(T value) => Notify(static (listener, value) => listener(value), value);
}

/// <inheritdoc cref="Signal"/>
public sealed class Signal<T1, T2> : SignalBase<Action<T1, T2>>
{
    public void Raise(T1 first, T2 second) => Notify(static (listener, both) => listener(both.first, both.second), (first, second));
}
