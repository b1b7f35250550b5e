namespace Morvane.Engine;

/// <summary>An asset that is loaded once for all its users.</summary>
/// <param name="free">Frees the loaded asset.</param>
/// <param name="evict">Removes the asset from the cache, so that the next request loads it again.</param>
internal sealed class SharedAsset(Action<object> free, Action evict) : Loading
{
    private int _referenceCount;

    public object? Value { get; private set; }

    public void Acquire() => _referenceCount++;

    public void Release()
    {
        if (--_referenceCount > 0)
            return;
        if (Status != LoadStatus.Failed)
            evict();
        Free();
    }

    /// <summary>Frees the asset for all its users. At the end of the program, this is called even if the asset is still in use.</summary>
    public void Free()
    {
        if (Value is { } value)
            free(value);
        Value = null;
    }

    public void OnLoaded(object value)
    {
        if (_referenceCount == 0)
        {
            free(value);
            return;
        }
        Value = value;
        Succeed();
    }

    /// <summary>
    /// Called when loading has failed. The asset is removed from the cache, so that the next request tries again: the missing pack may have been
    /// downloaded by then.
    /// </summary>
    public void OnFailed(Exception error)
    {
        if (_referenceCount > 0)
            evict();
        Fail(error);
    }
}
