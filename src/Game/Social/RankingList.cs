namespace Morvane.Game;

/// <summary>List for a ranking. While the player's own row is out of view, a copy of it is pinned to the bottom of the list.</summary>
public sealed class RankingList<TItem, TRow>(ListView list, List<TItem> items, PinnedRow<TItem, TRow> pinnedRow) : Behaviour
    where TRow : ListRow<TItem>, new()
{
    public ListView List => list;

    /// <summary>Whether the player is in this ranking.</summary>
    public bool HasOwnRow => pinnedRow.RowIndex >= 0;

    /// <summary>The player's own row in the list, or its pinned copy while that row is out of view. Null if there is neither.</summary>
    public UIRect? OwnRow
    {
        get
        {
            if (pinnedRow.Object.Active)
                return pinnedRow.Rect;
            return list.VisibleCells.FirstOrDefault(cell => cell.CellIndex == pinnedRow.RowIndex)?.Rect;
        }
    }

    /// <param name="isSelf">Finds the player's own row. If there is none, no row is pinned to the bottom.</param>
    /// <param name="scrollPosition">Scroll position, from 0 for the top to 1 for the bottom.</param>
    public void Show(IReadOnlyCollection<TItem> rows, Predicate<TItem> isSelf, double scrollPosition = 0)
    {
        items.Clear();
        items.AddRange(rows);
        var ownIndex = items.FindIndex(isSelf);
        if (ownIndex >= 0)
            pinnedRow.Show(items[ownIndex], ownIndex);
        else
            pinnedRow.Hide();
        list.Reload(scrollPosition);
    }

    /// <summary>Scrolls to the player's own row, if there is one.</summary>
    public void ScrollToOwnRow()
    {
        if (HasOwnRow)
            list.ScrollToCell(pinnedRow.RowIndex);
    }

    /// <summary>Animates a climb in the ranking: the row rises to its new place, and the overtaken rows move down.</summary>
    /// <param name="rowIndex">Index of the row after the climb.</param>
    /// <param name="gainedPlaces">Number of places gained.</param>
    public void AnimateClimb(int rowIndex, int gainedPlaces)
    {
        const int maxAnimatedPlaces = 4;
        list.ScrollToCell(rowIndex, align: 0.4f);
        var animatedPlaces = Math.Min(gainedPlaces, maxAnimatedPlaces);
        foreach (var row in list.VisibleCells.OfType<RankedRow<TItem>>())
        {
            var height = row.Rect.Height + list.Spacing;
            var rowsBelow = row.CellIndex - rowIndex;
            if (rowsBelow == 0)
            {
                // This row starts below the overtaken ones, and must cover them. Draw it last.
                row.Object.SiblingIndex = row.Object.Parent!.Children.Count - 1;
                MoveToPlace(row.Card, startY: -animatedPlaces * height);
            }
            else if (rowsBelow > 0 && rowsBelow <= animatedPlaces)
                MoveToPlace(row.Card, startY: height);
        }
    }

    /// <summary>Moves the content of a row from another height to its place in the row.</summary>
    private static void MoveToPlace(UIRect card, float startY)
    {
        card.MoveAnchoredYTo(0, seconds: 1).From(startY).SetDelay(0.5f).SetEase(Ease.InOutSine).SetTarget(card);
        // The animation only starts in the next frame. Set the position now, otherwise the card would flash up at its place.
        card.AnchoredPosition = new(0, startY);
    }
}
