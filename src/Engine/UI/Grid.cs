using System.Numerics;

namespace Morvane.Engine;

/// <summary>Places children in rows of equal cells, from left to right. An incomplete last row follows <see cref="Arranger.Align"/>.</summary>
public sealed class Grid : Arranger
{
    /// <summary>Number of columns. 0 means as many as fit the width.</summary>
    public int Columns { get; set => SetField(ref field, value); }

    /// <summary>Size of each cell. If the width or height is 0, that of the largest child is used.</summary>
    public Vector2 CellSize { get; set => SetField(ref field, value); }
    public Vector2 Spacing { get; set => SetField(ref field, value); }

    /// <summary>Whether children fill their cells.</summary>
    public bool Stretch { get; set => SetField(ref field, value); }

    public override Vector2 NeededSize
    {
        get
        {
            var (count, cell) = MeasureCells();
            var columns = GetColumnCount(Rect.Size.X - Padding.Size.X, cell);
            return GetTotalSize(Math.Min(count, columns), (count + columns - 1) / columns, cell) + Padding.Size;
        }
    }

    protected override void Arrange(Vector2 availableSize)
    {
        var (count, cell) = MeasureCells();
        var columns = GetColumnCount(availableSize.X, cell);
        var part = Align.ToFractions();
        var top = (availableSize.Y - GetTotalSize(columns, (count + columns - 1) / columns, cell).Y) * part.Y;
        var index = 0;
        foreach (var child in Rect.ChildList)
            if (IsArranged(child))
            {
                var rect = (UIRect)child;
                var (row, column) = (index / columns, index % columns);
                var inRow = Math.Min(columns, count - row * columns);
                var left = (availableSize.X - GetTotalSize(inRow, 1, cell).X) * part.X;
                var size = Stretch ? cell : rect.Size;
                PlaceChild(rect, new Vector2(left, top) + new Vector2(column, row) * (cell + Spacing) + (cell - size) / 2, size);
                index++;
            }
    }

    private (int Count, Vector2 Cell) MeasureCells()
    {
        var (count, largest) = (0, Vector2.Zero);
        foreach (var child in Rect.ChildList)
            if (IsArranged(child))
            {
                largest = Vector2.Max(largest, ((UIRect)child).Size);
                count++;
            }
        return (count, new Vector2(CellSize.X > 0 ? CellSize.X : largest.X, CellSize.Y > 0 ? CellSize.Y : largest.Y));
    }

    private int GetColumnCount(float width, Vector2 cell) =>
        Columns > 0 ? Columns : Math.Max((int)((width + Spacing.X + 0.01f) / Math.Max(cell.X + Spacing.X, 1)), 1);

    private Vector2 GetTotalSize(int columns, int rows, Vector2 cell) =>
        Vector2.Max(new Vector2(columns, rows) * (cell + Spacing) - Spacing, Vector2.Zero);
}
