namespace Morvane.Game;

/// <summary>A ranking. While the player's own row is out of view, it is repeated at the bottom of the list.</summary>
public sealed class RankingList<TItem, TRow>(ListView list, List<TItem> items, PinnedRow<TItem, TRow> pinned) : Behaviour
    where TRow : ListRow<TItem>, new()
{
    public ListView List => list;

    /// <summary>The player's own row, as it is visible now: in the list, or repeated at the bottom.</summary>
    public UIRect? OwnRow => pinned.Object.Active ? pinned.Rect : list.Cells.FirstOrDefault(cell => cell.Index == pinned.Index)?.Rect;

    /// <param name="isSelf">Finds the player's own row. If there is none, no row is repeated at the bottom.</param>
    /// <param name="progress">Scroll position, from 0 for the top to 1 for the bottom.</param>
    public void Show(IReadOnlyCollection<TItem> rows, Predicate<TItem> isSelf, double progress = 0)
    {
        items.Clear();
        items.AddRange(rows);
        var own = items.FindIndex(isSelf);
        if (own >= 0)
            pinned.Show(items[own], own);
        else
            pinned.Hide();
        list.Reload(progress);
    }

    public bool HasOwnRow => pinned.Index >= 0;

    /// <summary>Scrolls to the player's own row, if there is one.</summary>
    public void BeginWithOwnRow()
    {
        if (HasOwnRow)
            list.JumpTo(pinned.Index);
    }

    /// <summary>Animates a climb in the ranking: the row rises to its new place, and the overtaken rows move down.</summary>
    /// <param name="index">Index of the row after the climb.</param>
    /// <param name="places">Number of places gained.</param>
    public void Climb(int index, int places)
    {
        const float seconds = 1, most = 4;
        list.JumpTo(index, align: 0.4f);
        var way = MathF.Min(places, most);
        foreach (var cell in list.Cells)
            if (cell is RankedRow<TItem> { Card: var card } row && cell.Index - index is >= 0 and var below && below <= way)
            {
                var height = row.Rect.Height + list.Spacing;
                // Lower rows are drawn over higher ones, so bring the rising row to the front.
                if (below == 0)
                    row.Object.SiblingIndex = row.Object.Parent!.Children.Count - 1;
                card.MoveAnchoredYTo(0, seconds).From(below == 0 ? -way * height : height).Delay(0.5f).Ease(Ease.InOutSine).On(card);
                card.AnchoredPosition = new(0, below == 0 ? -way * height : height);
            }
    }
}
