namespace Morvane.Game;

/// <summary>Players in their order. The own row never goes out of sight: where it can't be seen, it is repeated at the lower edge.</summary>
public sealed class RankingList<TItem, TRow>(ListView list, List<TItem> items, PinnedRow<TItem, TRow> pinned) : Behaviour
    where TRow : ListRow<TItem>, new()
{
    public ListView List => list;

    /// <summary>Where the player's own row can be seen now.</summary>
    public UIRect? OwnRow => pinned.Object.Active ? pinned.Rect : list.Cells.FirstOrDefault(cell => cell.Index == pinned.Index)?.Rect;

    /// <param name="isSelf">Finds the player; without him no row is repeated.</param>
    /// <param name="progress">Where the list stands then, from 0 to 1.</param>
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

    /// <summary>Begins with the player's own row, if there is one, or as near to it as the list's end lets it.</summary>
    public void BeginWithOwnRow()
    {
        if (HasOwnRow)
            list.JumpTo(pinned.Index);
    }

    /// <summary>Shows how somebody got to his place: his row rises to it, and those whom he has overtaken make room.</summary>
    /// <param name="index">Where he stands now.</param>
    /// <param name="places">How many he has gained.</param>
    public void Climb(int index, int places)
    {
        const float seconds = 1, most = 4;
        list.JumpTo(index, align: 0.4f);
        var way = MathF.Min(places, most);
        foreach (var cell in list.Cells)
            if (cell is RankedRow<TItem> { Card: var card } row && cell.Index - index is >= 0 and var below && below <= way)
            {
                var height = row.Rect.Height + list.Spacing;
                // Lower rows lie on higher ones; he passes over them.
                if (below == 0)
                    row.Object.SiblingIndex = row.Object.Parent!.Children.Count - 1;
                card.MoveAnchoredYTo(0, seconds).From(below == 0 ? -way * height : height).Delay(0.5f).Ease(Ease.InOutSine).On(card);
                card.AnchoredPosition = new(0, below == 0 ? -way * height : height);
            }
    }
}
