namespace Morvane.Engine;

/// <summary>All signals of the process. Most are static, and outlive the program that runs in it.</summary>
public abstract class Signals
{
    private static readonly List<WeakReference<Signals>> _all = [];

    private protected Signals()
    {
        lock (_all)
            _all.Add(new WeakReference<Signals>(this));
    }

    public abstract int Listeners { get; }

    private protected abstract void Clear();

    /// <summary>For a program that begins anew in the same process: nobody of the former one may still listen.</summary>
    public static void ClearAll()
    {
        lock (_all)
        {
            _all.RemoveAll(static signal => !signal.TryGetTarget(out _));
            foreach (var reference in _all)
                if (reference.TryGetTarget(out var signal))
                    signal.Clear();
        }
    }
}
