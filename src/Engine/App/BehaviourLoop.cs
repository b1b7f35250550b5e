namespace Morvane.Engine;

/// <summary>Calls the update methods and application events of all running behaviours, in the order in which they were enabled.</summary>
public sealed class BehaviourLoop(App app)
{
    /// <summary>
    /// List entry of a running behaviour. Becomes invalid when the behaviour is disabled. If it is enabled again, it gets a new entry.
    /// </summary>
    private readonly record struct Place<T>(T Item, Behaviour Behaviour, int Time)
    {
        public bool Holds => Behaviour.Running && Behaviour.TimesJoined == Time;
    }

    private readonly List<Place<Behaviour>> _starting = [];
    private readonly List<Place<IUpdate>> _updates = [];
    private readonly List<Place<IFixedUpdate>> _fixedUpdates = [];
    private readonly List<Place<ILateUpdate>> _lateUpdates = [];
    private readonly List<Place<IAppEvents>> _appEvents = [];
    private bool _someLeft;
    private int _depth;

    internal void Join(Behaviour behaviour)
    {
        behaviour.TimesJoined++;
        if (!behaviour.Started)
            _starting.Add(new(behaviour, behaviour, behaviour.TimesJoined));
        Add(_updates, behaviour);
        Add(_fixedUpdates, behaviour);
        Add(_lateUpdates, behaviour);
        Add(_appEvents, behaviour);
    }

    private static void Add<T>(List<Place<T>> list, Behaviour behaviour)
    {
        if (behaviour is T item)
            list.Add(new(item, behaviour, behaviour.TimesJoined));
    }

    internal void Leave() => _someLeft = true;

    /// <summary>Removes the entries of disabled behaviours. Called at the beginning of a frame.</summary>
    internal void Begin()
    {
        if (!_someLeft || _depth > 0)
            return;
        _someLeft = false;
        Tidy(_updates);
        Tidy(_fixedUpdates);
        Tidy(_lateUpdates);
        Tidy(_appEvents);
    }

    private static void Tidy<T>(List<Place<T>> list) => list.RemoveAll(static place => !place.Holds);

    /// <summary>Starts new behaviours before their first update.</summary>
    private void Start()
    {
        // A starting behaviour may add further behaviours. The loop starts them, too.
        for (var i = 0; i < _starting.Count; i++)
            if (_starting[i] is { Holds: true, Item.Started: false } place)
                Guard(place.Item, static (b, _) => b.Start(), 0);
        _starting.Clear();
    }

    internal void Update(float seconds) => Frame(_updates, static (b, s) => b.Update(s), seconds);
    internal void FixedUpdate(float seconds) => Frame(_fixedUpdates, static (b, s) => b.FixedUpdate(s), seconds);
    internal void LateUpdate() => Frame(_lateUpdates, static (b, _) => b.LateUpdate(), 0);
    internal void Paused() => Each(_appEvents, static (b, _) => b.AppPaused(), 0);
    internal void Resumed() => Each(_appEvents, static (b, _) => b.AppResumed(), 0);
    internal void Unattended(bool begins) => Each(_appEvents, static (b, begins) => b.AppUnattended(begins > 0), begins ? 1 : 0);
    internal void Quitting() => Each(_appEvents, static (b, _) => b.AppQuitting(), 0);

    private void Frame<T>(List<Place<T>> list, Action<T, float> call, float seconds)
    {
        Start();
        Each(list, call, seconds);
    }

    /// <summary>Calls a method of all running behaviours, except those that are enabled during these calls.</summary>
    private void Each<T>(List<Place<T>> list, Action<T, float> call, float seconds)
    {
        var count = list.Count;
        _depth++;
        for (var i = 0; i < count; i++)
            if (list[i] is { Holds: true } place)
                Guard(place.Item, call, seconds);
        _depth--;
    }

    /// <summary>Calls a method and reports its exceptions, so that one failing behaviour doesn't stop the others.</summary>
    internal void Guard<T, TValue>(T item, Action<T, TValue> call, TValue value)
    {
        try
        {
            call(item, value);
        }
        catch (Exception error)
        {
            app.Report(error);
        }
    }
}
