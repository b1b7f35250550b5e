namespace Morvane.Engine;

public enum LoadStatus { None, Succeeded, Failed }

/// <summary>Something on its way to the main thread. Look at it once a frame.</summary>
public class Loading
{
    internal Loading() { }

    /// <summary>None until it is done.</summary>
    public LoadStatus Status { get; private set; }
    public bool Done => Status != LoadStatus.None;

    /// <summary>From 0 to 1.</summary>
    public float Progress { get; internal set; }

    /// <summary>Why it failed.</summary>
    public Exception? Error { get; private set; }

    internal void Succeed()
    {
        Progress = 1;
        Status = LoadStatus.Succeeded;
    }

    internal void Fail(Exception error)
    {
        Error = error;
        Status = LoadStatus.Failed;
    }
}

/// <summary>One user's hold on an asset, which is freed when all have let go.</summary>
public sealed class AssetHandle<T> where T : class
{
    private readonly SharedAsset _shared;
    private bool _released;

    internal AssetHandle(SharedAsset shared)
    {
        _shared = shared;
        shared.Hold();
    }

    /// <summary>None until it is done.</summary>
    public LoadStatus Status => _shared.Status;
    public bool Done => _shared.Done;
    public float Progress => _shared.Progress;
    public Exception? Error => _shared.Error;

    /// <summary>None until it is loaded, if that failed, and after <see cref="Release"/>.</summary>
    public T? Asset => _released ? null : (T?)_shared.Value;

    public void Release()
    {
        if (!_released)
            _shared.LetGo();
        _released = true;
    }
}
