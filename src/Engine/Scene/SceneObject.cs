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
    private Matrix3x2 _worldMatrix;
    private bool _isMatrixStale = true;
    private bool _isActive = true;

    internal SceneObject(App app, string name, SceneObject? parent)
    {
        App = app;
        Id = app.CreateId();
        Name = name;
        Parent = parent;
        parent?._children.Add(this);
        ActiveInTree = parent?.ActiveInTree ?? true;
        // The parent may already be destroyed, e.g. if a screen was closed while it was still being built.
        IsDestroyed = parent is { IsDestroyed: true };
    }

    public App App { get; }
    public int Id { get; }
    public string Name { get; set; }
    public SceneObject? Parent { get; private set; }
    public IReadOnlyList<SceneObject> Children => _children;
    public IReadOnlyList<Behaviour> Behaviours => _behaviours;
    internal List<SceneObject> ChildList => _children;
    internal List<Behaviour> BehaviourList => _behaviours;
    public bool IsDestroyed { get; private set; }

    /// <summary>The last punch or shake of each property, which may have ended. The keys are the functions that read the properties.</summary>
    internal Dictionary<Delegate, Tween> LastSwings => field ??= [];

    /// <summary>Names of all objects from the scene's root to this one, separated by slashes.</summary>
    public string Path => Parent is null ? Name : $"{Parent.Path}/{Name}";

    public SceneObject AddChild(string name) => new(App, name, this);

    /// <summary>Adds a child that is laid out as a rectangle.</summary>
    public UIRect AddRect(string name) => new(App, name, this);

    /// <summary>Adds a child that always fills the camera's view. This object must be at the origin.</summary>
    public UICanvas AddCanvas(string name, string layer, int order = 0) => new(App, name, this, layer, order);

    public bool Active
    {
        get => _isActive;
        set
        {
            if (_isActive == value || IsDestroyed)
                return;
            _isActive = value;
            UpdateActiveInTree();
            (Parent as UIRect)?.InvalidateLayout();
        }
    }

    public bool ActiveInTree { get; private set; }

    /// <summary>Number of times that <see cref="ActiveInTree"/> has changed to false.</summary>
    internal int DeactivationCount { get; private set; }

    private void UpdateActiveInTree()
    {
        var isActive = _isActive && !IsDestroyed && (Parent?.ActiveInTree ?? true);
        if (isActive == ActiveInTree)
            return;
        ActiveInTree = isActive;
        if (!isActive)
            DeactivationCount++;
        // Copy the lists, because the callbacks of a behaviour may add, move or destroy siblings.
        foreach (var behaviour in _behaviours.ToArray())
            behaviour.UpdateActiveState();
        foreach (var child in _children.ToArray())
            child.UpdateActiveInTree();
    }

    public T Add<T>() where T : Behaviour, new() => Add(new T());

    /// <summary>Adds a behaviour that the caller has created and set up.</summary>
    public T Add<T>(T behaviour) where T : Behaviour
    {
        _behaviours.Add(behaviour);
        behaviour.Attach(this);
        return behaviour;
    }

    public T? GetBehaviour<T>() where T : class
    {
        foreach (var behaviour in _behaviours)
            if (behaviour is T found)
                return found;
        return null;
    }

    /// <summary>Finds a behaviour of this type on this object or, if there is none, on its nearest ancestor that has one.</summary>
    public T? GetBehaviourInParents<T>() where T : class
    {
        for (var current = this; current is not null; current = current.Parent)
            if (current.GetBehaviour<T>() is { } found)
                return found;
        return null;
    }

    /// <summary>All behaviours of this type on this object and its descendants, in tree order. Includes inactive ones.</summary>
    public List<T> GetBehavioursInTree<T>() where T : class
    {
        var all = new List<T>();
        CollectBehaviours(all);
        return all;
    }

    private void CollectBehaviours<T>(List<T> all) where T : class
    {
        foreach (var behaviour in _behaviours)
            if (behaviour is T found)
                all.Add(found);
        foreach (var child in _children)
            child.CollectBehaviours(all);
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

    internal void Remove(Behaviour behaviour) => _behaviours.Remove(behaviour);

    public int SiblingIndex
    {
        get => Parent?._children.IndexOf(this) ?? 0;
        set
        {
            if (IsDestroyed || Parent is not { } parent)
                return;
            parent._children.Remove(this);
            parent._children.Insert(Math.Clamp(value, 0, parent._children.Count), this);
            App.DrawList.Invalidate();
            (parent as UIRect)?.InvalidateLayout();
        }
    }

    public void MoveToFront() => SiblingIndex = int.MaxValue;

    /// <summary>
    /// Moves this object to another parent. By default, the object keeps its position, rotation and scale in the world. If the new parent is already
    /// destroyed, the object is destroyed, too.
    /// </summary>
    public void SetParent(SceneObject parent, bool keepWorldPose = true)
    {
        if (parent == Parent || IsDestroyed)
            return;
        for (var current = parent; current is not null; current = current.Parent)
            if (current == this)
                throw new InvalidOperationException($"{Name} can't be moved below itself");
        if (parent.IsDestroyed)
        {
            Destroy();
            return;
        }
        var position = Position;
        var rotation = Rotation;
        var scale = Scale;
        var previousParent = Parent;
        previousParent?._children.Remove(this);
        Parent = parent;
        parent._children.Add(this);
        App.DrawList.Invalidate();
        InvalidateMatrix();
        if (keepWorldPose)
        {
            Scale = scale;
            Rotation = rotation;
            Position = position;
        }
        (this as UIRect)?.OnResized();
        (previousParent as UIRect)?.InvalidateLayout();
        (parent as UIRect)?.InvalidateLayout();
        UpdateActiveInTree();
    }

    /// <summary>Immediately destroys this object with its behaviours and all its descendants.</summary>
    public void Destroy()
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        UpdateActiveInTree();
        DestroyTree();
        Parent?._children.Remove(this);
        (Parent as UIRect)?.InvalidateLayout();
    }

    private void DestroyTree()
    {
        IsDestroyed = true;
        foreach (var child in _children.ToArray())
            if (child.Parent == this)
                child.DestroyTree();
        foreach (var behaviour in _behaviours.ToArray())
            behaviour.Destroy();
    }

    public virtual Vector2 LocalPosition
    {
        get => _position;
        set => SetField(ref _position, value);
    }

    public Vector2 LocalScale
    {
        get => _scale;
        set => SetField(ref _scale, value);
    }

    /// <summary>Rotation in degrees counter-clockwise. Values beyond 360 are kept as they are.</summary>
    public float LocalRotation
    {
        get => _rotation;
        set => SetField(ref _rotation, value);
    }

    public Vector2 Position
    {
        get => WorldMatrix.Translation;
        set => LocalPosition = Parent is null ? value : Parent.WorldToLocal(value);
    }

    public float Rotation
    {
        get => _rotation + (Parent?.Rotation ?? 0);
        set => LocalRotation = value - (Parent?.Rotation ?? 0);
    }

    public Vector2 Scale
    {
        get => Parent is null ? ChildScale : ChildScale * Parent.Scale;
        set
        {
            var parentScale = Parent?.Scale ?? Vector2.One;
            LocalScale = new Vector2(parentScale.X == 0 ? 0 : value.X / parentScale.X, parentScale.Y == 0 ? 0 : value.Y / parentScale.Y);
        }
    }

    /// <summary>Factor that converts lengths from the coordinates of this object's children to those of its parent.</summary>
    private protected virtual Vector2 ChildScale => LocalScale;

    /// <summary>Transforms local space to world space. Always up to date, because pending layouts are applied first.</summary>
    public Matrix3x2 WorldMatrix
    {
        get
        {
            App.LayoutQueue.ArrangeAll();
            if (_isMatrixStale)
            {
                _worldMatrix = CreateLocalMatrix();
                if (Parent is not null)
                    _worldMatrix *= Parent.WorldMatrix;
                _isMatrixStale = false;
            }
            return _worldMatrix;
        }
    }

    protected virtual Matrix3x2 CreateLocalMatrix()
    {
        var matrix = Matrix3x2.CreateScale(LocalScale);
        if (_rotation != 0)
            matrix *= Matrix3x2.CreateRotation(_rotation * MathF.PI / 180);
        matrix.Translation = LocalPosition;
        return matrix;
    }

    public Vector2 LocalToWorld(Vector2 local) => Vector2.Transform(local, WorldMatrix);

    public Vector2 WorldToLocal(Vector2 world) =>
        Matrix3x2.Invert(WorldMatrix, out var inverse) ? Vector2.Transform(world, inverse) : Vector2.Zero;

    private void SetField<T>(ref T field, T value) where T : struct, IEquatable<T>
    {
        if (field.Equals(value))
            return;
        field = value;
        InvalidateMatrix();
    }

    /// <summary>Marks the matrices of this object and its descendants as outdated.</summary>
    protected internal virtual void InvalidateMatrix()
    {
        // If this object is already marked, so are all its descendants.
        if (_isMatrixStale)
            return;
        _isMatrixStale = true;
        foreach (var child in _children)
            child.InvalidateMatrix();
    }

    public override string ToString() => $"{Path}#{Id}";
}

public static class LifetimeExtensions
{
    /// <summary>True if the object is neither null nor destroyed.</summary>
    public static bool IsAlive([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this SceneObject? target) => target is { IsDestroyed: false };

    public static bool IsAlive([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this Behaviour? target) => target is { IsDestroyed: false };
}
