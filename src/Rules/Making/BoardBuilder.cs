using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Builds boards with an exact number of tiles around a picture, which is a layer of tiles in the shape of e.g. an animal. The layers below the picture
/// form its foundation. Smaller layers (see <see cref="Decoration"/>) and single tiles (see <see cref="Ornaments"/>) lie on top. Each layer is offset
/// by half a tile, so that players can tell the layers apart.
/// </summary>
internal sealed partial class BoardBuilder
{
    private const int MaxCandidateBoards = 6;

    /// <summary>Number of variations that are tried for one picture. Each is an attempt to build a different board. Few pictures need so many.</summary>
    private const int MaxVariations = 1000;

    /// <summary>
    /// From this variation on, there are more foundations to choose from, and most boards have a cluster of adjacent tiles on top of the picture, instead
    /// of a <see cref="Decoration"/>.
    /// </summary>
    private const int FirstLateVariation = 200;

    private readonly LevelLimits _limits;
    private readonly int _tileCount;
    private readonly TileLayer _pictureLayer;
    private readonly bool _isSymmetric, _isNarrow, _isBuiltAsIslands;

    /// <summary>Random numbers for the current variation.</summary>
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
        _foundationAreas =
        [
            (limits.MaxColumns, limits.MaxRows),
            (picture.Columns, picture.Rows),
            (picture.Columns, limits.MaxRows),
            (limits.MaxColumns, picture.Rows),
        ];
        _defaultFoundations = _isBuiltAsIslands ? CreateFoundationsOfIslands() : CreateDefaultFoundations();
        _allFoundations = new(CreateAllFoundations);
    }

    /// <summary>Returns all distinct boards for the picture, always in the same order.</summary>
    public IEnumerable<IReadOnlyList<TileLayer>> GenerateBoards()
    {
        List<IReadOnlyList<TileLayer>> known = [];
        for (var variation = 0; variation < MaxVariations; variation++)
        {
            var board = GenerateBoard(variation);
            if (board is null || known.Exists(other => other.SequenceEqual(board)))
                continue;
            known.Add(board);
            yield return board;
        }
    }

    /// <summary>Returns null if the variation doesn't result in a valid board.</summary>
    private IReadOnlyList<TileLayer>? GenerateBoard(int variation)
    {
        _random = new RandomSource(variation * 1000 + _tileCount);
        _avoidedPosition = (_random.Range(-6, 1), _random.Range(-10, 11));
        _currentFoundations = variation < FirstLateVariation ? _defaultFoundations : _allFoundations.Value;
        return HasTileCluster(variation) ? ChooseBoardWithTileCluster(variation) : ChooseBoardWithDecoration(variation);
    }

    /// <summary>Whether a cluster of adjacent tiles lies on top of the picture, instead of a <see cref="Decoration"/>.</summary>
    private bool HasTileCluster(int variation) =>
        variation >= FirstLateVariation && variation % 4 > 0
        || _isNarrow && variation % 2 == 0;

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
}
