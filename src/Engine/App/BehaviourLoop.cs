namespace Morvane.Engine;

/// <summary>Calls the update methods and application events of all running behaviours, in the order in which they were enabled.</summary>
public sealed class BehaviourLoop(App app)
{
    /// <summary>
    /// List entry of a running behaviour. It becomes invalid when the behaviour is disabled. A behaviour that is enabled again gets a new entry.
    /// </summary>
    private readonly record struct Entry<T>(T Item, Behaviour Behaviour, int RegistrationCount)
    {
        public bool IsValid => Behaviour.IsActiveAndEnabled && Behaviour.RegistrationCount == RegistrationCount;
    }

    private readonly List<Entry<Behaviour>> _starting = [];
    private readonly List<Entry<IUpdate>> _updates = [];
    private readonly List<Entry<IFixedUpdate>> _fixedUpdates = [];
    private readonly List<Entry<ILateUpdate>> _lateUpdates = [];
    private readonly List<Entry<IAppEvents>> _appEvents = [];
    private bool _hasStaleEntries;
    private int _callDepth;

    internal void Register(Behaviour behaviour)
    {
        behaviour.RegistrationCount++;
        if (!behaviour.IsStarted)
            _starting.Add(new(behaviour, behaviour, behaviour.RegistrationCount));
        Add(_updates, behaviour);
        Add(_fixedUpdates, behaviour);
        Add(_lateUpdates, behaviour);
        Add(_appEvents, behaviour);
    }

    private static void Add<T>(List<Entry<T>> list, Behaviour behaviour)
    {
        if (behaviour is T item)
            list.Add(new(item, behaviour, behaviour.RegistrationCount));
    }

    /// <summary>Must be called when a behaviour was disabled, so that the next frame removes its entries.</summary>
    internal void MarkStaleEntries() => _hasStaleEntries = true;

    /// <summary>Removes the entries of disabled behaviours. Called at the beginning of a frame.</summary>
    internal void RemoveStaleEntries()
    {
        if (!_hasStaleEntries || _callDepth > 0)
            return;
        _hasStaleEntries = false;
        RemoveStale(_updates);
        RemoveStale(_fixedUpdates);
        RemoveStale(_lateUpdates);
        RemoveStale(_appEvents);
    }

    private static void RemoveStale<T>(List<Entry<T>> list) => list.RemoveAll(static entry => !entry.IsValid);

    /// <summary>Starts new behaviours before their first update.</summary>
    private void StartNewBehaviours()
    {
        // A starting behaviour may add further behaviours. The loop starts them, too.
        for (var i = 0; i < _starting.Count; i++)
            if (_starting[i] is { IsValid: true, Item.IsStarted: false } entry)
                CallSafely(entry.Item, static (b, _) => b.Start(), 0);
        _starting.Clear();
    }

    internal void Update(float seconds) => RunUpdates(_updates, static (b, s) => b.Update(s), seconds);
    internal void FixedUpdate(float seconds) => RunUpdates(_fixedUpdates, static (b, s) => b.FixedUpdate(s), seconds);
    internal void LateUpdate() => RunUpdates(_lateUpdates, static (b, _) => b.LateUpdate(), 0);
    internal void Paused() => CallEach(_appEvents, static (b, _) => b.OnAppPaused(), 0);
    internal void Resumed() => CallEach(_appEvents, static (b, _) => b.OnAppResumed(), 0);
    internal void Unattended(bool isUnattended) =>
        CallEach(_appEvents, static (b, isUnattended) => b.OnAppUnattendedChanged(isUnattended > 0), isUnattended ? 1 : 0);
    internal void Quitting() => CallEach(_appEvents, static (b, _) => b.OnAppQuitting(), 0);

    private void RunUpdates<T>(List<Entry<T>> list, Action<T, float> call, float seconds)
    {
        StartNewBehaviours();
        CallEach(list, call, seconds);
    }

    /// <summary>Calls a method of all running behaviours, except those that are enabled during these calls.</summary>
    private void CallEach<T>(List<Entry<T>> list, Action<T, float> call, float seconds)
    {
        var count = list.Count;
        _callDepth++;
        for (var i = 0; i < count; i++)
            if (list[i] is { IsValid: true } entry)
                CallSafely(entry.Item, call, seconds);
        _callDepth--;
    }

    /// <summary>Calls a method and reports its exceptions, so that one failing behaviour doesn't stop the others.</summary>
    internal void CallSafely<T, TValue>(T item, Action<T, TValue> call, TValue value)
    {
        try
        {
            call(item, value);
        }
        catch (Exception error)
        {
            app.ReportError(error);
        }
    }
}
