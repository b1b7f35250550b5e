namespace Morvane.Game;

/// <summary>
/// Sorting groups for words of praise and their effects. Particles and light are behind
/// the tiles and the queue bar. Words are in front of these, but behind flying tiles.
/// </summary>
internal static class Layers
{
    public static SortingGroup BehindStones => new() { Layer = "Stones", Order = -10 };
    public static SortingGroup BehindTilesInBar => new() { Layer = "UI", Order = MorvaneTile.InBar - 3 };
    public static SortingGroup InFrontOfStones => new() { Layer = "UI", Order = MorvaneTile.InTheAir - 2 };
}
