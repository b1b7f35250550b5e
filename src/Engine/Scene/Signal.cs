namespace Morvane.Engine;

/// <summary>
/// Something that happens, told to all who listen. A behaviour listens by <see cref="Behaviour.Hear(Signal, Action)"/>, and need not
/// think of leaving.
/// </summary>
public sealed class Signal : Signals
{
    private Action? _listeners;

    public override int Listeners => _listeners?.GetInvocationList().Length ?? 0;

    /// <summary>For those who are no behaviour: they listen until they are removed. Who is added twice hears it once.</summary>
    public void Add(Action listener) => _listeners = _listeners - listener + listener;
    public void Remove(Action listener) => _listeners -= listener;
    public void Raise() => _listeners?.Invoke();

    private protected override void Clear() => _listeners = null;
}

/// <inheritdoc cref="Signal"/>
public sealed class Signal<T> : Signals
{
    private Action<T>? _listeners;

    public override int Listeners => _listeners?.GetInvocationList().Length ?? 0;

    public void Add(Action<T> listener) => _listeners = _listeners - listener + listener;
    public void Remove(Action<T> listener) => _listeners -= listener;
    public void Raise(T value) => _listeners?.Invoke(value);

    private protected override void Clear() => _listeners = null;
}

/// <inheritdoc cref="Signal"/>
public sealed class Signal<T1, T2> : Signals
{
    private Action<T1, T2>? _listeners;

    public override int Listeners => _listeners?.GetInvocationList().Length ?? 0;

    public void Add(Action<T1, T2> listener) => _listeners = _listeners - listener + listener;
    public void Remove(Action<T1, T2> listener) => _listeners -= listener;
    public void Raise(T1 first, T2 second) => _listeners?.Invoke(first, second);

    private protected override void Clear() => _listeners = null;
}
