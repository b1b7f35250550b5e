namespace Morvane.Rules.Making;

/// <summary>Creates the possible foundations of a picture, the best-looking first.</summary>
/// <param name="isBuiltAsIslands">
/// Whether the board consists of islands. They have no visible layer below them, so that the water between them stays open.
/// </param>
internal sealed class FoundationDesigner(LevelPicture picture, LevelLimits limits, bool isBuiltAsIslands)
{
    /// <summary>Areas that a layer can fill. The first is the whole board. The others have the width or the height of the picture, or both.</summary>
    private readonly (int Columns, int Rows)[] _areas =
    [
        (limits.MaxColumns, limits.MaxRows),
        (picture.Columns, picture.Rows),
        (picture.Columns, limits.MaxRows),
        (limits.MaxColumns, picture.Rows),
    ];

    public Foundation[] CreateDefaultFoundations()
    {
        var hiddenFirst = FoundationLayer.CreateHidden(picture.Tiles);
        if (isBuiltAsIslands)
            return [new(), new(hiddenFirst)];

        var firstLayers = CreateLayersBelow(picture.Tiles);
        var largeFirst = firstLayers[0];
        var largeSecond = CreateLayerBelow(largeFirst.LayerWithoutGaps, _areas[0]);
        var hiddenSecond = FoundationLayer.CreateHidden(largeFirst.LayerWithoutGaps);
        var hiddenThird = FoundationLayer.CreateHidden(largeSecond.LayerWithoutGaps);

        // A narrow picture is hard to recognise above two large layers, so try hidden layers first.
        Foundation[] hiddenOrDeepFoundations = picture.IsNarrow
            ? [new(hiddenFirst), new(largeFirst, hiddenSecond), new(largeFirst, largeSecond)]
            : [new(largeFirst, largeSecond), new(hiddenFirst), new(largeFirst, hiddenSecond)];
        return
        [
            new(largeFirst), new(), new(firstLayers[1]), new(firstLayers[2]), new(firstLayers[3]),
            .. hiddenOrDeepFoundations,
            new(largeFirst, largeSecond, hiddenThird),
        ];
    }

    /// <summary>Creates many more foundations, which most pictures don't need.</summary>
    public IEnumerable<Foundation> CreateMoreFoundations()
    {
        if (isBuiltAsIslands)
            yield break;
        foreach (var first in CreateLayersBelow(picture.Tiles))
        {
            foreach (var second in CreateLayersBelow(first.LayerWithoutGaps))
                yield return new Foundation(first, second);
            yield return new Foundation(first, FoundationLayer.CreateHidden(first.LayerWithoutGaps));
        }
    }

    private FoundationLayer[] CreateLayersBelow(TileLayer above) => Array.ConvertAll(_areas, area => CreateLayerBelow(above, area));

    /// <summary>
    /// Creates a layer that extends half a tile beyond the layer above on each side, but not beyond the given area. At the edge of the area, the upper
    /// layer may overhang the new one.
    /// </summary>
    private static FoundationLayer CreateLayerBelow(TileLayer above, (int Columns, int Rows) area) => new(above.Expand(area.Columns, area.Rows), above);
}
