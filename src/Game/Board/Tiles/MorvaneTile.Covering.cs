using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Relations between this tile and the tiles above, below and beside it.</summary>
public sealed partial class MorvaneTile
{
    private FillingGapsController? _gaps;
    private bool _movesOverOthers;

    private static readonly Corner[] Corners = Enum.GetValues<Corner>();

    private Pile? Pile => _board?.Pile;

    /// <summary>True if no tile is left on the board.</summary>
    internal bool WasLast => Pile is { Count: 0 };

    /// <summary>True if the tile is on the board, and nothing covers it.</summary>
    public bool IsUncovered => Active && Pile!.IsFree(Number);

    /// <summary>True if the tile is on the board, but completely hidden.</summary>
    public bool IsCompletelyCovered => Active && Pile!.IsHidden(Number);

    /// <summary>
    /// Bit mask of the quarters that are shaded by tiles above, with one bit per
    /// <see cref="Corner"/>. Tiles whose intro hasn't reached the board yet cast no shade.
    /// </summary>
    private int ShadedQuarters => !Active || _isInTheAir ? 0 : Corners
        .Where(corner => Pile!.Above(Number, corner) is >= 0 and var above && !_neighbours[above]._isInTheAir)
        .Sum(corner => 1 << (int)corner);

    /// <summary>Takes the tile off the board, whether it is covered or not, and reveals the tiles below it.</summary>
    public void UpdateAdjacentTiles()
    {
        if (!Active)
            return;
        Pile!.Take(Number);
        (Active, InQueue) = (false, true);
        RefreshLight();
        HideTilesBelow();
    }

    private void LieBack()
    {
        if (Active)
            return;
        Pile!.PutBack(Number);
        (Active, InQueue) = (true, false);
        RefreshLight();
    }

    /// <summary>Updates the shade on this tile and those directly below.</summary>
    private void RefreshLight(float seconds = ShadeSeconds)
    {
        ShowShade(ShadeSeconds / 3);
        UpdateFillGapCorners();
        Beside(HalfEdge.SouthLeft, HalfEdge.SouthRight)?.UpdateFillGapCorners();
        foreach (var tile in TilesBelow)
            tile.ShowShade(seconds);
    }

    private IEnumerable<MorvaneTile> TilesBelow =>
        Corners.Select(corner => Pile!.Below(Number, corner)).Where(below => below >= 0).Distinct().Select(below => _neighbours[below]);

    private IEnumerable<MorvaneTile> TilesAbove =>
        Corners.Select(corner => Pile!.Above(Number, corner)).Where(above => above >= 0).Select(above => _neighbours[above]);

    /// <summary>Draws hidden tiles below this one, because they become visible when it moves.</summary>
    private void DrawTilesBelow()
    {
        _movesOverOthers = true;
        foreach (var tile in TilesBelow)
            tile.Drawn = true;
    }

    /// <summary>
    /// Stops drawing hidden tiles below this one when it is at rest or gone.
    /// Otherwise they would be visible through the gaps between the tiles above them.
    /// </summary>
    private void HideTilesBelow()
    {
        if (_tileIsPreselected || !_movesOverOthers)
            return;
        _movesOverOthers = false;
        foreach (var tile in TilesBelow)
            if (tile.IsCompletelyCovered && !tile.TilesAbove.Any(above => above._movesOverOthers))
                tile.Drawn = false;
    }

    /// <summary>Returns the tile that touches both halves of this side. Null if there is none, or if two tiles share the side.</summary>
    private MorvaneTile? Beside(HalfEdge left, HalfEdge right) =>
        Pile!.Beside(Number, left) is >= 0 and var tile && tile == Pile.Beside(Number, right) ? _neighbours[tile] : null;

    /// <summary>
    /// Fills or clears the gap to the northern neighbour. Call this when a tile was added or removed, or has changed its drawing order.
    /// </summary>
    private void UpdateFillGapCorners()
    {
        if (!ABTests.ShouldFillGapsBetweenTiles)
            return;
        _gaps ??= spritesContainer.AddChild("Gaps").Add<FillingGapsController>();
        (_gaps.Layer, _gaps.Order) = (_shadow.Layer, _shadow.Order);
        _gaps.UpdateNorthCorners(Active && !_tileIsPreselected && Beside(HalfEdge.NorthLeft, HalfEdge.NorthRight) is not null);
    }
}
