using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>What a level will be, known before anything is built.</summary>
/// <param name="Picture">What it shows.</param>
/// <param name="Tiles">Exactly so many.</param>
/// <param name="Showing">How often earlier levels have shown the picture.</param>
/// <param name="Variation">How many of them had as many tiles: this one looks different.</param>
public sealed record LevelPlan(Band Band, Silhouette Picture, int Tiles, int Showing, int Variation)
{
    /// <summary>
    /// From the first level of each ten to the tenth: how large it is within its band, and how many icons it shows. Tens rise,
    /// rest at five, rise again, and end with a feast: the largest picture, played easily.
    /// </summary>
    private static readonly (float Size, float Icons)[] Rhythm =
        [(0.1f, 0), (0.25f, 0.4f), (0.4f, 0.6f), (0.55f, 0.8f), (0.15f, 0), (0.4f, 0.5f), (0.55f, 0.8f), (0.7f, 0.9f), (0.85f, 1), (0.95f, 0.2f)];

    /// <summary>Some of the large levels are marked as hard. Up to this one only feasts would be as large, and these are easy.</summary>
    private const int LastWithoutHard = 210;

    public static bool IsFeast(int number) => number % 10 == 0;

    public static int TilesOf(int number, Band band)
    {
        var chance = new RandomSource(number).Range(-0.1f, 0.1f);
        var size = Math.Clamp(Rhythm[(number + 9) % 10].Size + chance, 0, 1);
        var tiles = band.FewestTiles + 3 * (int)MathF.Round(size * (band.MostTiles - band.FewestTiles) / 3);
        return band.Last <= LastWithoutHard ? Math.Min(tiles, LevelTables.LargeLevel - 1) : tiles;
    }

    public static int IconsOf(int number, Band band) =>
        band.FewestIcons + (int)MathF.Round(Rhythm[(number + 9) % 10].Icons * (band.MostIcons - band.FewestIcons));
}
