using System.Numerics;

namespace Morvane.Game;

/// <summary>Pool of reusable objects, which are activated and deactivated instead of being created and destroyed.</summary>
/// <typeparam name="T">Type of the instances: a behaviour or a scene object.</typeparam>
/// <param name="factory">Creates an instance on a new, inactive object.</param>
public abstract class GenericPool<T>(Func<SceneObject, T> factory) : Behaviour where T : class
{
    private readonly Dictionary<int, T> _instancesById = [];
    private bool _isPopulating;

    /// <summary>Number of instances to create when the pool starts.</summary>
    public int InitialCount { get; init; }

    public List<T> UsedObjects { get; } = [];

    /// <summary>Unused instances. The last one is used next.</summary>
    public List<T> AvailableObjects { get; } = [];

    protected override void OnStart()
    {
        if (InitialCount > 0)
            PopulatePool(InitialCount);
    }

    /// <summary>Creates more instances, one per frame.</summary>
    public void PopulatePool(int count) => Run(I_PopulatePool(count));

    private IEnumerator<Wait> I_PopulatePool(int count)
    {
        yield return Wait.Until(() => !_isPopulating);
        _isPopulating = true;
        try
        {
            for (var i = 0; i < count; i++)
            {
                CreateObject();
                yield return Wait.NextFrame;
            }
        }
        finally
        {
            // Reset this even if the pool was disabled in the meantime. Otherwise the next call would wait for ever.
            _isPopulating = false;
        }
    }

    private void CreateObject()
    {
        var sceneObject = Object is UIRect rect ? rect.AddRect(typeof(T).Name) : Object.AddChild(typeof(T).Name);
        sceneObject.Active = false;
        sceneObject.Position = Vector2.Zero;
        var instance = factory(sceneObject);
        _instancesById[sceneObject.Id] = instance;
        AvailableObjects.Add(instance);
    }

    /// <summary>
    /// Returns an active instance. The caller has to set its position and parent, because a recycled instance may have kept its previous parent.
    /// </summary>
    public T GetObject()
    {
        SkipDestroyedObjects();
        if (AvailableObjects.Count == 0)
            CreateObject();
        var instance = AvailableObjects[^1];
        AvailableObjects.RemoveAt(AvailableObjects.Count - 1);
        UsedObjects.Add(instance);
        GetSceneObject(instance).Active = true;
        return instance;
    }

    /// <summary>
    /// Removes destroyed instances from the end of the unused ones. An unused instance that is still attached to another object is destroyed together
    /// with that object.
    /// </summary>
    private void SkipDestroyedObjects()
    {
        while (AvailableObjects.Count > 0 && GetSceneObject(AvailableObjects[^1]).IsDestroyed)
            AvailableObjects.RemoveAt(AvailableObjects.Count - 1);
    }

    /// <summary>
    /// Deactivates an instance, and returns it to the pool. If the instance was destroyed in the meantime, only removes it from <see cref="UsedObjects"/>.
    /// </summary>
    /// <param name="reParent">Whether to make it a child of the pool's object again. Otherwise it keeps its parent.</param>
    public void RecycleObject(T? instance, bool reParent = true)
    {
        if (instance is not null)
            UsedObjects.Remove(instance);
        if (instance is null || GetSceneObject(instance).IsDestroyed)
        {
            Log.Warning("Can't recycle null");
            return;
        }
        var sceneObject = GetSceneObject(instance);
        if (reParent)
            sceneObject.SetParent(Object);
        sceneObject.Position = Vector2.Zero;
        sceneObject.Rotation = 0;
        sceneObject.Active = false;
        if (!AvailableObjects.Contains(instance))
            AvailableObjects.Add(instance);
    }

    /// <summary>Returns all used instances to the pool.</summary>
    public void ClearPool(bool reParent = true)
    {
        foreach (var instance in UsedObjects.ToArray())
            RecycleObject(instance, reParent);
    }

    /// <summary>Finds an instance by the id of its object, whether it is used or not.</summary>
    public T? GetRefFromID(int instanceID) => _instancesById.GetValueOrDefault(instanceID);

    private static SceneObject GetSceneObject(T instance) => instance as SceneObject ?? ((Behaviour)(object)instance).Object;
}
