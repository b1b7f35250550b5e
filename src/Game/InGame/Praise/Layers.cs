namespace Morvane.Game;

/// <summary>
/// Sorting groups for words of praise and for effects. Most particles and lights are behind the tiles
/// and the queue bar. Words are in front of both, but behind tiles that are lifted or flying.
/// </summary>
internal static class Layers
{
    public static SortingGroup BehindAllTiles => new() { SortingLayer = "Stones", SortingOrder = -10 };

    /// <summary>Behind the tiles in the queue bar, but in front of its slots and their glow.</summary>
    public static SortingGroup BehindTilesInBar => new() { SortingLayer = "UI", SortingOrder = MorvaneTile.SortOrderInBar - 2 };

    public static SortingGroup InFrontOfTiles => new() { SortingLayer = "UI", SortingOrder = MorvaneTile.SortOrderInFlight - 2 };
}
