namespace Morvane.Engine;

/// <summary>A thing that is loaded once for all who use it.</summary>
/// <param name="free">Gives back what it takes.</param>
/// <param name="forget">Lets the next one who asks load it anew.</param>
internal sealed class SharedAsset(Action<object> free, Action forget) : Loading
{
    private int _users;

    public object? Value { get; private set; }

    public void Hold() => _users++;

    public void LetGo()
    {
        if (--_users > 0)
            return;
        if (Status != LoadStatus.Failed)
            forget();
        Free();
    }

    /// <summary>The program ends, whoever still holds it.</summary>
    public void Free()
    {
        if (Value is { } value)
            free(value);
        Value = null;
    }

    public void Arrive(object value)
    {
        if (_users == 0)
        {
            free(value);
            return;
        }
        Value = value;
        Succeed();
    }

    /// <summary>The next try may succeed: a pack may have come by then.</summary>
    public void Miss(Exception error)
    {
        if (_users > 0)
            forget();
        Fail(error);
    }
}
