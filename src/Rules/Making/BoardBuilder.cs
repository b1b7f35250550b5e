using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Builds boards with an exact number of tiles around a picture, which is a layer of tiles in the shape of e.g. an animal. The layers below the picture
/// form its foundation. Smaller layers (see <see cref="Decoration"/>) and single tiles (see <see cref="Ornaments"/>) lie on top. Each layer is offset
/// by half a tile, so that players can tell the layers apart.
/// </summary>
internal sealed class BoardBuilder
{
    private const int MaxOrnaments = 8, MaxDecorationLayers = 3, MinTilesInHeap = 2, MaxCandidates = 6;

    /// <summary>
    /// Penalty for each step down the list of possible foundations (layers under the picture). The list starts with the foundation that looks best.
    /// </summary>
    private const float GroundPenalty = 0.3f;

    /// <summary>
    /// Every picture has many variations, which are numbered. Most of those from <see cref="FirstHeapVariation"/> on have a cluster of adjacent tiles
    /// on the picture instead of a <see cref="Decoration"/>. From <see cref="FirstAsymmetricVariation"/> on, the cluster can be asymmetric. Few
    /// pictures need so many variations.
    /// </summary>
    private const int FirstHeapVariation = 200, FirstAsymmetricVariation = 400, MaxVariations = 1000;

    private readonly LevelLimits _limits;
    private readonly int _count;
    private readonly TileLayer _picture;
    private readonly bool _isSymmetric, _isThin, _showsAsIslands;

    /// <summary>
    /// Possible foundations of the picture, the best first. A foundation consists of up to three layers, which are listed from the top down.
    /// </summary>
    private readonly GroundLayer[][] _defaultGrounds;

    /// <summary>
    /// The default foundations and many others. Only used from variation <see cref="FirstHeapVariation"/> on, as the default ones are enough for most
    /// pictures.
    /// </summary>
    private readonly Lazy<GroundLayer[][]> _allGrounds;

    /// <summary>Possible foundations for the current variation: <see cref="_defaultGrounds"/> or <see cref="_allGrounds"/>.</summary>
    private GroundLayer[][] _grounds = [];

    private RandomSource _random = new(0);

    /// <summary>The first ornament is placed as far as possible from this position.</summary>
    private (int X, int Y) _avoidedPosition;

    public BoardBuilder(Silhouette picture, LevelLimits limits, int count)
    {
        (_limits, _count, _picture, _isSymmetric) = (limits, count, picture.Tiles, picture.IsSymmetric);
        _isThin = picture.IsThin;
        _showsAsIslands = picture.ShowsAsIslands(count);
        var hiddenGround = GroundLayer.CreateHidden(_picture);
        if (_showsAsIslands)
        {
            _defaultGrounds = [[], [hiddenGround]];
            _allGrounds = new(_defaultGrounds);
            return;
        }
        (int Columns, int Rows)[] areas =
            [(limits.MaxColumns, limits.MaxRows), (picture.Columns, picture.Rows), (picture.Columns, limits.MaxRows), (limits.MaxColumns, picture.Rows)];
        GroundLayer[] grounds = [.. areas.Select(area => CreateGround(_picture, area))];
        var ground = grounds[0];
        var wide = CreateGround(ground.AllTiles, areas[0]);
        _defaultGrounds =
        [
            [ground], [], [grounds[1]], [grounds[2]], [grounds[3]],
            // Two large layers make a thin picture hard to recognise, so prefer a hidden layer.
            .. (GroundLayer[][])(_isThin ? [[hiddenGround], [ground, GroundLayer.CreateHidden(ground.AllTiles)], [ground, wide]]
                : [[ground, wide], [hiddenGround], [ground, GroundLayer.CreateHidden(ground.AllTiles)]]),
            [ground, wide, GroundLayer.CreateHidden(wide.AllTiles)],
        ];
        _allGrounds = new(() =>
        [
            .. _defaultGrounds,
            .. from first in grounds
               from second in areas.Select(area => CreateGround(first.AllTiles, area)).Append(GroundLayer.CreateHidden(first.AllTiles))
               select (GroundLayer[])[first, second],
        ]);
    }

    /// <summary>
    /// Creates a layer that is half a tile larger on each side than the layer above, but not larger than the given area. Where the area ends, the upper
    /// layer protrudes.
    /// </summary>
    private static GroundLayer CreateGround(TileLayer above, (int Columns, int Rows) area) => new(above.Outset(area.Columns, area.Rows), above);

    /// <summary>Returns all different boards for the picture, always in the same order.</summary>
    public IEnumerable<IReadOnlyList<TileLayer>> GenerateBoards()
    {
        List<IReadOnlyList<TileLayer>> known = [];
        for (var variation = 0; variation < MaxVariations; variation++)
            if (GenerateBoards(variation) is { } board && !known.Exists(other => other.SequenceEqual(board)))
            {
                known.Add(board);
                yield return board;
            }
    }

    private IReadOnlyList<TileLayer>? GenerateBoards(int variation)
    {
        _random = new RandomSource(variation * 1000 + _count);
        _avoidedPosition = (_random.Range(-6, 1), _random.Range(-10, 11));
        _grounds = variation < FirstHeapVariation ? _defaultGrounds : _allGrounds.Value;
        if (_isThin && variation % 2 == 0 || variation >= FirstHeapVariation && variation % 4 > 0)
            return BuildWithHeap(variation);
        var decoration = _showsAsIslands && variation % 4 > 0
            ? Decoration.Bridges
            : Decoration.All[(variation * 3 + _count / 3 + _picture.Count) % Decoration.All.Count];
        var layers = decoration.CreateLayers(variation, _picture).TakeWhile(layer => layer.Count > 1).Take(MaxDecorationLayers).ToArray();
        return layers.Length > 0 || decoration == Decoration.Plain ? Build(layers) : null;
    }

    /// <param name="GroundIndex">Index of the foundation in the list of possible foundations.</param>
    /// <param name="DecorationLayers">Number of layers on top of the picture, without ornaments.</param>
    /// <param name="GapCount">Number of tiles to leave out of the foundation, in places that the layer above hides.</param>
    private readonly record struct BoardOption(int GroundIndex, int DecorationLayers, int OrnamentCount, int GapCount)
    {
        /// <summary>
        /// Penalty for the look of the board. The best boards have the first foundation of the list, without gaps, and either no ornaments or several.
        /// </summary>
        public float Penalty => GroundPenalty * GroundIndex + (OrnamentCount == 1 ? 1 : 0) + (GapCount > 0 ? 0.5f + 0.1f * GapCount : 0);
    }

    private IReadOnlyList<TileLayer>? Build(TileLayer[] decoration) => ChooseClearest(
        GetOptions([.. decoration.Select(layer => layer.Count)]).OrderBy(option => option.Penalty + _random.Range(0, 3f))
            .Select(option => Build(option, decoration)));

    /// <summary>
    /// Returns the first valid board with few completely covered tiles. If the first <see cref="MaxCandidates"/> valid boards all have many, returns
    /// the one with the fewest. Null if no board is valid.
    /// </summary>
    private IReadOnlyList<TileLayer>? ChooseClearest(IEnumerable<IReadOnlyList<TileLayer>?> boards)
    {
        var (clearest, fewest) = ((IReadOnlyList<TileLayer>?)null, int.MaxValue);
        foreach (var board in boards.Where(IsValid).Take(MaxCandidates))
            if (TileLayerExtensions.CountHiddenTiles(board!) is var hidden && hidden < fewest)
            {
                (clearest, fewest) = (board, hidden);
                if (hidden <= _count / 4)
                    break;
            }
        return clearest;
    }

    /// <summary>Returns the combinations of foundation, decoration layers, ornaments and gaps that have the exact number of tiles.</summary>
    /// <param name="decoration">Number of tiles in each layer of the decoration.</param>
    private IEnumerable<BoardOption> GetOptions(int[] decoration)
    {
        for (var ground = 0; ground < _grounds.Length; ground++)
            for (var height = Math.Min(1, decoration.Length); height <= decoration.Length; height++)
            {
                var rest = _count - _picture.Count - _grounds[ground].Sum(layer => layer.Count)
                    - decoration.Take(height).Sum();
                for (var ornaments = Math.Max(0, rest); ornaments <= MaxOrnaments && CanOmitTiles(ground, ornaments - rest); ornaments++)
                    yield return new BoardOption(ground, height, ornaments, ornaments - rest);
            }
    }

    private bool CanOmitTiles(int groundIndex, int tileCount) =>
        tileCount == 0 || tileCount <= _grounds[groundIndex].Sum(layer => layer.MaxGaps);

    private List<TileLayer>? Build(BoardOption option, TileLayer[] decoration)
    {
        var board = LayGround(option.GroundIndex, option.GapCount);
        board.AddRange(decoration.Take(option.DecorationLayers));
        if (option.OrnamentCount == 0)
            return board;
        if (Ornaments.PlaceOn(board[^1], TileLayer.Empty, option.OrnamentCount, _isSymmetric, _avoidedPosition) is { } above)
            board.Add(above);
        else if (option.DecorationLayers > 0
            && Ornaments.PlaceOn(_picture, board[^option.DecorationLayers], option.OrnamentCount, _isSymmetric, _avoidedPosition) is { } beside)
            board[^option.DecorationLayers] |= beside;
        else
            return null;
        return board;
    }

    /// <summary>Returns the layers of a foundation, from the bottom up, with the picture on top.</summary>
    /// <param name="missing">Number of tiles to leave out of the foundation.</param>
    private List<TileLayer> LayGround(int groundIndex, int missing)
    {
        List<TileLayer> board = [_picture];
        foreach (var layer in _grounds[groundIndex])
        {
            var gaps = Math.Min(missing, layer.MaxGaps);
            board.Insert(0, layer.WithGaps(gaps));
            missing -= gaps;
        }
        return board;
    }

    /// <summary>
    /// Builds a board with a cluster of adjacent tiles on the picture instead of a <see cref="Decoration"/>. If there are too many tiles for a single
    /// layer, complete layers are added between the picture and the cluster.
    /// </summary>
    private IReadOnlyList<TileLayer>? BuildWithHeap(int variation)
    {
        var isSymmetric = _isSymmetric && variation < FirstAsymmetricVariation;
        int[] grounds = [.. Enumerable.Range(0, _grounds.Length).OrderBy(ground => GroundPenalty * ground + _random.Range(0, 3f))];
        var cover = _picture.Cover(variation % 4 < 2);
        // Each gap in the foundation adds a tile to the cluster. Also try one more gap, as a symmetric cluster isn't possible with every number of
        // tiles. Late variations use random numbers of gaps, so that more different boards are found.
        int[] gapsBelow = variation < FirstHeapVariation ? [0, 1] : [_random.Range(0, 9), _random.Range(0, 9)];
        return ChooseClearest(
            from ground in grounds
            from ornaments in (int[])[2, 0, 3, 1, 4]
            from gaps in gapsBelow
            select BuildWithHeap(ground, gaps, cover, ornaments, isSymmetric));
    }

    private List<TileLayer>? BuildWithHeap(int groundIndex, int gaps, TileLayer area, int ornamentCount, bool isSymmetric)
    {
        var rest = _count - _picture.Count - _grounds[groundIndex].Sum(layer => layer.Count) - ornamentCount;
        var missing = Math.Max(0, MinTilesInHeap - rest) + gaps;
        if (!CanOmitTiles(groundIndex, missing))
            return null;
        var board = LayGround(groundIndex, missing);
        rest += missing;
        for (; rest > area.Count && !area.IsEmpty; area = area.Cover())
        {
            board.Add(area);
            rest -= area.Count;
        }
        if (rest > 0)
        {
            if (Ornaments.CreateHeap(area, rest, isSymmetric, (Ornaments.HeapOrigin)_random.Range(0, 5)) is not { } heap)
                return null;
            board.Add(heap);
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
        && TileLayerExtensions.CountFreeTiles(board) >= LevelLint.GetMinFreeTiles(_count)
        && TileLayerExtensions.CountExactlyCovered(board) <= LevelLint.GetMaxExactlyCovered(_count)
        && _count <= LevelLint.MaxTilesPerPosition * board.Aggregate((a, b) => a | b).BoundingArea;
}
