namespace Morvane.Game;

/// <summary>Blocks all buttons while a level starts, and from its last tile until the player can continue on the results screen.</summary>
public static class TransitionLock
{
    private static readonly ButtonLockHold _buttonLockHold = new("transition between dashboard, level and results");

    public static void Acquire() => _buttonLockHold.Acquire();

    /// <summary>Unblocks the buttons. Call this when the player can act again. One call is enough, even after several calls of <see cref="Acquire"/>.</summary>
    public static void Release() => _buttonLockHold.Dispose();
}
