using Morvane.Rules;

namespace Morvane.Game;

/// <summary>What lies on it and below it, as the rules' board knows it.</summary>
public sealed partial class MorvaneTile
{
    private FillingGapsController? _gaps;
    private bool _movesOverOthers;

    private static readonly Corner[] Corners = Enum.GetValues<Corner>();

    private Pile? Pile => _board?.Pile;

    /// <summary>None is left on its board.</summary>
    internal bool WasLast => Pile is { Count: 0 };

    /// <summary>Lies there, and nothing lies on it.</summary>
    public bool IsUncovered => Active && Pile!.IsFree(Number);

    /// <summary>Nothing of it shows.</summary>
    public bool IsCompletelyCovered => Active && Pile!.IsHidden(Number);

    /// <summary>The sum of the quarters that lie in the shade: 1, 2, 4 and 8. What is still on its way to the board throws none.</summary>
    private int ShadedQuarters => !Active || _isInTheAir ? 0 : Corners
        .Where(corner => Pile!.Above(Number, corner) is >= 0 and var above && !_neighbours[above]._isInTheAir)
        .Sum(corner => 1 << (int)corner);

    /// <summary>It leaves the board, free or covered: what lay under it comes to light.</summary>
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

    /// <summary>Of itself, and of the tiles right below.</summary>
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

    /// <summary>It is about to move: it may let see what it hid.</summary>
    private void DrawTilesBelow()
    {
        _movesOverOthers = true;
        foreach (var tile in TilesBelow)
            tile.Drawn = true;
    }

    /// <summary>It lies still again, or is gone. What is hidden must not shine through between the stones above it.</summary>
    private void HideTilesBelow()
    {
        if (_tileIsPreselected || !_movesOverOthers)
            return;
        _movesOverOthers = false;
        foreach (var tile in TilesBelow)
            if (tile.IsCompletelyCovered && !tile.TilesAbove.Any(above => above._movesOverOthers))
                tile.Drawn = false;
    }

    /// <summary>The one tile that touches this side; none if two halves do.</summary>
    private MorvaneTile? Beside(HalfEdge left, HalfEdge right) =>
        Pile!.Beside(Number, left) is >= 0 and var tile && tile == Pile.Beside(Number, right) ? _neighbours[tile] : null;

    /// <summary>After a tile has come, gone or changed its place in the drawing.</summary>
    private void UpdateFillGapCorners()
    {
        if (!ABTests.ShouldFillGapsBetweenTiles)
            return;
        _gaps ??= spritesContainer.AddChild("Gaps").Add<FillingGapsController>();
        (_gaps.Layer, _gaps.Order) = (_shadow.Layer, _shadow.Order);
        _gaps.UpdateNorthCorners(Active && !_tileIsPreselected && Beside(HalfEdge.NorthLeft, HalfEdge.NorthRight) is not null);
    }
}
