namespace Morvane.Engine;

/// <summary>Calls the behaviours that want to be called, in the order in which they joined.</summary>
public sealed class BehaviourLoop(App app)
{
    private readonly LiveList<Behaviour> _starting = new();
    private readonly LiveList<IUpdate> _updates = new();
    private readonly LiveList<IFixedUpdate> _fixedUpdates = new();
    private readonly LiveList<ILateUpdate> _lateUpdates = new();
    private readonly LiveList<IAppEvents> _appEvents = new();

    internal void Join(Behaviour behaviour)
    {
        if (!behaviour.Started)
            _starting.Add(behaviour);
        if (behaviour is IUpdate update)
            _updates.Add(update);
        if (behaviour is IFixedUpdate fixedUpdate)
            _fixedUpdates.Add(fixedUpdate);
        if (behaviour is ILateUpdate lateUpdate)
            _lateUpdates.Add(lateUpdate);
        if (behaviour is IAppEvents events)
            _appEvents.Add(events);
    }

    internal void Leave(Behaviour behaviour)
    {
        if (!behaviour.Started)
            _starting.Remove(behaviour);
        if (behaviour is IUpdate update)
            _updates.Remove(update);
        if (behaviour is IFixedUpdate fixedUpdate)
            _fixedUpdates.Remove(fixedUpdate);
        if (behaviour is ILateUpdate lateUpdate)
            _lateUpdates.Remove(lateUpdate);
        if (behaviour is IAppEvents events)
            _appEvents.Remove(events);
    }

    internal void Start()
    {
        // A start may add objects whose own start belongs to the same frame.
        while (_starting.Count > 0)
        {
            var behaviour = _starting[0];
            _starting.Remove(behaviour);
            _starting.Compact();
            Guard(behaviour, static (b, _) => b.Start(), 0);
        }
    }

    internal void Update(float seconds) => Each(_updates, static (b, s) => b.Update(s), seconds);
    internal void FixedUpdate(float seconds) => Each(_fixedUpdates, static (b, s) => b.FixedUpdate(s), seconds);
    internal void LateUpdate() => Each(_lateUpdates, static (b, _) => b.LateUpdate(), 0);
    internal void Paused() => Each(_appEvents, static (b, _) => b.AppPaused(), 0);
    internal void Resumed() => Each(_appEvents, static (b, _) => b.AppResumed(), 0);
    internal void Quitting() => Each(_appEvents, static (b, _) => b.AppQuitting(), 0);

    private void Each<T>(LiveList<T> list, Action<T, float> call, float seconds) where T : class
    {
        var count = list.Count;
        for (var i = 0; i < count; i++)
            if (list[i] is { } item)
                Guard(item, call, seconds);
        list.Compact();
    }

    /// <summary>One failing behaviour must not stop the frame.</summary>
    private void Guard<T>(T item, Action<T, float> call, float seconds)
    {
        try
        {
            call(item, seconds);
        }
        catch (Exception error)
        {
            app.Report(error);
        }
    }
}

/// <summary>A list that may be changed while it is gone through: removed items leave a gap until <see cref="Compact"/>.</summary>
internal sealed class LiveList<T> where T : class
{
    private readonly List<T?> _items = [];
    private bool _gaps;

    public int Count => _items.Count;
    public T this[int index] => _items[index]!;

    public void Add(T item) => _items.Add(item);

    public void Remove(T item)
    {
        var at = _items.IndexOf(item);
        if (at < 0)
            return;
        _items[at] = null;
        _gaps = true;
    }

    public void Compact()
    {
        if (!_gaps)
            return;
        _items.RemoveAll(static item => item is null);
        _gaps = false;
    }
}
