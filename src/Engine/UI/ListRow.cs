namespace Morvane.Engine;

/// <summary>Base class of list rows that show an item. Subclasses add their parts in OnCreated.</summary>
/// <seealso cref="UIBuilder.AddList{TItem,TRow}"/>
public abstract class ListRow<TItem> : ListCell
{
    public abstract void Show(TItem item);

    public sealed override void Refresh() => Show(((ItemSource<TItem>)List.Source!).Items[CellIndex]);
}

/// <summary>Data source for a list whose rows all have the same type and height.</summary>
internal sealed class ItemSource<TItem>(IReadOnlyList<TItem> items, float rowHeight, Func<ListView, ListRow<TItem>> getRow) : IListSource
{
    public IReadOnlyList<TItem> Items => items;
    public int CellCount => items.Count;
    public float GetCellSize(int index) => rowHeight;

    public ListCell GetCell(int index, ListView list)
    {
        var row = getRow(list);
        // Items may have been removed since the list was last reloaded.
        if (index < items.Count)
            row.Show(items[index]);
        return row;
    }
}
