namespace Morvane.Engine;

/// <summary>A component that gives an object a function or makes it visible. Add it with <see cref="SceneObject.Add{T}()"/>.</summary>
/// <remarks>
/// Implement <see cref="IUpdate"/>, <see cref="IFixedUpdate"/> or <see cref="ILateUpdate"/> to be called regularly, and <see cref="IAppEvents"/> to
/// be notified when the program goes to the background.
/// </remarks>
public abstract class Behaviour : IRect
{
    /// <summary>Role of the behaviour in drawing. The <see cref="DrawList"/> reads this value, because type checks would be slow.</summary>
    internal enum Part : byte { None, Visual, Mask, Group }

    internal Part Shows { get; private protected init; }

    private bool _enabled = true;
    private bool _created;

    /// <summary>
    /// Actions that unsubscribe from signals. The first list is executed when the behaviour stops running, the second when it is destroyed.
    /// </summary>
    private List<Action>? _heardRunning, _heardAlways;

    public SceneObject Object { get; private set; } = null!;
    public App App => Object.App;

    /// <summary>The object as a rectangle of the user interface. Throws if the object isn't a rectangle.</summary>
    public UIRect Rect => (UIRect)Object;

    /// <summary>Id that is unique among all objects and behaviours of the app.</summary>
    public int Id { get; private set; }
    public bool Destroyed { get; private set; }

    /// <summary>True while the behaviour is enabled and not destroyed, and its object is active in the tree.</summary>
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

    /// <summary>Called once, while the behaviour is being added to its object.</summary>
    protected virtual void OnCreated() { }

    /// <summary>Called each time the behaviour starts running. Subscribe to events here.</summary>
    protected virtual void OnEnabled() { }

    /// <summary>Called once, before the behaviour's first frame.</summary>
    protected virtual void OnStart() { }

    /// <summary>Called each time the behaviour stops running, also before it is destroyed.</summary>
    protected virtual void OnDisabled() { }

    protected virtual void OnDestroyed() { }

    /// <summary>
    /// Subscribes to a signal until the behaviour stops running. If called in <see cref="OnCreated"/>, the subscription lasts until the behaviour is
    /// destroyed.
    /// </summary>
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

    /// <summary>Starts a task that is killed when this object is destroyed or becomes inactive.</summary>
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
            // Remove the half-initialised behaviour before the caller receives the exception.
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

    /// <summary>Removes the behaviour from its object.</summary>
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

/// <summary>Called every 0.02 seconds of game time. In a slow frame, that can be several times.</summary>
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

    /// <summary>Called when <see cref="App.Unattended"/> has changed.</summary>
    void AppUnattended(bool unattended) { }
    void AppQuitting() { }
}
