namespace Morvane.Game;

/// <summary>
/// Shows a copy of the player's own row at the lower edge of a list while the row itself is scrolled out of view:
/// <c>players.AddPinnedRow&lt;Player, PlayerRow&gt;(168).Show(me, myPlace)</c>.
/// </summary>
public sealed class PinnedRow<TItem, TRow>(ListView list) : Behaviour where TRow : ListRow<TItem>, new()
{
    /// <summary>Free space below the last row of a list.</summary>
    private const float BottomMargin = 30;

    private TRow _row = null!;

    /// <summary>Index of the player's own row in the list; -1 if the list has no such row.</summary>
    public int RowIndex { get; private set; } = -1;

    protected override void OnCreated()
    {
        var background = Rect.AddBox(Theme.Paper).Fill(new Edges(-40, 0));
        background.ReceivesInput = true;
        background.Shadow = new Shadow(Theme.Ink.WithAlpha(0.45f), new(0, 10), 30);
        _row = Rect.AddRect("Own").Fill(new Edges(0, 8)).Add(new TRow { List = list });
        list.VisibleCellsChanged += Refresh;
        list.Scrolled += Refresh;
        Object.Active = false;
    }

    protected override void OnDestroyed()
    {
        list.VisibleCellsChanged -= Refresh;
        list.Scrolled -= Refresh;
    }

    /// <param name="index">Index of the row in the list; -1 if the list doesn't contain the row.</param>
    public void Show(TItem item, int index)
    {
        RowIndex = index;
        _row.Show(item);
        Refresh();
    }

    /// <summary>Hides the pinned row. Call this if the player isn't in the list.</summary>
    public void Hide()
    {
        RowIndex = -1;
        Refresh();
    }

    private void Refresh()
    {
        // Check RowIndex first, because reading the visible cells updates the list.
        Object.Active = RowIndex >= 0 && !list.VisibleCells.Any(cell => cell.CellIndex == RowIndex && IsVisible(cell));
        // Leave space after the last rows, otherwise the pinned row would cover them.
        list.SpaceAfter = IsRowVisibleWhenScrolledToEnd ? BottomMargin : Rect.Height;
    }

    /// <summary>
    /// Whether a row is completely visible, or at least half visible at the upper edge of the list. Uses local positions, because world positions
    /// change during the opening animation of the page.
    /// </summary>
    private bool IsVisible(ListCell cell)
    {
        var middle = -cell.Rect.AnchoredPosition.Y;
        var bottom = middle + cell.Rect.Height / 2;
        return middle > 0 && bottom < list.Rect.Height + 1;
    }

    /// <summary>
    /// Whether the player's row is visible when the list is scrolled to its end. If so, the pinned row needs no space there. Also true if the player
    /// isn't in the list.
    /// </summary>
    private bool IsRowVisibleWhenScrolledToEnd
    {
        get
        {
            if (RowIndex < 0 || list.Source is null)
                return true;
            var rowCountFromHere = list.Source.CellCount - RowIndex;
            var rowDistance = list.Source.GetCellSize(0) + list.Spacing;
            return rowCountFromHere * rowDistance + BottomMargin < list.Rect.Height;
        }
    }
}

public static partial class Theme
{
    /// <summary>Adds a pinned row for the player at the lower edge of a list.</summary>
    public static PinnedRow<TItem, TRow> AddPinnedRow<TItem, TRow>(this ListView list, float height) where TRow : ListRow<TItem>, new()
    {
        var frame = list.Rect;
        var strip = ((UIRect)list.Object.Parent!).AddRect("Pinned");
        strip.AnchorMin = frame.AnchorMin;
        strip.AnchorMax = new(frame.AnchorMax.X, frame.AnchorMin.Y);
        strip.OffsetMin = frame.OffsetMin;
        strip.OffsetMax = new(frame.OffsetMax.X, frame.OffsetMin.Y + height);
        return strip.Add(new PinnedRow<TItem, TRow>(list));
    }
}
