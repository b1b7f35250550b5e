using System.Numerics;

namespace Morvane.Engine;

/// <summary>Places children in rows of equal cells, from left to right. An incomplete last row follows <see cref="Arranger.Align"/>.</summary>
public sealed class Grid : Arranger
{
    /// <summary>Number of columns. 0 means as many as fit the width.</summary>
    public int ColumnCount { get; set => SetField(ref field, value); }

    /// <summary>Size of each cell. A width of 0 means the width of the widest child, a height of 0 the height of the tallest.</summary>
    public Vector2 CellSize { get; set => SetField(ref field, value); }
    public Vector2 Spacing { get; set => SetField(ref field, value); }

    /// <summary>Whether children fill their cells.</summary>
    public bool Stretch { get; set => SetField(ref field, value); }

    public override Vector2 NeededSize
    {
        get
        {
            var (count, cellSize) = MeasureCells();
            var columns = GetColumnCount(Rect.Size.X - Padding.Size.X, cellSize);
            return GetTotalSize(Math.Min(count, columns), (count + columns - 1) / columns, cellSize) + Padding.Size;
        }
    }

    protected override void Arrange(Vector2 availableSize)
    {
        var (count, cellSize) = MeasureCells();
        var columns = GetColumnCount(availableSize.X, cellSize);
        var alignment = Align.ToRelativePosition();
        var top = (availableSize.Y - GetTotalSize(columns, (count + columns - 1) / columns, cellSize).Y) * alignment.Y;
        var index = 0;
        foreach (var child in Rect.ChildList)
            if (IsArranged(child))
            {
                var rect = (UIRect)child;
                var row = index / columns;
                var column = index % columns;
                var inRow = Math.Min(columns, count - row * columns);
                var left = (availableSize.X - GetTotalSize(inRow, 1, cellSize).X) * alignment.X;
                var size = Stretch ? cellSize : rect.Size;
                PlaceChild(rect, new Vector2(left, top) + new Vector2(column, row) * (cellSize + Spacing) + (cellSize - size) / 2, size);
                index++;
            }
    }

    private (int Count, Vector2 CellSize) MeasureCells()
    {
        var count = 0;
        var largest = Vector2.Zero;
        foreach (var child in Rect.ChildList)
            if (IsArranged(child))
            {
                largest = Vector2.Max(largest, ((UIRect)child).Size);
                count++;
            }
        return (count, new Vector2(CellSize.X > 0 ? CellSize.X : largest.X, CellSize.Y > 0 ? CellSize.Y : largest.Y));
    }

    private int GetColumnCount(float width, Vector2 cellSize) =>
        ColumnCount > 0 ? ColumnCount : Math.Max((int)((width + Spacing.X + 0.01f) / Math.Max(cellSize.X + Spacing.X, 1)), 1);

    private Vector2 GetTotalSize(int columns, int rows, Vector2 cellSize) =>
        Vector2.Max(new Vector2(columns, rows) * (cellSize + Spacing) - Spacing, Vector2.Zero);
}
