namespace Morvane.Game;

/// <summary>Blocks all buttons while a level starts, and from its last tile until the player can continue from the results.</summary>
public static class TransitionLock
{
    private static readonly ButtonLockHold _hold = new("the way between home, level and result");

    public static void Begin() => _hold.Acquire();

    /// <summary>Unblocks all buttons. Call this when the player can act again.</summary>
    public static void End() => _hold.Dispose();
}
