using System.Numerics;

namespace Morvane.Engine;

/// <summary>Data source of a <see cref="ListView"/>. Cells may have different sizes and templates.</summary>
public interface IListSource
{
    /// <summary>Number of cells. Read once per reload, when <see cref="ListView.VisibleCells"/> still contains the old cells.</summary>
    int CellCount { get; }

    /// <summary>Height of a cell; in a horizontal list, its width.</summary>
    float GetCellSize(int index);

    /// <summary>Returns the cell for an index, filled with its data. Create or reuse it with <see cref="ListView.GetCell{T}()"/>.</summary>
    ListCell GetCell(int index, ListView list);
}

/// <summary>Base class of the cells of a <see cref="ListView"/>. Subclasses create their parts in OnCreated.</summary>
public abstract class ListCell : Behaviour
{
    /// <summary>The list that created the cell. Code that creates a cell itself, to show it beside a list, must set this property.</summary>
    public ListView List { get; set; } = null!;

    /// <summary>Index of the cell in the list's <see cref="ListView.Source"/>.</summary>
    public int CellIndex { get; internal set; } = -1;

    /// <summary>Class and template name of the cell. A cell is only reused in place of cells with the same key.</summary>
    internal (Type, string) PoolKey { get; set; }

    /// <summary>Updates the cell after its data has changed; see <see cref="ListView.Refresh"/>.</summary>
    public virtual void Refresh() { }
}

/// <summary>A scroll view for any number of cells. Only cells in view exist, and their objects are reused.</summary>
public sealed class ListView : ScrollView
{
    private readonly List<ListCell> _cells = [];
    private readonly Dictionary<(Type, string), Stack<ListCell>> _recycledCells = [];

    /// <summary>Distance of each cell from the first one, in design units. The value after the last cell is where a further cell would start.</summary>
    private double[] _cellStarts = [0];
    private int _cellCount, _requestedCellIndex;

    /// <summary>Scroll position in design units. Overscrolling moves it beyond the ends of the content.</summary>
    private double _unclampedOffset;
    private bool _isUpdatingCells;

    /// <summary>Whether the cells in view must be updated, e.g. because the list was scrolled or resized.</summary>
    private bool _mustUpdateCells;

    /// <summary>Whether everything must be read from <see cref="Source"/> again.</summary>
    private bool _mustReloadSource;

    /// <summary>Data source. Read at the next layout, because the list may not have its size yet when this property is set.</summary>
    public IListSource? Source { get; set => SetField(ref field, value); }
    public float Spacing { get; set => SetField(ref field, value); }

    /// <summary>Empty space in design units before the first cell.</summary>
    public float SpaceBefore { get; set => SetField(ref field, value); }

    /// <summary>Empty space in design units after the last cell.</summary>
    public float SpaceAfter { get; set => SetField(ref field, value); }

    private void SetField<T>(ref T field, T value)
    {
        // Some screens set the same value whenever the window is resized. Don't reload all cells then.
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        _mustReloadSource = true;
        (Object as UIRect)?.InvalidateLayout();
    }

    /// <summary>The cells in view, in the order of the source.</summary>
    public IReadOnlyList<ListCell> VisibleCells
    {
        get
        {
            App.LayoutQueue.ArrangeAll();
            return _cells;
        }
    }

    /// <summary>Raised when the cells in view have changed.</summary>
    public event Action? VisibleCellsChanged;

    protected override double ContentLength
    {
        get
        {
            App.LayoutQueue.ArrangeAll();
            return _cellCount == 0 ? 0 : SpaceBefore + _cellStarts[_cellCount] - Spacing + SpaceAfter;
        }
    }

    protected override double UnclampedOffset
    {
        get => _unclampedOffset;
        set
        {
            _unclampedOffset = value;
            UpdateCells();
        }
    }

    /// <summary>Reads everything from the source again.</summary>
    /// <param name="scrollProgress">Scroll position afterwards, from 0 to 1. Null keeps the current one.</param>
    public void Reload(double? scrollProgress = null)
    {
        _mustReloadSource = false;
        var count = _cellCount;
        _cellCount = Source?.CellCount ?? 0;
        // Another row may be under the pointer now. If the player is double-clicking, the second press must not reach that row.
        if (_cellCount != count)
            App.Pointer.IgnoreSecondClickOn(Object);
        if (_cellStarts.Length <= _cellCount)
            _cellStarts = new double[Math.Max(_cellCount + 1, _cellStarts.Length * 2)];
        for (var i = 0; i < _cellCount; i++)
            _cellStarts[i + 1] = _cellStarts[i] + Source!.GetCellSize(i) + Spacing;
        for (var i = _cells.Count - 1; i >= 0; i--)
            RecycleCell(i);
        if (scrollProgress is { } part)
            Progress = part;
        else
            base.Arrange();
        UpdateCells();
    }

    /// <summary>Updates the cells in view after their data has changed.</summary>
    public void Refresh()
    {
        foreach (var cell in _cells.ToArray())
            cell.Refresh();
    }

    /// <summary>Scrolls to a cell.</summary>
    /// <param name="align">Position of the cell in the view: 0 is the start, 0.5 the middle, 1 the end.</param>
    /// <param name="seconds">Duration of the scrolling. 0 jumps to the cell at once.</param>
    public void ScrollToCell(int index, float align = 0, float seconds = 0)
    {
        App.LayoutQueue.ArrangeAll();
        if (_cellCount == 0)
            return;
        index = Math.Clamp(index, 0, _cellCount - 1);
        var offset = SpaceBefore + _cellStarts[index] - align * (ViewLength - GetCellSize(index));
        if (seconds > 0)
            ScrollTo(offset, seconds);
        else
            Offset = offset;
    }

    /// <summary>Returns a new or reused cell, to be filled with data by <see cref="IListSource.GetCell"/>.</summary>
    public T GetCell<T>() where T : ListCell, new() => GetCell("", static () => new T());

    /// <param name="template">Distinguishes cells of one class that are created differently.</param>
    public T GetCell<T>(string template, Func<T> create) where T : ListCell
    {
        var key = (typeof(T), template);
        if (_recycledCells.TryGetValue(key, out var pool) && pool.TryPop(out var recycledCell))
        {
            recycledCell.CellIndex = _requestedCellIndex;
            PlaceCell(recycledCell);
            recycledCell.Object.Active = true;
            return (T)recycledCell;
        }
        var rect = Content.AddRect(typeof(T).Name);
        rect.AnchorMin = IsHorizontal ? Vector2.Zero : new Vector2(0, 1);
        rect.AnchorMax = IsHorizontal ? new Vector2(0, 1) : Vector2.One;
        var cell = create();
        cell.List = this;
        cell.CellIndex = _requestedCellIndex;
        cell.PoolKey = key;
        PlaceCell(rect, _requestedCellIndex);
        return rect.Add(cell);
    }

    public override void Arrange()
    {
        if (_mustReloadSource)
            Reload();
        else
        {
            base.Arrange();
            UpdateCells();
        }
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        // Scrolling moves the cells instead of the content. In a very long list, a float would be too imprecise for the position of the content.
        Content.Stretch();
    }

    private float GetCellSize(int index) => (float)(_cellStarts[index + 1] - _cellStarts[index]) - Spacing;

    private void UpdateCells()
    {
        // Filling a cell or raising VisibleCellsChanged may scroll or resize the list, which calls this method again. The outer call then starts
        // over.
        _mustUpdateCells = true;
        if (_isUpdatingCells)
            return;
        _isUpdatingCells = true;
        try
        {
            for (var tries = 0; _mustUpdateCells && tries < 10; tries++)
            {
                _mustUpdateCells = false;
                if (UpdateVisibleCells())
                    VisibleCellsChanged?.Invoke();
            }
        }
        finally
        {
            _isUpdatingCells = false;
        }
    }

    private bool UpdateVisibleCells()
    {
        var first = FindCellAfter(_unclampedOffset);
        var last = FindCellAfter(_unclampedOffset + ViewLength);
        if (last < _cellCount && SpaceBefore + _cellStarts[last] < _unclampedOffset + ViewLength)
            last++;
        var changed = false;
        for (var i = _cells.Count - 1; i >= 0; i--)
            if (_cells[i].CellIndex < first || _cells[i].CellIndex >= last)
            {
                RecycleCell(i);
                changed = true;
            }
            else
                PlaceCell(_cells[i]);
        for (var index = first; index < last; index++)
        {
            var at = index - first;
            if (at < _cells.Count && _cells[at].CellIndex == index)
                continue;
            _requestedCellIndex = index;
            var cell = Source!.GetCell(index, this);
            _cells.Insert(Math.Min(at, _cells.Count), cell);
            changed = true;
            if (!_mustUpdateCells)
                continue;
            RecycleCell(_cells.IndexOf(cell));
            break;
        }
        // Each row must cover the one above it, whichever was created first.
        for (var i = 0; changed && i < _cells.Count; i++)
            if (Content.ChildList[i] != _cells[i].Object)
                _cells[i].Object.SiblingIndex = i;
        return changed;
    }

    /// <summary>Returns the index of the first cell that ends after a scroll position.</summary>
    private int FindCellAfter(double offset)
    {
        var at = Array.BinarySearch(_cellStarts, 0, _cellCount + 1, offset - SpaceBefore + Spacing);
        return Math.Clamp(at >= 0 ? at : ~at - 1, 0, _cellCount);
    }

    private void RecycleCell(int index)
    {
        var cell = _cells[index];
        _cells.RemoveAt(index);
        if (!cell.IsAlive())
            return;
        if (!_recycledCells.TryGetValue(cell.PoolKey, out var pool))
            _recycledCells[cell.PoolKey] = pool = [];
        pool.Push(cell);
        cell.Object.Active = false;
    }

    private void PlaceCell(ListCell cell) => PlaceCell(cell.Rect, cell.CellIndex);

    private void PlaceCell(UIRect rect, int index)
    {
        var size = GetCellSize(index);
        var middle = (float)(SpaceBefore + _cellStarts[index] + size / 2 - _unclampedOffset);
        rect.SizeDelta = IsHorizontal ? new Vector2(size, 0) : new Vector2(0, size);
        rect.AnchoredPosition = IsHorizontal ? new Vector2(middle, 0) : new Vector2(0, -middle);
    }
}
