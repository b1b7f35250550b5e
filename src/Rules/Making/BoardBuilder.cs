using Morvane.Base;
using Foundation = Morvane.Rules.Making.FoundationLayer[];

namespace Morvane.Rules.Making;

/// <summary>
/// Builds boards with an exact number of tiles around a picture, which is a layer of tiles in the shape of e.g. an animal. The layers below the picture
/// form its foundation. Smaller layers (see <see cref="Decoration"/>) and single tiles (see <see cref="Ornaments"/>) lie on top. Each layer is offset
/// by half a tile, so that players can tell the layers apart.
/// </summary>
internal sealed class BoardBuilder
{
    private const int MaxOrnaments = 8, MaxDecorationLayers = 3, MinTilesInCluster = 2, MaxCandidateBoards = 6;

    /// <summary>Penalty for each step down the list of possible foundations, which is sorted from best-looking to worst-looking.</summary>
    private const float FoundationRankPenalty = 0.3f;

    /// <summary>Number of variations that are tried for one picture. Each is an attempt to build a different board. Few pictures need so many.</summary>
    private const int MaxVariations = 1000;

    /// <summary>
    /// From this variation on, most boards have a cluster of adjacent tiles on top of the picture, instead of a <see cref="Decoration"/>.
    /// </summary>
    private const int FirstVariationWithTileCluster = 200;

    /// <summary>From this variation on, the cluster of tiles on top of a symmetric picture can be asymmetric.</summary>
    private const int FirstVariationWithAsymmetricTileCluster = 400;

    private readonly LevelLimits _limits;
    private readonly int _tileCount;
    private readonly TileLayer _pictureLayer;
    private readonly bool _isSymmetric, _isNarrow, _isBuiltAsIslands;

    /// <summary>
    /// Possible foundations of the picture, the best first. A foundation consists of up to three layers below the picture, listed from the top down.
    /// </summary>
    private readonly Foundation[] _defaultFoundations;

    /// <summary>
    /// The default foundations and many more. Only used from variation <see cref="FirstVariationWithTileCluster"/> on, as most pictures don't need them.
    /// </summary>
    private readonly Lazy<Foundation[]> _allFoundations;

    /// <summary>Possible foundations for the current variation: <see cref="_defaultFoundations"/> or <see cref="_allFoundations"/>.</summary>
    private Foundation[] _currentFoundations = [];

    private RandomSource _random = new(0);

    /// <summary>The first ornament is placed as far as possible from this position.</summary>
    private (int X, int Y) _avoidedPosition;

    public BoardBuilder(LevelPicture picture, LevelLimits limits, int tileCount)
    {
        _limits = limits;
        _tileCount = tileCount;
        _pictureLayer = picture.Tiles;
        _isSymmetric = picture.IsSymmetric;
        _isNarrow = picture.IsNarrow;
        _isBuiltAsIslands = picture.IsBuiltAsIslandsWithBridges(tileCount);
        var hiddenLayer = FoundationLayer.CreateHidden(_pictureLayer);
        if (_isBuiltAsIslands)
        {
            _defaultFoundations = [[], [hiddenLayer]];
            _allFoundations = new(_defaultFoundations);
            return;
        }
        (int Columns, int Rows)[] areas =
            [(limits.MaxColumns, limits.MaxRows), (picture.Columns, picture.Rows), (picture.Columns, limits.MaxRows), (limits.MaxColumns, picture.Rows)];
        FoundationLayer[] foundations = [.. areas.Select(area => CreateFoundationLayer(_pictureLayer, area))];
        var foundation = foundations[0];
        var wideLayer = CreateFoundationLayer(foundation.LayerWithoutGaps, areas[0]);
        _defaultFoundations =
        [
            [foundation], [], [foundations[1]], [foundations[2]], [foundations[3]],
            // A narrow picture is hard to recognise above two large layers, so try hidden layers first.
            .. (Foundation[])(_isNarrow ? [[hiddenLayer], [foundation, FoundationLayer.CreateHidden(foundation.LayerWithoutGaps)], [foundation, wideLayer]]
                : [[foundation, wideLayer], [hiddenLayer], [foundation, FoundationLayer.CreateHidden(foundation.LayerWithoutGaps)]]),
            [foundation, wideLayer, FoundationLayer.CreateHidden(wideLayer.LayerWithoutGaps)],
        ];
        _allFoundations = new(() =>
        [
            .. _defaultFoundations,
            .. from first in foundations
               from second in areas.Select(area => CreateFoundationLayer(first.LayerWithoutGaps, area))
                   .Append(FoundationLayer.CreateHidden(first.LayerWithoutGaps))
               select new[] { first, second },
        ]);
    }

    /// <summary>
    /// Creates a layer that extends half a tile beyond the layer above on each side, but not beyond the given area. At the edge of the area, the upper
    /// layer may overhang the new one.
    /// </summary>
    private static FoundationLayer CreateFoundationLayer(TileLayer above, (int Columns, int Rows) area) => new(above.Expand(area.Columns, area.Rows), above);

    /// <summary>Returns all distinct boards for the picture, always in the same order.</summary>
    public IEnumerable<IReadOnlyList<TileLayer>> GenerateBoards()
    {
        List<IReadOnlyList<TileLayer>> known = [];
        for (var variation = 0; variation < MaxVariations; variation++)
            if (GenerateBoard(variation) is { } board && !known.Exists(other => other.SequenceEqual(board)))
            {
                known.Add(board);
                yield return board;
            }
    }

    private IReadOnlyList<TileLayer>? GenerateBoard(int variation)
    {
        _random = new RandomSource(variation * 1000 + _tileCount);
        _avoidedPosition = (_random.Range(-6, 1), _random.Range(-10, 11));
        _currentFoundations = variation < FirstVariationWithTileCluster ? _defaultFoundations : _allFoundations.Value;
        if (_isNarrow && variation % 2 == 0 || variation >= FirstVariationWithTileCluster && variation % 4 > 0)
            return BuildWithTileCluster(variation);
        var decoration = _isBuiltAsIslands && variation % 4 > 0
            ? Decoration.Bridges
            : Decoration.All[(variation * 3 + _tileCount / 3 + _pictureLayer.TileCount) % Decoration.All.Count];
        var layers = decoration.CreateLayers(variation, _pictureLayer).TakeWhile(layer => layer.TileCount > 1).Take(MaxDecorationLayers).ToArray();
        return layers.Length > 0 || decoration == Decoration.Plain ? BuildWithDecoration(layers) : null;
    }

    /// <param name="FoundationIndex">Index of the foundation in the list of possible foundations.</param>
    /// <param name="DecorationLayerCount">Number of decoration layers on top of the picture. Ornaments don't count.</param>
    /// <param name="GapCount">Number of tiles to leave out of the foundation, in places that the layer above hides.</param>
    private readonly record struct BoardOption(int FoundationIndex, int DecorationLayerCount, int OrnamentCount, int GapCount)
    {
        /// <summary>
        /// Rates how the board looks: the lower, the better. The best boards have the best-looking foundation without gaps, and either no ornaments or several.
        /// </summary>
        public float LayoutPenalty => FoundationRankPenalty * FoundationIndex + (OrnamentCount == 1 ? 1 : 0) + (GapCount > 0 ? 0.5f + 0.1f * GapCount : 0);
    }

    private IReadOnlyList<TileLayer>? BuildWithDecoration(TileLayer[] decoration) => ChooseBoardWithFewHiddenTiles(
        GetBoardOptions([.. decoration.Select(layer => layer.TileCount)]).OrderBy(option => option.LayoutPenalty + _random.Range(0, 3f))
            .Select(option => BuildWithDecoration(option, decoration)));

    /// <summary>
    /// Returns the first valid board with few completely covered tiles. If the first <see cref="MaxCandidateBoards"/> valid boards all have many, returns
    /// the one with the fewest. Null if no board is valid.
    /// </summary>
    private IReadOnlyList<TileLayer>? ChooseBoardWithFewHiddenTiles(IEnumerable<IReadOnlyList<TileLayer>?> boards)
    {
        var clearest = (IReadOnlyList<TileLayer>?)null;
        var fewest = int.MaxValue;
        foreach (var board in boards.Where(IsValid).Take(MaxCandidateBoards))
            if (TileLayerExtensions.CountHiddenTiles(board!) is var hidden && hidden < fewest)
            {
                clearest = board;
                fewest = hidden;
                if (hidden <= _tileCount / 4)
                    break;
            }
        return clearest;
    }

    /// <summary>
    /// Returns all combinations of a foundation, decoration layers, ornaments and gaps that give the board exactly the required number of tiles.
    /// </summary>
    /// <param name="decorationTileCounts">Number of tiles in each layer of the decoration.</param>
    private IEnumerable<BoardOption> GetBoardOptions(int[] decorationTileCounts)
    {
        for (var foundation = 0; foundation < _currentFoundations.Length; foundation++)
            for (var height = Math.Min(1, decorationTileCounts.Length); height <= decorationTileCounts.Length; height++)
            {
                var rest = _tileCount - _pictureLayer.TileCount - _currentFoundations[foundation].Sum(layer => layer.TileCount)
                    - decorationTileCounts.Take(height).Sum();
                for (var ornaments = Math.Max(0, rest); ornaments <= MaxOrnaments && CanOmitFoundationTiles(foundation, ornaments - rest); ornaments++)
                    yield return new BoardOption(foundation, height, ornaments, ornaments - rest);
            }
    }

    private bool CanOmitFoundationTiles(int foundationIndex, int tileCount) =>
        tileCount == 0 || tileCount <= _currentFoundations[foundationIndex].Sum(layer => layer.MaxGapCount);

    private List<TileLayer>? BuildWithDecoration(BoardOption option, TileLayer[] decoration)
    {
        var board = BuildFoundationWithPicture(option.FoundationIndex, option.GapCount);
        board.AddRange(decoration.Take(option.DecorationLayerCount));
        if (option.OrnamentCount == 0)
            return board;
        if (Ornaments.PlaceOn(board[^1], TileLayer.Empty, option.OrnamentCount, _isSymmetric, _avoidedPosition) is { } above)
            board.Add(above);
        else if (option.DecorationLayerCount > 0
            && Ornaments.PlaceOn(_pictureLayer, board[^option.DecorationLayerCount], option.OrnamentCount, _isSymmetric, _avoidedPosition) is { } beside)
            board[^option.DecorationLayerCount] |= beside;
        else
            return null;
        return board;
    }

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

    /// <summary>
    /// Builds a board with a cluster of adjacent tiles on top of the <see cref="_pictureLayer"/>. If the tiles don't fit into a single layer, complete layers
    /// are added below the cluster.
    /// </summary>
    private IReadOnlyList<TileLayer>? BuildWithTileCluster(int variation)
    {
        var isSymmetric = _isSymmetric && variation < FirstVariationWithAsymmetricTileCluster;
        int[] foundations =
            [.. Enumerable.Range(0, _currentFoundations.Length).OrderBy(foundation => FoundationRankPenalty * foundation + _random.Range(0, 3f))];
        var cover = _pictureLayer.CreateCoveringLayer(variation % 4 < 2);
        // Each tile that is left out of the foundation is added to the cluster. Also try to leave out one more tile than necessary, as some numbers of tiles
        // can't form a symmetric cluster. Late variations leave out random numbers of tiles, to find more different boards.
        int[] gapCounts = variation < FirstVariationWithTileCluster ? [0, 1] : [_random.Range(0, 9), _random.Range(0, 9)];
        return ChooseBoardWithFewHiddenTiles(
            from foundation in foundations
            from ornaments in (int[])[2, 0, 3, 1, 4]
            from gapCount in gapCounts
            select BuildWithTileCluster(foundation, gapCount, cover, ornaments, isSymmetric));
    }

    private List<TileLayer>? BuildWithTileCluster(int foundationIndex, int gapCount, TileLayer clusterArea, int ornamentCount, bool isSymmetric)
    {
        var rest = _tileCount - _pictureLayer.TileCount - _currentFoundations[foundationIndex].Sum(layer => layer.TileCount) - ornamentCount;
        var omittedTileCount = Math.Max(0, MinTilesInCluster - rest) + gapCount;
        if (!CanOmitFoundationTiles(foundationIndex, omittedTileCount))
            return null;
        var board = BuildFoundationWithPicture(foundationIndex, omittedTileCount);
        rest += omittedTileCount;
        for (; rest > clusterArea.TileCount && !clusterArea.IsEmpty; clusterArea = clusterArea.CreateCoveringLayer())
        {
            board.Add(clusterArea);
            rest -= clusterArea.TileCount;
        }
        if (rest > 0)
        {
            if (Ornaments.CreateCluster(clusterArea, rest, isSymmetric, (Ornaments.ClusterOrigin)_random.Range(0, 5)) is not { } cluster)
                return null;
            board.Add(cluster);
        }
        if (ornamentCount > 0)
        {
            if (Ornaments.PlaceOn(board[^1], TileLayer.Empty, ornamentCount, isSymmetric, _avoidedPosition) is not { } ornamentLayer)
                return null;
            board.Add(ornamentLayer);
        }
        return board;
    }

    private bool IsValid(IReadOnlyList<TileLayer>? board) =>
        board is not null && board.Count >= _limits.MinLayers && board.Count <= _limits.MaxLayers
        && TileLayerExtensions.CountFreeTiles(board) >= LevelLint.GetMinFreeTileCount(_tileCount)
        && TileLayerExtensions.CountExactlyStackedTiles(board) <= LevelLint.GetAllowedExactlyStackedTileCount(_tileCount)
        && _tileCount <= LevelLint.MaxTilesPerPosition * board.Aggregate((a, b) => a | b).BoundingBoxArea;
}
