namespace Morvane.Engine;

/// <summary>Something that an object does or shows. Add it with <see cref="SceneObject.Add{T}()"/>.</summary>
/// <remarks>
/// To be called every frame, implement <see cref="IUpdate"/>, <see cref="IFixedUpdate"/> or <see cref="ILateUpdate"/>;
/// to hear of the program going to the background, <see cref="IAppEvents"/>.
/// </remarks>
public abstract class Behaviour : IRect
{
    /// <summary>What it means to the picture. The walk over all things asks in each frame, and types answer slowly.</summary>
    internal enum Part : byte { None, Visual, Mask, Group }

    internal Part Shows { get; private protected init; }

    private bool _enabled = true;
    private bool _created;

    /// <summary>What it listens to while it runs, and for as long as it lives.</summary>
    private List<Action>? _heardRunning, _heardAlways;

    public SceneObject Object { get; private set; } = null!;
    public App App => Object.App;

    /// <summary>Its object as a part of the interface.</summary>
    public UIRect Rect => (UIRect)Object;

    /// <summary>Different from the id of the object and of its other behaviours.</summary>
    public int Id { get; private set; }
    public bool Destroyed { get; private set; }

    /// <summary>Whether it takes part in the game now: switched on, alive, its object active in the tree.</summary>
    public bool Running { get; private set; }
    internal bool Started { get; private set; }
    internal int TimesJoined { get; set; }

    public bool Enabled
    {
        get => _enabled;
        set
        {
            _enabled = value;
            RefreshRunning();
        }
    }

    /// <summary>Once, inside the call that adds it.</summary>
    protected virtual void OnCreated() { }

    /// <summary>Each time it begins to run: the place to subscribe to events.</summary>
    protected virtual void OnEnabled() { }

    /// <summary>Once, before its first frame.</summary>
    protected virtual void OnStart() { }

    /// <summary>Each time it stops running, also before it is destroyed.</summary>
    protected virtual void OnDisabled() { }

    protected virtual void OnDestroyed() { }

    /// <summary>Listens until it stops running, if called in <see cref="OnEnabled"/>; from <see cref="OnCreated"/>, until it is destroyed.</summary>
    protected void Hear<T>(Signals<T> signal, T listener) where T : Delegate
    {
        signal.Add(App, listener);
        (_created ? _heardRunning ??= [] : _heardAlways ??= []).Add(() => signal.Remove(listener));
    }

    private static void StopHearing(List<Action>? heard)
    {
        heard?.ForEach(static leave => leave());
        heard?.Clear();
    }

    /// <summary>Starts a task that ends silently when this object is destroyed or inactive.</summary>
    protected GameTask Run(IEnumerator<Wait> routine, string? tag = null, bool fixedStep = false) =>
        App.Tasks.Run(routine, Object, tag, fixedStep);

    internal void Attach(SceneObject owner)
    {
        Object = owner;
        Id = owner.App.NextId();
        try
        {
            OnCreated();
        }
        catch
        {
            // The caller hears of it, and nothing half made stays behind.
            Destroyed = true;
            owner.Forget(this);
            StopHearing(_heardAlways);
            throw;
        }
        _created = true;
        if (owner.Destroyed)
            Destroy();
        else
            RefreshRunning();
    }

    internal void RefreshRunning()
    {
        var running = _created && _enabled && !Destroyed && Object.ActiveInTree;
        if (running == Running)
            return;
        Running = running;
        if (Shows != Part.None)
            App.Drawing.Forget();
        if (running)
        {
            App.Loop.Join(this);
            App.Loop.Guard(this, static (b, _) => b.OnEnabled(), 0);
        }
        else
        {
            App.Loop.Leave();
            StopHearing(_heardRunning);
            App.Loop.Guard(this, static (b, _) => b.OnDisabled(), 0);
        }
    }

    internal void Start()
    {
        Started = true;
        OnStart();
    }

    /// <summary>Takes this behaviour off its object.</summary>
    public void Destroy()
    {
        if (Destroyed)
            return;
        Destroyed = true;
        RefreshRunning();
        Object.Forget(this);
        StopHearing(_heardAlways);
        App.Loop.Guard(this, static (b, _) => b.OnDestroyed(), 0);
    }
}

public interface IUpdate
{
    void Update(float seconds);
}

/// <summary>Called every 0.02 seconds of game time, several times in a slow frame.</summary>
public interface IFixedUpdate
{
    void FixedUpdate(float seconds);
}

/// <summary>Called after all updates, tasks and tweens of the frame.</summary>
public interface ILateUpdate
{
    void LateUpdate();
}

public interface IAppEvents
{
    void AppPaused() { }
    void AppResumed() { }

    /// <summary><see cref="App.Unattended"/> has changed.</summary>
    void AppUnattended(bool unattended) { }
    void AppQuitting() { }
}
