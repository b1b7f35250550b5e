namespace Morvane.Game;

/// <summary>Where celebrations lie: what falls or shines behind the stones and the bar, words in front of both but under what flies.</summary>
internal static class Layers
{
    public static SortingGroup BehindStones => new() { Layer = "Stones", Order = -10 };
    public static SortingGroup BehindTilesInBar => new() { Layer = "UI", Order = MorvaneTile.InBar - 3 };
    public static SortingGroup InFrontOfStones => new() { Layer = "UI", Order = MorvaneTile.InTheAir - 2 };
}
