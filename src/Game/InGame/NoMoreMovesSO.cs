namespace Morvane.Game;

/// <summary>What the end of a lost level remembers.</summary>
public sealed class NoMoreMovesSO
{
    public void CleanFirstTimeSlotsBarFullScreenFlag() { }
}
