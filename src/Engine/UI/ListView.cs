using System.Numerics;

namespace Morvane.Engine;

/// <summary>What a <see cref="ListView"/> shows. Its cells may have different sizes and come from different templates.</summary>
public interface IListSource
{
    /// <summary>Asked once for each reload. Until the answer, <see cref="ListView.Cells"/> are those of before.</summary>
    int Count { get; }

    /// <summary>Height of a cell; in a horizontal list, its width.</summary>
    float SizeOf(int index);

    /// <summary>A filled cell: take one with <see cref="ListView.Take{T}()"/>.</summary>
    ListCell CellOf(int index, ListView list);
}

/// <summary>A row of a <see cref="ListView"/>: a template is a class of its own that builds its parts in OnCreated.</summary>
public abstract class ListCell : Behaviour
{
    /// <summary>The one that has made it. Whoever makes a row himself, to stand beside a list, tells it which.</summary>
    public ListView List { get; set; } = null!;

    /// <summary>Which of the source's cells it shows.</summary>
    public int Index { get; internal set; } = -1;
    internal (Type, string) Template { get; set; }

    /// <summary>Shows its data anew; see <see cref="ListView.Refresh"/>.</summary>
    public virtual void Refresh() { }
}

/// <summary>A scroll view for any number of cells, of which only those in view exist; the others' objects are used again.</summary>
public sealed class ListView : ScrollView
{
    private readonly List<ListCell> _cells = [];
    private readonly Dictionary<(Type, string), Stack<ListCell>> _bins = [];
    private double[] _starts = [0];
    private int _count, _current;
    private double _place;
    private bool _showing, _stale, _unread;

    /// <summary>Read as soon as the list's cells or its length matter: a list may get its size after its source.</summary>
    public IListSource? Source { get; set => Change(ref field, value); }
    public float Spacing { get; set => Change(ref field, value); }

    /// <summary>Free room before the first cell and after the last.</summary>
    public float Before { get; set => Change(ref field, value); }
    public float After { get; set => Change(ref field, value); }

    private void Change<T>(ref T field, T value)
    {
        // Whoever lays a page out for every size of the window should not bring all cells anew.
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

    /// <summary>Other cells are in view than before.</summary>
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

    /// <summary>Asks the source for everything again.</summary>
    /// <param name="progress">Where to stand then, from 0 to 1; where it stands now if not given.</param>
    public void Reload(double? progress = null)
    {
        _unread = false;
        var count = _count;
        _count = Source?.Count ?? 0;
        // What stood where the player has clicked is gone, or another row has come there.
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

    /// <summary>Has the cells in view show their data anew.</summary>
    public void Refresh()
    {
        foreach (var cell in _cells.ToArray())
            cell.Refresh();
    }

    /// <summary>Brings a cell into view.</summary>
    /// <param name="align">Where: 0 at the start of the view, 0.5 in its middle, 1 at its end.</param>
    /// <param name="seconds">0: at once.</param>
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

    /// <summary>A cell of this kind to fill, used or new. For <see cref="IListSource.CellOf"/>.</summary>
    public T Take<T>() where T : ListCell, new() => Take("", static () => new T());

    /// <param name="template">Cells of one class that are made differently go by different names.</param>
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
        // The cells move, not their frame: in a very long list its place would be too coarse a number.
        Content.Stretch();
    }

    private float SizeOf(int index) => (float)(_starts[index + 1] - _starts[index]) - Spacing;

    private void ShowCells()
    {
        // Filling a cell or telling of the change may scroll the list or change its size.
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
        // Lower rows lie on higher ones, whichever of them was made first.
        for (var i = 0; changed && i < _cells.Count; i++)
            if (Content.ChildList[i] != _cells[i].Object)
                _cells[i].Object.SiblingIndex = i;
        return changed;
    }

    /// <summary>The first cell that ends after a point of the content.</summary>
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
