using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The place of a tile on the board, and the tiles around it.</summary>
/// <param name="index">Index of the tile in <paramref name="board"/>.</param>
/// <param name="tiles">All tiles by their index. The list may still be incomplete while the tiles are being placed.</param>
/// <param name="layer">Parent of the tile while it is on the board.</param>
internal sealed class TilePlace(Board board, int index, IReadOnlyList<MorvaneTile> tiles, SceneObject layer)
{
    private static readonly Corner[] Corners = Enum.GetValues<Corner>();

    public int Index => index;
    public SceneObject Layer => layer;
    public TilePosition Position => board.Layout[index];

    /// <summary>Type of the tile, and the number of its triple.</summary>
    public ref TripleSetupConfiguration Triple => ref board[index];

    /// <summary>True if the tile is on the board, and no other lies on it.</summary>
    public bool IsFree => board.RemainingTiles.IsFree(index);

    /// <summary>True if the tile is on the board, but completely hidden by others.</summary>
    public bool IsHidden => board.RemainingTiles.IsHidden(index);

    public bool IsBoardEmpty => board.RemainingTiles.Count == 0;

    /// <summary>The nearest tiles below the corners of this one.</summary>
    public IEnumerable<MorvaneTile> TilesBelow => FindTilesAtCorners(board.RemainingTiles.GetTileBelow);

    /// <summary>The nearest tiles above the corners of this one.</summary>
    public IEnumerable<MorvaneTile> TilesAbove => FindTilesAtCorners(board.RemainingTiles.GetTileAbove);

    /// <summary>The tile that touches the whole upper edge of this one. Null if there is none, or if two tiles share the edge.</summary>
    public MorvaneTile? NorthernNeighbour => FindNeighbourAcrossEdge(HalfEdge.NorthLeft, HalfEdge.NorthRight);

    /// <summary>The tile that touches the whole lower edge of this one. Null if there is none, or if two tiles share the edge.</summary>
    public MorvaneTile? SouthernNeighbour => FindNeighbourAcrossEdge(HalfEdge.SouthLeft, HalfEdge.SouthRight);

    /// <summary>Takes the tile off the board, even if it is covered.</summary>
    public void RemoveTile() => board.RemainingTiles.Remove(index);

    public void PutTileBack() => board.RemainingTiles.PutBack(index);

    /// <summary>Returns a bit mask of the tile's quarters that lie under others, with one bit per <see cref="Corner"/>.</summary>
    /// <param name="isIgnored">Whether to ignore a tile that lies above.</param>
    public int GetCoveredQuartersMask(Func<MorvaneTile, bool> isIgnored)
    {
        var mask = 0;
        foreach (var corner in Corners)
        {
            var tileAbove = board.RemainingTiles.GetTileAbove(index, corner);
            if (tileAbove >= 0 && !isIgnored(tiles[tileAbove]))
                mask |= 1 << (int)corner;
        }
        return mask;
    }

    private IEnumerable<MorvaneTile> FindTilesAtCorners(Func<int, Corner, int> findTileIndex) =>
        Corners.Select(corner => findTileIndex(index, corner)).Where(found => found >= 0).Distinct().Select(found => tiles[found]);

    private MorvaneTile? FindNeighbourAcrossEdge(HalfEdge leftHalf, HalfEdge rightHalf)
    {
        var leftNeighbour = board.RemainingTiles.GetTileBeside(index, leftHalf);
        var rightNeighbour = board.RemainingTiles.GetTileBeside(index, rightHalf);
        return leftNeighbour >= 0 && leftNeighbour == rightNeighbour ? tiles[leftNeighbour] : null;
    }
}
