using Foundation = Morvane.Rules.Making.FoundationLayer[];

namespace Morvane.Rules.Making;

// Layers below the picture. A foundation consists of up to three of them, listed from the top down.
internal sealed partial class BoardBuilder
{
    /// <summary>Penalty for each step down the list of possible foundations, which is sorted from best-looking to worst-looking.</summary>
    private const float FoundationRankPenalty = 0.3f;

    /// <summary>Areas that a layer can fill. The first is the whole board. The others have the width or the height of the picture, or both.</summary>
    private readonly (int Columns, int Rows)[] _foundationAreas;

    /// <summary>Possible foundations of the picture, the best first.</summary>
    private readonly Foundation[] _defaultFoundations;

    /// <summary>
    /// The default foundations and many more. Only used from variation <see cref="FirstLateVariation"/> on, as most pictures don't need them.
    /// </summary>
    private readonly Lazy<Foundation[]> _allFoundations;

    /// <summary>Possible foundations for the current variation: <see cref="_defaultFoundations"/> or <see cref="_allFoundations"/>.</summary>
    private Foundation[] _currentFoundations = [];

    /// <summary>Islands have no visible layer below them, so that the water between them stays open.</summary>
    private Foundation[] CreateFoundationsOfIslands() => [[], [FoundationLayer.CreateHidden(_pictureLayer)]];

    private Foundation[] CreateDefaultFoundations()
    {
        var firstLayers = CreateLayersBelow(_pictureLayer);
        var largeFirst = firstLayers[0];
        var largeSecond = CreateLayerBelow(largeFirst.LayerWithoutGaps, _foundationAreas[0]);
        var hiddenFirst = FoundationLayer.CreateHidden(_pictureLayer);
        var hiddenSecond = FoundationLayer.CreateHidden(largeFirst.LayerWithoutGaps);
        var hiddenThird = FoundationLayer.CreateHidden(largeSecond.LayerWithoutGaps);

        // A narrow picture is hard to recognise above two large layers, so try hidden layers first.
        Foundation[] hiddenOrDeepFoundations = _isNarrow
            ? [[hiddenFirst], [largeFirst, hiddenSecond], [largeFirst, largeSecond]]
            : [[largeFirst, largeSecond], [hiddenFirst], [largeFirst, hiddenSecond]];
        return
        [
            [largeFirst], [], [firstLayers[1]], [firstLayers[2]], [firstLayers[3]],
            .. hiddenOrDeepFoundations,
            [largeFirst, largeSecond, hiddenThird],
        ];
    }

    private Foundation[] CreateAllFoundations()
    {
        if (_isBuiltAsIslands)
            return _defaultFoundations;
        List<Foundation> foundations = [.. _defaultFoundations];
        foreach (var first in CreateLayersBelow(_pictureLayer))
        {
            foreach (var second in CreateLayersBelow(first.LayerWithoutGaps))
                foundations.Add([first, second]);
            foundations.Add([first, FoundationLayer.CreateHidden(first.LayerWithoutGaps)]);
        }
        return [.. foundations];
    }

    /// <summary>Creates a layer for each of the <see cref="_foundationAreas"/>.</summary>
    private FoundationLayer[] CreateLayersBelow(TileLayer above) => Array.ConvertAll(_foundationAreas, area => CreateLayerBelow(above, area));

    /// <summary>
    /// Creates a layer that extends half a tile beyond the layer above on each side, but not beyond the given area. At the edge of the area, the upper
    /// layer may overhang the new one.
    /// </summary>
    private static FoundationLayer CreateLayerBelow(TileLayer above, (int Columns, int Rows) area) => new(above.Expand(area.Columns, area.Rows), above);

    /// <summary>Returns how many tiles a board with a complete foundation and the picture still needs. Negative if it already has too many.</summary>
    private int CountTilesMissingAbove(int foundationIndex)
    {
        var foundationTileCount = _currentFoundations[foundationIndex].Sum(layer => layer.TileCount);
        return _tileCount - _pictureLayer.TileCount - foundationTileCount;
    }

    private bool CanOmitFoundationTiles(int foundationIndex, int tileCount) =>
        // Check for 0 first, because MaxGapCount takes long to calculate.
        tileCount == 0 || tileCount <= _currentFoundations[foundationIndex].Sum(layer => layer.MaxGapCount);

    /// <summary>Returns the layers of a foundation, from the bottom up, with the picture on top.</summary>
    /// <param name="omittedTileCount">Number of tiles to leave out of the foundation.</param>
    private List<TileLayer> BuildFoundationWithPicture(int foundationIndex, int omittedTileCount)
    {
        List<TileLayer> board = [_pictureLayer];
        foreach (var layer in _currentFoundations[foundationIndex])
        {
            var gapCount = Math.Min(omittedTileCount, layer.MaxGapCount);
            board.Insert(0, layer.WithGaps(gapCount));
            omittedTileCount -= gapCount;
        }
        return board;
    }
}
