namespace Morvane.Engine;

public enum SceneLoadMode { Single, Additive }

/// <summary>A part of the program that is loaded and unloaded as a whole.</summary>
public sealed class Scene
{
    internal Scene(App app, string name)
    {
        Name = name;
        Root = new SceneObject(app, name, null);
    }

    public string Name { get; }
    public SceneObject Root { get; }
    public App App => Root.App;

    public SceneObject AddObject(string name) => Root.AddChild(name);

    /// <summary>Adds a rectangle that always fills the camera's view, for the user interface of this scene.</summary>
    public UICanvas AddCanvas(string name, string layer, int order = 0) => Root.AddCanvas(name, layer, order);
}

/// <summary>State of a scene that is being loaded or unloaded.</summary>
public sealed class SceneOperation
{
    /// <summary>Progress from 0 to 1. Stays at 0.9 until <see cref="Activate"/> is true.</summary>
    public float Progress { get; internal set; }
    public bool IsDone { get; internal set; }

    /// <summary>Whether the scene may start. Set this to false to delay the start until everything else is ready.</summary>
    public bool Activate { get; set; } = true;
}

/// <summary>The scenes of a program. Several can be loaded at the same time.</summary>
public sealed class Scenes
{
    private readonly App _app;
    private readonly Dictionary<string, Action<Scene>> _builders = [];
    private readonly List<Scene> _loadedScenes = [];
    private readonly List<(string Name, SceneLoadMode Mode, SceneOperation Operation)> _pendingLoads = [];
    private readonly List<(string Name, SceneOperation Operation)> _pendingUnloads = [];

    internal Scenes(App app)
    {
        _app = app;
        PersistentScene = new Scene(app, "Lasting");
    }

    /// <summary>A permanent scene, for objects that must outlive all other scenes.</summary>
    public Scene PersistentScene { get; }
    public IReadOnlyList<Scene> Loaded => _loadedScenes;
    public IEnumerable<Scene> All => _loadedScenes.Append(PersistentScene);

    /// <summary>The scene that was loaded last.</summary>
    public Scene? Active => _loadedScenes.Count > 0 ? _loadedScenes[^1] : null;

    public event Action<string, SceneLoadMode>? SceneLoaded;

    public void Register(string name, Action<Scene> build) => _builders[name] = build;

    public bool IsLoaded(string name) => _loadedScenes.Exists(scene => scene.Name == name);

    public Scene? this[string name] => _loadedScenes.Find(scene => scene.Name == name);

    /// <summary>Loads a scene immediately. In single mode, all other scenes are unloaded first, and pending loads are cancelled.</summary>
    public Scene Load(string name, SceneLoadMode mode = SceneLoadMode.Single)
    {
        if (!_builders.TryGetValue(name, out var build))
            throw new ArgumentException($"There is no scene {name}. Register it first");
        if (mode == SceneLoadMode.Single)
        {
            Clear();
            _pendingLoads.ForEach(static pendingLoad => pendingLoad.Operation.IsDone = true);
            _pendingLoads.Clear();
        }
        var scene = new Scene(_app, name);
        _loadedScenes.Add(scene);
        _app.DrawList.Invalidate();
        build(scene);
        SceneLoaded?.Invoke(name, mode);
        return scene;
    }

    /// <summary>Loads a scene in one of the next frames, as soon as <see cref="SceneOperation.Activate"/> is true.</summary>
    public SceneOperation LoadAsync(string name, SceneLoadMode mode)
    {
        var operation = new SceneOperation();
        _pendingLoads.Add((name, mode, operation));
        return operation;
    }

    public SceneOperation UnloadAsync(string name)
    {
        var operation = new SceneOperation();
        _pendingUnloads.Add((name, operation));
        return operation;
    }

    public void Unload(string name)
    {
        if (this[name] is { } scene)
            Unload(scene);
    }

    private void Unload(Scene scene)
    {
        _loadedScenes.Remove(scene);
        _app.DrawList.Invalidate();
        scene.Root.Destroy();
    }

    internal void Clear()
    {
        while (Active is { } scene)
            Unload(scene);
    }

    internal void DestroyAll()
    {
        Clear();
        PersistentScene.Root.Destroy();
    }

    internal List<UICanvas> Canvases { get; } = [];

    internal void OnViewChanged()
    {
        Canvases.RemoveAll(static canvas => canvas.IsDestroyed);
        foreach (var canvas in Canvases)
            canvas.OnViewChanged();
    }

    internal void ProcessPendingOperations()
    {
        for (var i = 0; i < _pendingUnloads.Count; i++)
        {
            var (name, operation) = _pendingUnloads[i];
            Unload(name);
            operation.Progress = 1;
            operation.IsDone = true;
        }
        _pendingUnloads.Clear();
        for (var i = 0; i < _pendingLoads.Count; i++)
        {
            var (name, mode, operation) = _pendingLoads[i];
            if (operation.Progress < 0.9f)
                operation.Progress = 0.9f;
            else if (operation.Activate)
            {
                _pendingLoads.RemoveAt(i--);
                try
                {
                    Load(name, mode);
                }
                catch (Exception error)
                {
                    _app.ReportError(error);
                }
                operation.Progress = 1;
                operation.IsDone = true;
            }
        }
    }
}
