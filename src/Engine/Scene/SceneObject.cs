using System.Numerics;

namespace Morvane.Engine;

/// <summary>A named place in the tree of a scene, with a pose and behaviours. x grows to the right, y upwards.</summary>
public class SceneObject
{
    private readonly List<SceneObject> _children = [];
    private readonly List<Behaviour> _behaviours = [];
    private Vector2 _position;
    private Vector2 _scale = Vector2.One;
    private float _rotation;
    private Matrix3x2 _toWorld;
    private bool _stale = true;
    private bool _active = true;

    internal SceneObject(App app, string name, SceneObject? parent)
    {
        App = app;
        Id = app.NextId();
        Name = name;
        Parent = parent;
        parent?._children.Add(this);
        ActiveInTree = parent?.ActiveInTree ?? true;
        // Whoever still builds on a closed screen builds something that never lives.
        Destroyed = parent is { Destroyed: true };
    }

    public App App { get; }
    public int Id { get; }
    public string Name { get; set; }
    public SceneObject? Parent { get; private set; }
    public IReadOnlyList<SceneObject> Children => _children;
    public IReadOnlyList<Behaviour> Behaviours => _behaviours;
    internal List<SceneObject> ChildList => _children;
    internal List<Behaviour> BehaviourList => _behaviours;
    public bool Destroyed { get; private set; }

    /// <summary>Names from the scene down, joined by slashes.</summary>
    public string Path => Parent is null ? Name : $"{Parent.Path}/{Name}";

    public SceneObject AddChild(string name) => new(App, name, this);

    /// <summary>A child that is laid out as a rectangle.</summary>
    public UIRect AddRect(string name) => new(App, name, this);

    /// <summary>A rectangle that always fills the camera's view. It lives as long as this object, which must stand at the origin.</summary>
    public UICanvas AddCanvas(string name, string layer, int order = 0) => new(App, name, this, layer, order);

    // Active

    public bool Active
    {
        get => _active;
        set
        {
            if (_active == value || Destroyed)
                return;
            _active = value;
            RefreshActive();
            (Parent as UIRect)?.MarkLayout();
        }
    }

    public bool ActiveInTree { get; private set; }

    /// <summary>How often it went from active to not.</summary>
    internal int TimesHidden { get; private set; }

    private void RefreshActive()
    {
        var active = _active && !Destroyed && (Parent?.ActiveInTree ?? true);
        if (active == ActiveInTree)
            return;
        ActiveInTree = active;
        if (!active)
            TimesHidden++;
        Each(_behaviours, static behaviour => behaviour.RefreshRunning());
        Each(_children, static child => child.RefreshActive());
    }

    /// <summary>Handlers may add or remove neighbours. So one may be called twice, but none is passed over.</summary>
    private static void Each<T>(List<T> list, Action<T> call) where T : class
    {
        for (var i = 0; i < list.Count;)
        {
            var item = list[i];
            call(item);
            if (i < list.Count && list[i] == item)
                i++;
        }
    }

    // Behaviours

    public T Add<T>() where T : Behaviour, new() => Add(new T());

    /// <summary>Adds a behaviour that was made and filled in by the caller.</summary>
    public T Add<T>(T behaviour) where T : Behaviour
    {
        _behaviours.Add(behaviour);
        behaviour.Attach(this);
        return behaviour;
    }

    public T? Get<T>() where T : class
    {
        foreach (var behaviour in _behaviours)
            if (behaviour is T found)
                return found;
        return null;
    }

    /// <summary>The nearest one on this object or above it.</summary>
    public T? GetInParents<T>() where T : class
    {
        for (var at = this; at is not null; at = at.Parent)
            if (at.Get<T>() is { } found)
                return found;
        return null;
    }

    /// <summary>All on this object and below it, in tree order, hidden ones included.</summary>
    public List<T> GetAll<T>() where T : class
    {
        var all = new List<T>();
        AddAll(all);
        return all;
    }

    private void AddAll<T>(List<T> all) where T : class
    {
        foreach (var behaviour in _behaviours)
            if (behaviour is T found)
                all.Add(found);
        foreach (var child in _children)
            child.AddAll(all);
    }

    /// <summary>The first object below this one that bears the name, or whose path from here is the name.</summary>
    public SceneObject? Find(string name)
    {
        foreach (var child in _children)
        {
            if (child.Name == name)
                return child;
            if (name.StartsWith(child.Name + "/", StringComparison.Ordinal) && child.Find(name[(child.Name.Length + 1)..]) is { } below)
                return below;
        }
        foreach (var child in _children)
            if (child.Find(name) is { } deeper)
                return deeper;
        return null;
    }

    internal void Forget(Behaviour behaviour) => _behaviours.Remove(behaviour);

    // Tree

    public int SiblingIndex
    {
        get => Parent?._children.IndexOf(this) ?? 0;
        set
        {
            if (Destroyed || Parent is not { } parent)
                return;
            parent._children.Remove(this);
            parent._children.Insert(Math.Clamp(value, 0, parent._children.Count), this);
            App.Drawing.Forget();
            (parent as UIRect)?.MarkLayout();
        }
    }

    public void MoveToFront() => SiblingIndex = int.MaxValue;

    /// <summary>Hangs this object below another one. It stays where it is in the world unless told otherwise.</summary>
    public void SetParent(SceneObject parent, bool keepWorldPose = true)
    {
        if (parent == Parent || Destroyed)
            return;
        for (var at = parent; at is not null; at = at.Parent)
            if (at == this)
                throw new InvalidOperationException($"{Name} can't hang below itself");
        if (parent.Destroyed)
        {
            Destroy();
            return;
        }
        var (position, rotation, scale) = (Position, Rotation, Scale);
        var former = Parent;
        former?._children.Remove(this);
        Parent = parent;
        parent._children.Add(this);
        App.Drawing.Forget();
        Invalidate();
        if (keepWorldPose)
        {
            Scale = scale;
            Rotation = rotation;
            Position = position;
        }
        (this as UIRect)?.Resized();
        (former as UIRect)?.MarkLayout();
        (parent as UIRect)?.MarkLayout();
        RefreshActive();
    }

    /// <summary>Ends this object, its behaviours and all below it, at once.</summary>
    public void Destroy()
    {
        if (Destroyed)
            return;
        Destroyed = true;
        RefreshActive();
        DestroyTree();
        Parent?._children.Remove(this);
        (Parent as UIRect)?.MarkLayout();
    }

    private void DestroyTree()
    {
        Destroyed = true;
        foreach (var child in _children.ToArray())
            if (child.Parent == this)
                child.DestroyTree();
        foreach (var behaviour in _behaviours.ToArray())
            behaviour.Destroy();
    }

    // Pose

    public virtual Vector2 LocalPosition
    {
        get => _position;
        set => Change(ref _position, value);
    }

    public Vector2 LocalScale
    {
        get => _scale;
        set => Change(ref _scale, value);
    }

    /// <summary>Degrees, counter-clockwise; more than a turn is kept as it is.</summary>
    public float LocalRotation
    {
        get => _rotation;
        set => Change(ref _rotation, value);
    }

    public Vector2 Position
    {
        get => ToWorld.Translation;
        set => LocalPosition = Parent is null ? value : Parent.ToLocal(value);
    }

    public float Rotation
    {
        get => _rotation + (Parent?.Rotation ?? 0);
        set => LocalRotation = value - (Parent?.Rotation ?? 0);
    }

    public Vector2 Scale
    {
        get => Parent is null ? InnerScale : InnerScale * Parent.Scale;
        set
        {
            var outer = Parent?.Scale ?? Vector2.One;
            LocalScale = new Vector2(outer.X == 0 ? 0 : value.X / outer.X, outer.Y == 0 ? 0 : value.Y / outer.Y);
        }
    }

    /// <summary>What a unit below it measures in its parent's.</summary>
    private protected virtual Vector2 InnerScale => LocalScale;

    /// <summary>From this object's own space to the world's; right as soon as it is asked for.</summary>
    public Matrix3x2 ToWorld
    {
        get
        {
            App.Layouts.Settle();
            if (_stale)
            {
                _toWorld = LocalMatrix();
                if (Parent is not null)
                    _toWorld *= Parent.ToWorld;
                _stale = false;
            }
            return _toWorld;
        }
    }

    protected virtual Matrix3x2 LocalMatrix()
    {
        var matrix = Matrix3x2.CreateScale(LocalScale);
        if (_rotation != 0)
            matrix *= Matrix3x2.CreateRotation(_rotation * MathF.PI / 180);
        matrix.Translation = LocalPosition;
        return matrix;
    }

    public Vector2 ToWorldPoint(Vector2 local) => Vector2.Transform(local, ToWorld);

    public Vector2 ToLocal(Vector2 world) =>
        Matrix3x2.Invert(ToWorld, out var inverse) ? Vector2.Transform(world, inverse) : Vector2.Zero;

    private void Change<T>(ref T field, T value) where T : struct, IEquatable<T>
    {
        if (field.Equals(value))
            return;
        field = value;
        Invalidate();
    }

    /// <summary>The pose changed, here or above. Below a stale object everything is stale already.</summary>
    protected internal virtual void Invalidate()
    {
        if (_stale)
            return;
        _stale = true;
        foreach (var child in _children)
            child.Invalidate();
    }

    public override string ToString() => $"{Path}#{Id}";
}

public static class Life
{
    /// <summary>Neither absent nor destroyed.</summary>
    public static bool IsAlive([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this SceneObject? thing) => thing is { Destroyed: false };

    public static bool IsAlive([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this Behaviour? thing) => thing is { Destroyed: false };
}
