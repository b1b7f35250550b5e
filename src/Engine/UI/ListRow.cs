namespace Morvane.Engine;

/// <summary>A row that shows one item; see <see cref="Build.AddList{TItem,TRow}"/>. It builds its parts in OnCreated.</summary>
public abstract class ListRow<TItem> : ListCell
{
    public abstract void Show(TItem item);

    public sealed override void Refresh() => Show(((ItemSource<TItem>)List.Source!).Items[Index]);
}

/// <summary>Items that are shown by rows of one kind and height.</summary>
internal sealed class ItemSource<TItem>(IReadOnlyList<TItem> items, float height, Func<ListView, ListRow<TItem>> take) : IListSource
{
    public IReadOnlyList<TItem> Items => items;
    public int Count => items.Count;
    public float SizeOf(int index) => height;

    public ListCell CellOf(int index, ListView list)
    {
        var row = take(list);
        // Some may be gone already, and the list is told of it a moment later.
        if (index < items.Count)
            row.Show(items[index]);
        return row;
    }
}
