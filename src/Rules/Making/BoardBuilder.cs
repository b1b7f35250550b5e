using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Builds boards with an exact number of tiles around a picture, which is a layer of tiles in the shape of e.g. an animal. The layers below the picture
/// form its foundation. Smaller layers (see <see cref="Decoration"/>) and single tiles (see <see cref="Ornaments"/>) lie on top. Each layer is offset
/// by half a tile, so that players can tell the layers apart.
/// </summary>
internal sealed class BoardBuilder
{
    private const int MaxCandidateBoards = 6;

    /// <summary>Number of variations that are tried for one picture. Each is an attempt to build a different board. Few pictures need so many.</summary>
    private const int MaxVariations = 1000;

    /// <summary>
    /// From this variation on, there are more foundations to choose from, and most boards have a cluster of adjacent tiles on top of the picture, instead
    /// of a <see cref="Decoration"/>.
    /// </summary>
    private const int FirstLateVariation = 200;

    private const int MaxOrnaments = 8, MaxDecorationLayers = 3, MinTilesInCluster = 2;

    /// <summary>From this variation on, the cluster of tiles on top of a symmetric picture can be asymmetric.</summary>
    private const int FirstVariationWithAsymmetricTileCluster = 400;

    /// <summary>Penalty for each step down the list of possible foundations, which is sorted from best-looking to worst-looking.</summary>
    private const float FoundationRankPenalty = 0.3f;

    /// <summary>Numbers of ornaments on top of a cluster, the best first.</summary>
    private static readonly int[] _ornamentCountsOnCluster = [2, 0, 3, 1, 4];

    private static readonly Ornaments.ClusterOrigin[] _clusterOrigins = Enum.GetValues<Ornaments.ClusterOrigin>();

    private readonly LevelLimits _limits;
    private readonly int _tileCount;
    private readonly TileLayer _pictureLayer;
    private readonly bool _isSymmetric, _isNarrow, _isBuiltAsIslands;

    /// <summary>Possible foundations of the picture, the best first.</summary>
    private readonly Foundation[] _defaultFoundations;

    /// <summary>
    /// The default foundations and many more. Only used from variation <see cref="FirstLateVariation"/> on, as most pictures don't need them.
    /// </summary>
    private readonly Lazy<Foundation[]> _allFoundations;

    public BoardBuilder(LevelPicture picture, LevelLimits limits, int tileCount)
    {
        _limits = limits;
        _tileCount = tileCount;
        _pictureLayer = picture.Tiles;
        _isSymmetric = picture.IsSymmetric;
        _isNarrow = picture.IsNarrow;
        _isBuiltAsIslands = picture.IsBuiltAsIslandsWithBridges(tileCount);
        var designer = new FoundationDesigner(picture, limits, _isBuiltAsIslands);
        _defaultFoundations = designer.CreateDefaultFoundations();
        _allFoundations = new(() => [.. _defaultFoundations, .. designer.CreateMoreFoundations()]);
    }

    /// <summary>One attempt to build a board that differs from all others.</summary>
    /// <param name="Number">From 0 to <see cref="MaxVariations"/> - 1. Selects the decoration, or the kind of cluster.</param>
    /// <param name="Foundations">Possible foundations, the best first.</param>
    /// <param name="Random">Random numbers for this variation only, so that drawing more or fewer of them doesn't change other variations.</param>
    /// <param name="AvoidedPosition">The first ornament is placed as far as possible from this position.</param>
    private sealed record Variation(int Number, Foundation[] Foundations, RandomSource Random, (int X, int Y) AvoidedPosition)
    {
        public bool IsLate => Number >= FirstLateVariation;
    }

    /// <summary>Returns all distinct boards for the picture, always in the same order.</summary>
    public IEnumerable<IReadOnlyList<TileLayer>> GenerateBoards()
    {
        List<IReadOnlyList<TileLayer>> known = [];
        for (var variationNumber = 0; variationNumber < MaxVariations; variationNumber++)
        {
            var variation = CreateVariation(variationNumber);
            var board = HasTileCluster(variation) ? ChooseBoardWithTileCluster(variation) : ChooseBoardWithDecoration(variation);
            if (board is null || known.Exists(other => other.SequenceEqual(board)))
                continue;
            known.Add(board);
            yield return board;
        }
    }

    private Variation CreateVariation(int number)
    {
        var random = new RandomSource(number * 1000 + _tileCount);
        var avoidedPosition = (random.Range(-6, 1), random.Range(-10, 11));
        var foundations = number < FirstLateVariation ? _defaultFoundations : _allFoundations.Value;
        return new Variation(number, foundations, random, avoidedPosition);
    }

    /// <summary>Whether a cluster of adjacent tiles lies on top of the picture, instead of a <see cref="Decoration"/>.</summary>
    private bool HasTileCluster(Variation variation) =>
        variation.IsLate && variation.Number % 4 > 0
        || _isNarrow && variation.Number % 2 == 0;

    /// <summary>
    /// Returns the first valid board with few completely covered tiles. If the first <see cref="MaxCandidateBoards"/> valid boards all have many, returns
    /// the one with the fewest. Null if no board is valid.
    /// </summary>
    private IReadOnlyList<TileLayer>? ChooseBoardWithFewHiddenTiles(IEnumerable<IReadOnlyList<TileLayer>?> boards)
    {
        IReadOnlyList<TileLayer>? clearest = null;
        var fewestHiddenTiles = int.MaxValue;
        foreach (var board in boards.OfType<IReadOnlyList<TileLayer>>().Where(IsValid).Take(MaxCandidateBoards))
        {
            var hiddenTiles = TileLayerExtensions.CountHiddenTiles(board);
            if (hiddenTiles >= fewestHiddenTiles)
                continue;
            clearest = board;
            fewestHiddenTiles = hiddenTiles;
            if (hiddenTiles <= _tileCount / 4)
                break;
        }
        return clearest;
    }

    private bool IsValid(IReadOnlyList<TileLayer> board)
    {
        if (board.Count < _limits.MinLayers || board.Count > _limits.MaxLayers)
            return false;
        if (TileLayerExtensions.CountFreeTiles(board) < LevelLint.GetMinFreeTileCount(_tileCount))
            return false;
        if (TileLayerExtensions.CountExactlyStackedTiles(board) > LevelLint.GetAllowedExactlyStackedTileCount(_tileCount))
            return false;
        var area = board.Aggregate((a, b) => a | b).BoundingBoxArea;
        return _tileCount <= LevelLint.MaxTilesPerPosition * area;
    }

    /// <summary>Returns how many tiles a board with a complete foundation and the picture still needs. Negative if it already has too many.</summary>
    private int CountTilesMissingAbove(Foundation foundation) => _tileCount - _pictureLayer.TileCount - foundation.TileCount;

    // Boards with a decoration on top of the picture

    /// <summary>Returns null if the variation doesn't result in a valid board.</summary>
    private IReadOnlyList<TileLayer>? ChooseBoardWithDecoration(Variation variation)
    {
        var decoration = ChooseDecoration(variation.Number);
        var layers = decoration.CreateLayers(variation.Number, _pictureLayer).TakeWhile(layer => layer.TileCount > 1).Take(MaxDecorationLayers).ToArray();
        var suitsPicture = layers.Length > 0 || decoration == Decoration.Plain;
        if (!suitsPicture)
            return null;
        // Prefer the options that look best, but not for all boards.
        var options = GetBoardOptions(variation.Foundations, layers).OrderBy(option => option.LayoutPenalty + variation.Random.Range(0, 3f));
        return ChooseBoardWithFewHiddenTiles(options.Select(option => BuildWithDecoration(variation, option, layers)));
    }

    private Decoration ChooseDecoration(int variationNumber)
    {
        if (_isBuiltAsIslands && variationNumber % 4 > 0)
            return Decoration.Bridges;
        var index = variationNumber * 3 + _tileCount / 3 + _pictureLayer.TileCount;
        return Decoration.All[index % Decoration.All.Count];
    }

    /// <param name="FoundationIndex">Index in <see cref="Variation.Foundations"/>.</param>
    /// <param name="DecorationLayerCount">Number of decoration layers on top of the picture. Ornaments don't count.</param>
    /// <param name="GapCount">Number of tiles to leave out of the foundation, in places that the layer above hides.</param>
    private readonly record struct BoardOption(int FoundationIndex, int DecorationLayerCount, int OrnamentCount, int GapCount)
    {
        /// <summary>
        /// Rates how the board looks: the lower, the better. The best boards have the best-looking foundation without gaps, and either no ornaments or several.
        /// </summary>
        public float LayoutPenalty
        {
            get
            {
                var ornamentPenalty = OrnamentCount == 1 ? 1 : 0;
                var gapPenalty = GapCount > 0 ? 0.5f + 0.1f * GapCount : 0;
                return FoundationRankPenalty * FoundationIndex + ornamentPenalty + gapPenalty;
            }
        }
    }

    /// <summary>
    /// Returns all combinations of a foundation, decoration layers, ornaments and gaps that give the board exactly the required number of tiles.
    /// </summary>
    /// <param name="decoration">Layers of the decoration. The upper ones can be left out.</param>
    private IEnumerable<BoardOption> GetBoardOptions(Foundation[] foundations, TileLayer[] decoration)
    {
        int[] decorationTileCounts = [.. decoration.Select(layer => layer.TileCount)];
        var minDecorationLayers = Math.Min(1, decoration.Length);
        for (var foundationIndex = 0; foundationIndex < foundations.Length; foundationIndex++)
            for (var decorationLayers = minDecorationLayers; decorationLayers <= decoration.Length; decorationLayers++)
            {
                var missingTileCount = CountTilesMissingAbove(foundations[foundationIndex]) - decorationTileCounts.Take(decorationLayers).Sum();
                for (var ornamentCount = Math.Max(0, missingTileCount); ornamentCount <= MaxOrnaments; ornamentCount++)
                {
                    // Each ornament that isn't needed to reach the number of tiles takes the place of a tile in the foundation.
                    var gapCount = ornamentCount - missingTileCount;
                    if (!foundations[foundationIndex].CanOmitTiles(gapCount))
                        break;
                    yield return new BoardOption(foundationIndex, decorationLayers, ornamentCount, gapCount);
                }
            }
    }

    private List<TileLayer>? BuildWithDecoration(Variation variation, BoardOption option, TileLayer[] decoration)
    {
        var board = variation.Foundations[option.FoundationIndex].BuildWithPicture(_pictureLayer, option.GapCount);
        board.AddRange(decoration.Take(option.DecorationLayerCount));
        return option.OrnamentCount == 0 || TryAddOrnaments(board, option, variation.AvoidedPosition) ? board : null;
    }

    /// <summary>Puts ornaments on the highest layer, or on the picture if there isn't enough room.</summary>
    private bool TryAddOrnaments(List<TileLayer> board, BoardOption option, (int X, int Y) avoidedPosition)
    {
        var ornaments = Ornaments.PlaceOn(board[^1], occupied: TileLayer.Empty, option.OrnamentCount, _isSymmetric, avoidedPosition);
        if (ornaments is not null)
        {
            board.Add(ornaments);
            return true;
        }
        if (option.DecorationLayerCount == 0)
            return false;

        var lowestDecorationIndex = board.Count - option.DecorationLayerCount;
        ornaments = Ornaments.PlaceOn(_pictureLayer, occupied: board[lowestDecorationIndex], option.OrnamentCount, _isSymmetric, avoidedPosition);
        if (ornaments is null)
            return false;
        board[lowestDecorationIndex] |= ornaments;
        return true;
    }

    // Boards with a cluster of adjacent tiles on top of the picture

    /// <inheritdoc cref="ChooseBoardWithDecoration"/>
    private IReadOnlyList<TileLayer>? ChooseBoardWithTileCluster(Variation variation)
    {
        var random = variation.Random;
        var isSymmetric = _isSymmetric && variation.Number < FirstVariationWithAsymmetricTileCluster;
        // Prefer the foundations that look best, but not for all boards.
        Foundation[] foundations =
        [
            .. variation.Foundations.Index().OrderBy(entry => FoundationRankPenalty * entry.Index + random.Range(0, 3f)).Select(entry => entry.Item),
        ];
        var clusterArea = _pictureLayer.CreateCoveringLayer(prefersHorizontalSeams: variation.Number % 4 < 2);
        // Each tile that is left out of the foundation is added to the cluster. Also try to leave out one more tile than necessary, as some numbers of tiles
        // can't form a symmetric cluster. Late variations leave out random numbers of tiles, to find more different boards.
        int[] gapCounts = variation.IsLate ? [random.Range(0, 9), random.Range(0, 9)] : [0, 1];
        return ChooseBoardWithFewHiddenTiles(
            from foundation in foundations
            from ornamentCount in _ornamentCountsOnCluster
            from gapCount in gapCounts
            select BuildWithTileCluster(variation, foundation, gapCount, clusterArea, ornamentCount, isSymmetric));
    }

    /// <param name="gapCount">Number of tiles to leave out of the foundation, in addition to those that are needed for a cluster.</param>
    /// <param name="clusterArea">
    /// Layer on top of the picture in which the cluster can lie. If there are too many remaining tiles for this layer, they fill it completely, and the
    /// cluster lies on top.
    /// </param>
    private List<TileLayer>? BuildWithTileCluster(
        Variation variation, Foundation foundation, int gapCount, TileLayer clusterArea, int ornamentCount, bool isSymmetric)
    {
        var missingTileCount = CountTilesMissingAbove(foundation) - ornamentCount;
        var omittedTileCount = Math.Max(0, MinTilesInCluster - missingTileCount) + gapCount;
        if (!foundation.CanOmitTiles(omittedTileCount))
            return null;
        var board = foundation.BuildWithPicture(_pictureLayer, omittedTileCount);
        missingTileCount += omittedTileCount;

        while (missingTileCount > clusterArea.TileCount && !clusterArea.IsEmpty)
        {
            board.Add(clusterArea);
            missingTileCount -= clusterArea.TileCount;
            clusterArea = clusterArea.CreateCoveringLayer();
        }
        if (missingTileCount > 0)
        {
            var origin = _clusterOrigins[variation.Random.Range(0, _clusterOrigins.Length)];
            var cluster = Ornaments.CreateCluster(clusterArea, missingTileCount, isSymmetric, origin);
            if (cluster is null)
                return null;
            board.Add(cluster);
        }
        if (ornamentCount > 0)
        {
            var ornaments = Ornaments.PlaceOn(board[^1], occupied: TileLayer.Empty, ornamentCount, isSymmetric, variation.AvoidedPosition);
            if (ornaments is null)
                return null;
            board.Add(ornaments);
        }
        return board;
    }
}
