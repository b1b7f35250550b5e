using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Relations between this tile and the tiles above, below and beside it.</summary>
public sealed partial class MorvaneTile
{
    private FillingGapsController? _gapFiller;
    private bool _isMovingOverOthers;

    private static readonly Corner[] Corners = Enum.GetValues<Corner>();

    private RemainingTiles? TilesOnBoard => _board?.RemainingTiles;

    /// <summary>True if no tile is left on the board.</summary>
    internal bool BoardIsEmpty => TilesOnBoard is { Count: 0 };

    /// <summary>True if the tile is on the board, and nothing covers it.</summary>
    public bool IsUncovered => Active && TilesOnBoard!.IsFree(BoardIndex);

    /// <summary>True if the tile is on the board, but completely hidden by others.</summary>
    public bool IsCompletelyCovered => Active && TilesOnBoard!.IsHidden(BoardIndex);

    /// <summary>
    /// Bit mask of the quarters that are shaded by tiles above. It has one bit per <see
    /// cref="Corner"/>. Tiles above cast no shade until they have landed on the board in their intro.
    /// </summary>
    private int ShadedQuartersMask => !Active || _isInTheAir ? 0 : Corners
        .Where(corner => TilesOnBoard!.GetTileAbove(BoardIndex, corner) is >= 0 and var above && !_allTiles[above]._isInTheAir)
        .Sum(corner => 1 << (int)corner);

    /// <summary>Takes the tile off the board, even if it is covered, and reveals the tiles below it.</summary>
    public void UpdateAdjacentTiles()
    {
        if (!Active)
            return;
        TilesOnBoard!.Remove(BoardIndex);
        (Active, InQueue) = (false, true);
        UpdateSurroundingShades();
        HideTilesBelow();
    }

    private void PutBackOnBoard()
    {
        if (Active)
            return;
        TilesOnBoard!.PutBack(BoardIndex);
        (Active, InQueue) = (true, false);
        UpdateSurroundingShades();
    }

    /// <summary>Updates the shade on this tile and those directly below.</summary>
    private void UpdateSurroundingShades(float seconds = ShadeFadeDuration)
    {
        UpdateShade(ShadeFadeDuration / 3);
        UpdateFillGapCorners();
        FindNeighbour(HalfEdge.SouthLeft, HalfEdge.SouthRight)?.UpdateFillGapCorners();
        foreach (var tile in TilesBelow)
            tile.UpdateShade(seconds);
    }

    private IEnumerable<MorvaneTile> TilesBelow =>
        Corners.Select(corner => TilesOnBoard!.GetTileBelow(BoardIndex, corner)).Where(below => below >= 0).Distinct().Select(below => _allTiles[below]);

    private IEnumerable<MorvaneTile> TilesAbove =>
        Corners.Select(corner => TilesOnBoard!.GetTileAbove(BoardIndex, corner)).Where(above => above >= 0).Select(above => _allTiles[above]);

    /// <summary>Starts to draw hidden tiles below this one, because they become visible when it moves.</summary>
    private void DrawTilesBelow()
    {
        _isMovingOverOthers = true;
        foreach (var tile in TilesBelow)
            tile.IsDrawn = true;
    }

    /// <summary>
    /// Stops drawing hidden tiles below this one when it lies still again or is gone.
    /// Otherwise, they would be visible through the gaps between the tiles above them.
    /// </summary>
    private void HideTilesBelow()
    {
        if (_tileIsPreselected || !_isMovingOverOthers)
            return;
        _isMovingOverOthers = false;
        foreach (var tile in TilesBelow)
            if (tile.IsCompletelyCovered && !tile.TilesAbove.Any(above => above._isMovingOverOthers))
                tile.IsDrawn = false;
    }

    /// <summary>Returns the tile that touches both halves of a side. Null if there is none, or if the halves touch different tiles.</summary>
    private MorvaneTile? FindNeighbour(HalfEdge left, HalfEdge right) =>
        TilesOnBoard!.GetTileBeside(BoardIndex, left) is >= 0 and var tile && tile == TilesOnBoard.GetTileBeside(BoardIndex, right) ? _allTiles[tile] : null;

    /// <summary>
    /// Fills or clears the gap to the northern neighbour. Call this after adding or removing a tile, or changing its drawing order.
    /// </summary>
    private void UpdateFillGapCorners()
    {
        if (!ABTests.ShouldFillGapsBetweenTiles)
            return;
        _gapFiller ??= spritesContainer.AddChild("Gaps").Add<FillingGapsController>();
        (_gapFiller.SortingLayer, _gapFiller.SortingOrder) = (_shadow.SortingLayer, _shadow.SortingOrder);
        _gapFiller.UpdateNorthCorners(Active && !_tileIsPreselected && FindNeighbour(HalfEdge.NorthLeft, HalfEdge.NorthRight) is not null);
    }
}
