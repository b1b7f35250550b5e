using System.Numerics;

namespace Morvane.Engine;

/// <summary>Data source of a <see cref="ListView"/>. Cells may have different sizes and templates.</summary>
public interface IListSource
{
    /// <summary>Number of cells. Read once per reload, when <see cref="ListView.Cells"/> still contains the old cells.</summary>
    int Count { get; }

    /// <summary>Height of a cell; in a horizontal list, its width.</summary>
    float SizeOf(int index);

    /// <summary>Returns the cell for an index, filled with its data. Create or reuse it by <see cref="ListView.Take{T}()"/>.</summary>
    ListCell CellOf(int index, ListView list);
}

/// <summary>Base class of the cells of a <see cref="ListView"/>. Subclasses create their parts in OnCreated.</summary>
public abstract class ListCell : Behaviour
{
    /// <summary>The list that created the cell. Code that creates a cell itself, to show it beside a list, must set this.</summary>
    public ListView List { get; set; } = null!;

    /// <summary>Index of the cell in the source.</summary>
    public int Index { get; internal set; } = -1;
    internal (Type, string) Template { get; set; }

    /// <summary>Updates the cell after its data has changed; see <see cref="ListView.Refresh"/>.</summary>
    public virtual void Refresh() { }
}

/// <summary>A scroll view for any number of cells. Only cells in view exist, and their objects are reused.</summary>
public sealed class ListView : ScrollView
{
    private readonly List<ListCell> _cells = [];
    private readonly Dictionary<(Type, string), Stack<ListCell>> _bins = [];
    private double[] _starts = [0];
    private int _count, _current;
    private double _place;
    private bool _showing, _stale, _unread;

    /// <summary>Data source. Only read when cells or the list's length are needed, because the list may get its size later.</summary>
    public IListSource? Source { get; set => Change(ref field, value); }
    public float Spacing { get; set => Change(ref field, value); }

    /// <summary>Empty space in units before the first cell, and after the last one.</summary>
    public float Before { get; set => Change(ref field, value); }
    public float After { get; set => Change(ref field, value); }

    private void Change<T>(ref T field, T value)
    {
        // Some screens set the same value whenever the window is resized. Don't reload all cells then.
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        _unread = true;
        (Object as UIRect)?.MarkLayout();
    }

    /// <summary>The cells in view, first to last, each with its index.</summary>
    public IReadOnlyList<ListCell> Cells
    {
        get
        {
            App.Layouts.Settle();
            return _cells;
        }
    }

    /// <summary>Raised when the cells in view have changed.</summary>
    public event Action? CellsChanged;

    protected override double Length
    {
        get
        {
            App.Layouts.Settle();
            return _count == 0 ? 0 : Before + _starts[_count] - Spacing + After;
        }
    }

    protected override double Place
    {
        get => _place;
        set
        {
            _place = value;
            ShowCells();
        }
    }

    /// <summary>Reads everything from the source again.</summary>
    /// <param name="progress">Scroll position afterwards, from 0 to 1. Null keeps the current one.</param>
    public void Reload(double? progress = null)
    {
        _unread = false;
        var count = _count;
        _count = Source?.Count ?? 0;
        // Another row may be under the pointer now. If the player has just double-clicked, the second press must not reach that row.
        if (_count != count)
            App.Pointer.Renew(Object);
        if (_starts.Length <= _count)
            _starts = new double[Math.Max(_count + 1, _starts.Length * 2)];
        for (var i = 0; i < _count; i++)
            _starts[i + 1] = _starts[i] + Source!.SizeOf(i) + Spacing;
        for (var i = _cells.Count - 1; i >= 0; i--)
            PutAway(i);
        if (progress is { } part)
            Progress = part;
        else
            base.Arrange();
        ShowCells();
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
    public void JumpTo(int index, float align = 0, float seconds = 0)
    {
        App.Layouts.Settle();
        if (_count == 0)
            return;
        index = Math.Clamp(index, 0, _count - 1);
        var offset = Before + _starts[index] - align * (ViewLength - SizeOf(index));
        if (seconds > 0)
            ScrollTo(offset, seconds);
        else
            Offset = offset;
    }

    /// <summary>Returns a new or reused cell, to be filled with data by <see cref="IListSource.CellOf"/>.</summary>
    public T Take<T>() where T : ListCell, new() => Take("", static () => new T());

    /// <param name="template">Distinguishes cells of one class that are created differently.</param>
    public T Take<T>(string template, Func<T> make) where T : ListCell
    {
        var key = (typeof(T), template);
        if (_bins.TryGetValue(key, out var bin) && bin.TryPop(out var used))
        {
            used.Index = _current;
            PutInPlace(used);
            used.Object.Active = true;
            return (T)used;
        }
        var rect = Content.AddRect(typeof(T).Name);
        rect.AnchorMin = Horizontal ? Vector2.Zero : new Vector2(0, 1);
        rect.AnchorMax = Horizontal ? new Vector2(0, 1) : Vector2.One;
        var cell = make();
        (cell.List, cell.Index, cell.Template) = (this, _current, key);
        PutInPlace(rect, _current);
        return rect.Add(cell);
    }

    public override void Arrange()
    {
        if (_unread)
            Reload();
        else
        {
            base.Arrange();
            ShowCells();
        }
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        // Scrolling moves the cells instead of the content. In a very long list, a float would be too imprecise for the position of the content.
        Content.Stretch();
    }

    private float SizeOf(int index) => (float)(_starts[index + 1] - _starts[index]) - Spacing;

    private void ShowCells()
    {
        // Filling a cell or raising CellsChanged may scroll or resize the list, which calls this method again. The first call then repeats its work.
        _stale = true;
        if (_showing)
            return;
        _showing = true;
        try
        {
            for (var tries = 0; _stale && tries < 10; tries++)
            {
                _stale = false;
                if (ExchangeCells())
                    CellsChanged?.Invoke();
            }
        }
        finally
        {
            _showing = false;
        }
    }

    private bool ExchangeCells()
    {
        var (first, last) = (FirstAfter(_place), FirstAfter(_place + ViewLength));
        if (last < _count && Before + _starts[last] < _place + ViewLength)
            last++;
        var changed = false;
        for (var i = _cells.Count - 1; i >= 0; i--)
            if (_cells[i].Index < first || _cells[i].Index >= last)
            {
                PutAway(i);
                changed = true;
            }
            else
                PutInPlace(_cells[i]);
        for (var index = first; index < last; index++)
        {
            var at = index - first;
            if (at < _cells.Count && _cells[at].Index == index)
                continue;
            _current = index;
            var cell = Source!.CellOf(index, this);
            _cells.Insert(Math.Min(at, _cells.Count), cell);
            changed = true;
            if (!_stale)
                continue;
            PutAway(_cells.IndexOf(cell));
            break;
        }
        // Each row must cover the one above it, whichever was created first.
        for (var i = 0; changed && i < _cells.Count; i++)
            if (Content.ChildList[i] != _cells[i].Object)
                _cells[i].Object.SiblingIndex = i;
        return changed;
    }

    /// <summary>Index of the first cell that ends after a point of the content.</summary>
    private int FirstAfter(double point)
    {
        var at = Array.BinarySearch(_starts, 0, _count + 1, point - Before + Spacing);
        return Math.Clamp(at >= 0 ? at : ~at - 1, 0, _count);
    }

    private void PutAway(int at)
    {
        var cell = _cells[at];
        _cells.RemoveAt(at);
        if (!cell.IsAlive())
            return;
        if (!_bins.TryGetValue(cell.Template, out var bin))
            _bins[cell.Template] = bin = [];
        bin.Push(cell);
        cell.Object.Active = false;
    }

    private void PutInPlace(ListCell cell) => PutInPlace(cell.Rect, cell.Index);

    private void PutInPlace(UIRect rect, int index)
    {
        var size = SizeOf(index);
        var middle = (float)(Before + _starts[index] + size / 2 - _place);
        rect.SizeDelta = Horizontal ? new Vector2(size, 0) : new Vector2(0, size);
        rect.AnchoredPosition = Horizontal ? new Vector2(middle, 0) : new Vector2(0, -middle);
    }
}
