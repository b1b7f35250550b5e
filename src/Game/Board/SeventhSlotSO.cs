namespace Morvane.Game;

/// <summary>Whether the extra slot of the queue bar may be offered.</summary>
public sealed class SeventhSlotSO
{
    public void DeleteData() { }
}
