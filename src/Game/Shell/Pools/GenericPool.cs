using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Keeps things of one kind for reuse: they are made once, and from then on only shown and hidden. They wait as children of the
/// pool's own object, asleep.
/// </summary>
/// <typeparam name="T">A behaviour, or a bare rectangle.</typeparam>
/// <param name="template">Makes one on a new object, which sleeps.</param>
public abstract class GenericPool<T>(Func<SceneObject, T> template) : Behaviour where T : class
{
    private readonly Dictionary<int, T> _refsdb = [];
    private bool _populating;

    /// <summary>How many are made as soon as the pool is there.</summary>
    public int PreInitializeCount { get; init; }

    /// <summary>In use.</summary>
    public List<T> UsedObjects { get; } = [];

    /// <summary>Asleep; the last one is the next to be used.</summary>
    public List<T> AvailableObjects { get; } = [];

    protected override void OnStart()
    {
        if (PreInitializeCount > 0)
            PopulatePool(PreInitializeCount);
    }

    /// <summary>Makes so many more, one in each frame.</summary>
    public void PopulatePool(int count) => Run(I_PopulatePool(count));

    private IEnumerator<Wait> I_PopulatePool(int count)
    {
        yield return Wait.Until(() => !_populating);
        _populating = true;
        try
        {
            for (; count > 0; count--)
            {
                CreateObject();
                yield return Wait.Frame;
            }
        }
        finally
        {
            // Also when the pool fell asleep meanwhile: the next filling must not wait for this one.
            _populating = false;
        }
    }

    private void CreateObject()
    {
        var place = Object is UIRect rect ? rect.AddRect(typeof(T).Name) : Object.AddChild(typeof(T).Name);
        place.Active = false;
        place.Position = Vector2.Zero;
        var instance = template(place);
        _refsdb[place.Id] = instance;
        AvailableObjects.Add(instance);
    }

    /// <summary>One that is awake, where its last user left it: the caller gives it its place.</summary>
    public T GetObject()
    {
        // One that was left below something else is gone with it.
        while (AvailableObjects.Count > 0 && ObjectOf(AvailableObjects[^1]).Destroyed)
            AvailableObjects.RemoveAt(AvailableObjects.Count - 1);
        if (AvailableObjects.Count == 0)
            CreateObject();
        var instance = AvailableObjects[^1];
        AvailableObjects.RemoveAt(AvailableObjects.Count - 1);
        UsedObjects.Add(instance);
        ObjectOf(instance).Active = true;
        return instance;
    }

    /// <summary>Puts it to sleep until it is needed again.</summary>
    /// <param name="reParent">Back below the pool; otherwise it stays where its user hung it.</param>
    public void RecycleObject(T? instance, bool reParent = true)
    {
        if (instance is null || ObjectOf(instance).Destroyed)
        {
            Log.Warning("Can't recycle Instance = null");
            return;
        }
        UsedObjects.Remove(instance);
        var thing = ObjectOf(instance);
        if (reParent)
            thing.SetParent(Object);
        (thing.Position, thing.Rotation) = (Vector2.Zero, 0);
        thing.Active = false;
        if (!AvailableObjects.Contains(instance))
            AvailableObjects.Add(instance);
    }

    /// <summary>Takes back all that are in use.</summary>
    public void ClearPool(bool reParent = true)
    {
        foreach (var instance in UsedObjects.ToArray())
            RecycleObject(instance, reParent);
        UsedObjects.Clear();
    }

    /// <summary>The one whose object has this id, asleep or not.</summary>
    public T? GetRefFromID(int instanceID) => _refsdb.GetValueOrDefault(instanceID);

    private static SceneObject ObjectOf(T instance) => instance as SceneObject ?? ((Behaviour)(object)instance).Object;
}
