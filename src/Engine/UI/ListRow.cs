namespace Morvane.Engine;

/// <summary>Base class of list rows that show an item. Subclasses add their parts in OnCreated.</summary>
/// <seealso cref="UIBuilder.AddList{TItem,TRow}"/>
public abstract class ListRow<TItem> : ListCell
{
    public abstract void Show(TItem item);

    public sealed override void Refresh() => Show(((ItemSource<TItem>)List.Source!).Items[Index]);
}

/// <summary>Data source for a list whose rows all have the same type and height.</summary>
internal sealed class ItemSource<TItem>(IReadOnlyList<TItem> items, float height, Func<ListView, ListRow<TItem>> getCell) : IListSource
{
    public IReadOnlyList<TItem> Items => items;
    public int Count => items.Count;
    public float GetCellSize(int index) => height;

    public ListCell GetCell(int index, ListView list)
    {
        var row = getCell(list);
        // Items may have been removed since the list was last reloaded.
        if (index < items.Count)
            row.Show(items[index]);
        return row;
    }
}
