namespace Morvane.Engine;

/// <summary>A component that makes an object do something, or makes it visible. Add it with <see cref="SceneObject.Add{T}()"/>.</summary>
/// <remarks>
/// Implement <see cref="IUpdate"/>, <see cref="IFixedUpdate"/> or <see cref="ILateUpdate"/> to be called regularly, and <see cref="IAppEvents"/> to
/// be notified when the program goes to the background.
/// </remarks>
public abstract class Behaviour : IRect
{
    /// <summary>How the <see cref="DrawList"/> treats the behaviour. Stored as a value, because type checks would be slow.</summary>
    internal enum DrawRole : byte { None, Visual, Mask, Group }

    internal DrawRole Role { get; private protected init; }

    private bool _isEnabled = true;
    private bool _isCreated;

    /// <summary>Actions that unsubscribe from signals when the behaviour stops running.</summary>
    private List<Action>? _actionsOnDisabled;

    /// <summary>Actions that unsubscribe from signals when the behaviour is destroyed.</summary>
    private List<Action>? _actionsOnDestroyed;

    public SceneObject Object { get; private set; } = null!;
    public App App => Object.App;

    /// <summary>The object as a rectangle of the user interface. Throws if the object isn't a rectangle.</summary>
    public UIRect Rect => (UIRect)Object;

    /// <summary>Id that is unique among all objects and behaviours of the app.</summary>
    public int Id { get; private set; }
    public bool IsDestroyed { get; private set; }

    /// <summary>True while the behaviour is enabled and not destroyed, and its object is active in the tree.</summary>
    public bool IsActiveAndEnabled { get; private set; }
    internal bool IsStarted { get; private set; }

    /// <summary>Incremented each time the behaviour is added to the <see cref="BehaviourLoop"/>. Entries with an older version are stale.</summary>
    internal int LatestLoopEntryVersion { get; set; }

    public bool Enabled
    {
        get => _isEnabled;
        set
        {
            _isEnabled = value;
            UpdateActiveState();
        }
    }

    /// <summary>Called once, while the behaviour is being added to its object.</summary>
    protected virtual void OnCreated() { }

    /// <summary>Called each time the behaviour starts running. Subscribe to events here.</summary>
    protected virtual void OnEnabled() { }

    /// <summary>Called once, before the behaviour's first frame.</summary>
    protected virtual void OnStart() { }

    /// <summary>Called each time the behaviour stops running, including just before it is destroyed.</summary>
    protected virtual void OnDisabled() { }

    protected virtual void OnDestroyed() { }

    /// <summary>
    /// Subscribes to a signal until the behaviour stops running. If called in <see cref="OnCreated"/>, the subscription lasts until the behaviour is
    /// destroyed.
    /// </summary>
    protected void Listen<T>(SignalBase<T> signal, T listener) where T : Delegate
    {
        signal.Add(App, listener);
        var unsubscribeActions = _isCreated ? _actionsOnDisabled ??= [] : _actionsOnDestroyed ??= [];
        unsubscribeActions.Add(() => signal.Remove(listener));
    }

    private static void StopListening(List<Action>? unsubscribeActions)
    {
        unsubscribeActions?.ForEach(static unsubscribe => unsubscribe());
        unsubscribeActions?.Clear();
    }

    /// <summary>Starts a task that is killed when the behaviour's object is destroyed or becomes inactive.</summary>
    protected GameTask Run(IEnumerator<Wait> routine, string? tag = null, bool usesFixedSteps = false) =>
        App.Tasks.Run(routine, Object, tag, usesFixedSteps);

    internal void Attach(SceneObject owner)
    {
        Object = owner;
        Id = owner.App.CreateId();
        try
        {
            OnCreated();
        }
        catch
        {
            // Remove the half-initialised behaviour before the caller receives the exception.
            IsDestroyed = true;
            owner.Remove(this);
            StopListening(_actionsOnDestroyed);
            throw;
        }
        _isCreated = true;
        if (owner.IsDestroyed)
            Destroy();
        else
            UpdateActiveState();
    }

    internal void UpdateActiveState()
    {
        var isRunning = _isCreated && _isEnabled && !IsDestroyed && Object.ActiveInTree;
        if (isRunning == IsActiveAndEnabled)
            return;
        IsActiveAndEnabled = isRunning;
        if (Role != DrawRole.None)
            App.DrawList.Invalidate();
        if (isRunning)
        {
            App.Loop.Register(this);
            App.Loop.CallSafely(this, static (b, _) => b.OnEnabled(), 0);
        }
        else
        {
            App.Loop.RequestStaleEntryRemoval();
            StopListening(_actionsOnDisabled);
            App.Loop.CallSafely(this, static (b, _) => b.OnDisabled(), 0);
        }
    }

    internal void Start()
    {
        IsStarted = true;
        OnStart();
    }

    /// <summary>Removes the behaviour from its object.</summary>
    public void Destroy()
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        UpdateActiveState();
        Object.Remove(this);
        StopListening(_actionsOnDestroyed);
        App.Loop.CallSafely(this, static (b, _) => b.OnDestroyed(), 0);
    }
}

public interface IUpdate
{
    void Update(float seconds);
}

/// <summary>Implemented by behaviours that must be called every 0.02 seconds of game time. In a slow frame, that can be several times.</summary>
public interface IFixedUpdate
{
    void FixedUpdate(float seconds);
}

/// <summary>Implemented by behaviours that must be called in each frame after all updates, tasks and tweens.</summary>
public interface ILateUpdate
{
    void LateUpdate();
}

public interface IAppEvents
{
    void OnAppPaused() { }
    void OnAppResumed() { }

    /// <summary>Called when <see cref="App.IsUnattended"/> has changed.</summary>
    void OnAppUnattendedChanged(bool isUnattended) { }
    void OnAppQuitting() { }
}
