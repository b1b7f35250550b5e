namespace Morvane.Engine;

public enum LoadStatus { None, Succeeded, Failed }

/// <summary>State of an asset or pack that is being loaded on another thread. Check it once per frame.</summary>
public class Loading
{
    internal Loading() { }

    /// <summary><c>None</c> while loading.</summary>
    public LoadStatus Status { get; private set; }
    public bool IsDone => Status != LoadStatus.None;

    /// <summary>Progress from 0 to 1.</summary>
    public float Progress { get; internal set; }

    /// <summary>Reason why loading has failed; null if it hasn't.</summary>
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

/// <summary>Reference to a shared asset, which is freed when all of its handles are released.</summary>
public sealed class AssetHandle<T> where T : class
{
    private readonly SharedAsset _sharedAsset;
    private bool _isReleased;

    internal AssetHandle(SharedAsset shared)
    {
        _sharedAsset = shared;
        shared.Acquire();
    }

    /// <summary><c>None</c> while loading.</summary>
    public LoadStatus Status => _sharedAsset.Status;
    public bool IsDone => _sharedAsset.IsDone;
    public float Progress => _sharedAsset.Progress;
    public Exception? Error => _sharedAsset.Error;

    /// <summary>The loaded asset. Null during loading, if loading has failed, and after <see cref="Release"/>.</summary>
    public T? Asset => _isReleased ? null : (T?)_sharedAsset.Value;

    public void Release()
    {
        if (!_isReleased)
            _sharedAsset.Release();
        _isReleased = true;
    }
}
