namespace Morvane.Engine;

/// <summary>Calls the update methods and application events of all running behaviours, in the order in which they were enabled.</summary>
public sealed class BehaviourLoop(App app)
{
    /// <summary>
    /// List entry of a running behaviour. It becomes stale when the behaviour is disabled. A behaviour that is enabled again gets a new entry.
    /// </summary>
    private readonly record struct Entry<T>(T Item, Behaviour Behaviour, int Version)
    {
        public bool IsStale => !Behaviour.IsActiveAndEnabled || Behaviour.LatestLoopEntryVersion != Version;
    }

    private readonly List<Entry<Behaviour>> _startingBehaviours = [];
    private readonly List<Entry<IUpdate>> _updates = [];
    private readonly List<Entry<IFixedUpdate>> _fixedUpdates = [];
    private readonly List<Entry<ILateUpdate>> _lateUpdates = [];
    private readonly List<Entry<IAppEvents>> _appEventListeners = [];
    private bool _hasStaleEntries;
    private int _callDepth;

    internal void Register(Behaviour behaviour)
    {
        behaviour.LatestLoopEntryVersion++;
        if (!behaviour.IsStarted)
            _startingBehaviours.Add(new(behaviour, behaviour, behaviour.LatestLoopEntryVersion));
        AddIfImplemented(_updates, behaviour);
        AddIfImplemented(_fixedUpdates, behaviour);
        AddIfImplemented(_lateUpdates, behaviour);
        AddIfImplemented(_appEventListeners, behaviour);
    }

    private static void AddIfImplemented<T>(List<Entry<T>> list, Behaviour behaviour)
    {
        if (behaviour is T item)
            list.Add(new(item, behaviour, behaviour.LatestLoopEntryVersion));
    }

    /// <summary>Must be called when a behaviour was disabled, so that the next frame removes its entries.</summary>
    internal void RequestStaleEntryRemoval() => _hasStaleEntries = true;

    /// <summary>Removes the entries of disabled behaviours. Called at the beginning of a frame.</summary>
    internal void RemoveStaleEntries()
    {
        if (!_hasStaleEntries || _callDepth > 0)
            return;
        _hasStaleEntries = false;
        RemoveStaleEntriesFrom(_updates);
        RemoveStaleEntriesFrom(_fixedUpdates);
        RemoveStaleEntriesFrom(_lateUpdates);
        RemoveStaleEntriesFrom(_appEventListeners);
    }

    private static void RemoveStaleEntriesFrom<T>(List<Entry<T>> list) => list.RemoveAll(static entry => entry.IsStale);

    /// <summary>Starts new behaviours before their first update.</summary>
    private void StartNewBehaviours()
    {
        // A starting behaviour may add further behaviours. The loop starts them, too.
        for (var i = 0; i < _startingBehaviours.Count; i++)
            if (_startingBehaviours[i] is { IsStale: false, Item.IsStarted: false } entry)
                CallSafely(entry.Item, static (b, _) => b.Start(), 0);
        _startingBehaviours.Clear();
    }

    internal void Update(float seconds) => RunUpdates(_updates, static (b, s) => b.Update(s), seconds);
    internal void FixedUpdate(float seconds) => RunUpdates(_fixedUpdates, static (b, s) => b.FixedUpdate(s), seconds);
    internal void LateUpdate() => RunUpdates(_lateUpdates, static (b, _) => b.LateUpdate(), 0);
    internal void NotifyAppPaused() => CallEach(_appEventListeners, static (b, _) => b.OnAppPaused(), 0);
    internal void NotifyAppResumed() => CallEach(_appEventListeners, static (b, _) => b.OnAppResumed(), 0);
    internal void NotifyAppUnattendedChanged(bool isUnattended) =>
        CallEach(_appEventListeners, static (b, isUnattended) => b.OnAppUnattendedChanged(isUnattended > 0), isUnattended ? 1 : 0);
    internal void NotifyAppQuitting() => CallEach(_appEventListeners, static (b, _) => b.OnAppQuitting(), 0);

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
            if (list[i] is { IsStale: false } entry)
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
