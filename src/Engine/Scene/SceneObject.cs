using System.Numerics;

namespace Morvane.Engine;

/// <summary>A named node in the tree of a scene, with a position, rotation, scale and behaviours. The x axis points right, the y axis up.</summary>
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
        // The parent may already be destroyed, e.g. if a screen was closed while it was still being built.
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

    /// <summary>Path of this object: the names from the scene's root to this object, separated by slashes.</summary>
    public string Path => Parent is null ? Name : $"{Parent.Path}/{Name}";

    public SceneObject AddChild(string name) => new(App, name, this);

    /// <summary>Adds a child that is laid out as a rectangle.</summary>
    public UIRect AddRect(string name) => new(App, name, this);

    /// <summary>Adds a child that always fills the camera's view. This object must be at the origin.</summary>
    public UICanvas AddCanvas(string name, string layer, int order = 0) => new(App, name, this, layer, order);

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

    /// <summary>How often <see cref="ActiveInTree"/> has changed to false.</summary>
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

    /// <summary>
    /// Calls a handler for each item. If the handler adds or removes items, it may be called twice for some of them, but never skips one.
    /// </summary>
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

    public T Add<T>() where T : Behaviour, new() => Add(new T());

    /// <summary>Adds a behaviour that the caller has created and set up.</summary>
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

    /// <summary>Finds a behaviour of this type on this object or, if there is none, on its nearest ancestor that has one.</summary>
    public T? GetInParents<T>() where T : class
    {
        for (var at = this; at is not null; at = at.Parent)
            if (at.Get<T>() is { } found)
                return found;
        return null;
    }

    /// <summary>All behaviours of this type on this object and its descendants, in tree order. Includes inactive ones.</summary>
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

    /// <summary>Finds the first descendant with this name or path.</summary>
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

    /// <summary>Moves this object to another parent. By default, it keeps its position, rotation and scale in the world.</summary>
    public void SetParent(SceneObject parent, bool keepWorldPose = true)
    {
        if (parent == Parent || Destroyed)
            return;
        for (var at = parent; at is not null; at = at.Parent)
            if (at == this)
                throw new InvalidOperationException($"{Name} can't be moved below itself");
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

    /// <summary>Immediately destroys this object with its behaviours and all its descendants.</summary>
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

    /// <summary>Rotation in degrees counter-clockwise. Values beyond 360 are kept as they are.</summary>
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

    /// <summary>Factor that converts lengths from the coordinates of this object's children to those of its parent.</summary>
    private protected virtual Vector2 InnerScale => LocalScale;

    /// <summary>Transforms local space to world space. Always up to date, because pending layouts are applied first.</summary>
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

    /// <summary>Marks the transforms of this object and its descendants as outdated. If this one already is, so are all the others.</summary>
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
    /// <summary>True if the object is neither null nor destroyed.</summary>
    public static bool IsAlive([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this SceneObject? thing) => thing is { Destroyed: false };

    public static bool IsAlive([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this Behaviour? thing) => thing is { Destroyed: false };
}
