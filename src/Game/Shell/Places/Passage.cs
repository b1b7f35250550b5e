namespace Morvane.Game;

/// <summary>
/// The ways that the game walks by itself: from the press that leads to a level until its tiles lie there, and from its last tile until
/// the player can go on from the result. Meanwhile no button may lead elsewhere.
/// </summary>
public static class Passage
{
    private static readonly GateHold _hold = new("the way between home, level and result");

    public static void Begin() => _hold.Take();

    /// <summary>The player can act again.</summary>
    public static void End() => _hold.Dispose();
}
