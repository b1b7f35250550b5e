namespace Morvane.Game;

/// <summary>Blocks all buttons while a level starts, and from its last tile until the player can continue on the results screen.</summary>
public static class TransitionLock
{
    private static readonly ButtonLockHold _hold = new("transition between dashboard, level and results");

    public static void Begin() => _hold.Acquire();

    /// <summary>Releases the lock when the player can act again. One call is enough, even if <see cref="Begin"/> was called several times.</summary>
    public static void End() => _hold.Dispose();
}
