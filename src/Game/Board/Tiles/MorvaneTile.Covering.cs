using Morvane.Rules;

namespace Morvane.Game;

// Relations between this tile and the tiles above, below and beside it.
public sealed partial class MorvaneTile
{
    private static readonly Corner[] Corners = Enum.GetValues<Corner>();

    private FillingGapsController? _gapFiller;

    /// <summary>True while the tile is lifted or shaking, so that the tiles below it have to be drawn.</summary>
    private bool _isMovingOverOthers;

    private RemainingTiles? TilesOnBoard => _board?.RemainingTiles;

    /// <summary>True if no tile is left on the board.</summary>
    internal bool IsBoardEmpty => TilesOnBoard is { Count: 0 };

    /// <summary>True if the tile is on the board, and nothing covers it.</summary>
    public bool IsUncovered => Active && TilesOnBoard!.IsFree(IndexOnBoard);

    /// <summary>True if the tile is on the board, but completely hidden by others.</summary>
    public bool IsCompletelyCovered => Active && TilesOnBoard!.IsHidden(IndexOnBoard);

    /// <summary>
    /// Bit mask of the tile's quarters that are shaded by tiles above, with one bit per <see cref="Corner"/>.
    /// During the intro, a tile doesn't shade others until it has landed on the board.
    /// </summary>
    private int ShadedQuartersMask
    {
        get
        {
            if (!Active || _isInTheAir)
                return 0;
            var mask = 0;
            foreach (var corner in Corners)
            {
                var tileAbove = TilesOnBoard!.GetTileAbove(IndexOnBoard, corner);
                if (tileAbove >= 0 && !_allTiles[tileAbove]._isInTheAir)
                    mask |= 1 << (int)corner;
            }
            return mask;
        }
    }

    /// <summary>Takes the tile off the board, even if it is covered, and reveals the tiles below it.</summary>
    public void UpdateAdjacentTiles()
    {
        if (!Active)
            return;
        TilesOnBoard!.Remove(IndexOnBoard);
        Active = false;
        InQueue = true;
        UpdateOwnShadeAndShadesBelow();
        HideTilesBelow();
    }

    private void PutBackOnBoard()
    {
        if (Active)
            return;
        TilesOnBoard!.PutBack(IndexOnBoard);
        Active = true;
        InQueue = false;
        UpdateOwnShadeAndShadesBelow();
    }

    /// <summary>Updates the shade on this tile and on the tiles directly below it.</summary>
    /// <param name="fadeDuration">Duration of the change on the tiles below.</param>
    private void UpdateOwnShadeAndShadesBelow(float fadeDuration = ShadeFadeDuration)
    {
        UpdateShade(ShadeFadeDuration / 3);
        UpdateFillGapCorners();
        FindNeighbourAcrossEdge(HalfEdge.SouthLeft, HalfEdge.SouthRight)?.UpdateFillGapCorners();
        foreach (var tile in TilesBelow)
            tile.UpdateShade(fadeDuration);
    }

    /// <summary>The nearest tiles below the corners of this one.</summary>
    private IEnumerable<MorvaneTile> TilesBelow => FindTilesAtCorners(TilesOnBoard!.GetTileBelow);

    /// <summary>The nearest tiles above the corners of this one.</summary>
    private IEnumerable<MorvaneTile> TilesAbove => FindTilesAtCorners(TilesOnBoard!.GetTileAbove);

    private IEnumerable<MorvaneTile> FindTilesAtCorners(Func<int, Corner, int> findTileIndex) =>
        Corners.Select(corner => findTileIndex(IndexOnBoard, corner)).Where(index => index >= 0).Distinct().Select(index => _allTiles[index]);

    /// <summary>Starts drawing the tiles below this one, even those that it covers completely. Call this when the tile begins to move.</summary>
    private void ShowTilesBelow()
    {
        _isMovingOverOthers = true;
        foreach (var tile in TilesBelow)
            tile.IsRendered = true;
    }

    /// <summary>
    /// Stops drawing those tiles below this one that are completely covered. Call this when the tile lies still again or has
    /// left the board. Otherwise, the covered tiles would be visible through the gaps between the tiles above them.
    /// </summary>
    private void HideTilesBelow()
    {
        if (_tileIsPreselected || !_isMovingOverOthers)
            return;
        _isMovingOverOthers = false;
        foreach (var tile in TilesBelow)
            if (tile.IsCompletelyCovered && !tile.TilesAbove.Any(above => above._isMovingOverOthers))
                tile.IsRendered = false;
    }

    /// <summary>Returns the tile that touches both halves of an edge. Null if there is none, or if the halves touch different tiles.</summary>
    /// <param name="leftHalf">Left half of the upper or lower edge.</param>
    /// <param name="rightHalf">Right half of the same edge.</param>
    private MorvaneTile? FindNeighbourAcrossEdge(HalfEdge leftHalf, HalfEdge rightHalf)
    {
        var leftNeighbour = TilesOnBoard!.GetTileBeside(IndexOnBoard, leftHalf);
        var rightNeighbour = TilesOnBoard.GetTileBeside(IndexOnBoard, rightHalf);
        return leftNeighbour >= 0 && leftNeighbour == rightNeighbour ? _allTiles[leftNeighbour] : null;
    }

    /// <summary>
    /// Fills the gap between this tile and its northern neighbour. Removes the filling if there is no such neighbour.
    /// Call this after adding or removing a tile, or changing its drawing order.
    /// </summary>
    private void UpdateFillGapCorners()
    {
        if (!ABTests.ShouldFillGapsBetweenTiles)
            return;
        _gapFiller ??= spritesContainer.AddChild("Gaps").Add<FillingGapsController>();
        _gapFiller.SortingLayer = _shadow.SortingLayer;
        _gapFiller.SortingOrder = _shadow.SortingOrder;
        var liesOnBoard = Active && !_tileIsPreselected;
        _gapFiller.UpdateNorthCorners(liesOnBoard && FindNeighbourAcrossEdge(HalfEdge.NorthLeft, HalfEdge.NorthRight) is not null);
    }
}
