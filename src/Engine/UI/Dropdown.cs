/*
 * Shows the chosen option in a label and, when tapped, builds a menu over the outermost canvas.
 * The control is itself the source of the menu's list, so rows read the options, colours and
 * selection straight from it. Tapping a row closes the menu, stores the index and raises the
 * event. The menu exists only while open, and its field doubles as the open flag.
 */
using System.Numerics;

namespace Morvane.Engine;

/// <summary>A dropdown list. Shows the chosen option. A tap opens a menu with all options.</summary>
public sealed class Dropdown : Control, IListSource
{
    private int _selectedIndex;
    private UIRect? _menu;

    public IReadOnlyList<string> Options
    {
        get;
        set
        {
            field = value;
            // Clamps the old index to the new options and rewrites the label, without raising the
            // event: index 4 with three options becomes 2.
            SelectedIndex = _selectedIndex;
        }
    } = [];

    /// <summary>Index of the chosen option. Setting it doesn't raise <see cref="SelectionChanged"/>.</summary>
    public int SelectedIndex
    {
        get => _selectedIndex;
        set
        {
            _selectedIndex = Math.Clamp(value, 0, Math.Max(Options.Count - 1, 0));
            Label?.Text = Options.Count > 0 ? Markup.Escape(Options[_selectedIndex]) : "";
        }
    }

    /// <summary>Label that shows the chosen text. The menu uses the same text style.</summary>
    public Label? Label { get; set; }
    public Color MenuColor { get; set; } = Color.White;
    public Color SelectedOptionColor { get; set; } = Color.FromHex("#D5E9F5");
    public event Action<int>? SelectionChanged;
    public bool IsOpen => _menu is not null;

    protected override void OnTapped() => Open();

    public void Open()
    {
        if (IsOpen || Options.Count == 0 || OutermostCanvas is not { } canvas)
            return;
        App.AddBackHandler(Close);
        _menu = canvas.AddRect("Menu").Fill();
        _menu.Add(new TouchArea());
        // Fills the canvas behind the box, so a tap outside the options closes the menu. Without
        // ControlFeedback.None, a press would tint and scale the whole menu, because the box is
        // its child.
        _menu.Add(new Button { ControlFeedback = ControlFeedback.None }).Tapped += Close;
        // Open the menu below the field, or above it if there isn't enough room below.
        var lower = canvas.WorldToLocal(Rect.WorldBounds.Min);
        var upper = canvas.WorldToLocal(Rect.WorldBounds.Max);
        var below = lower.Y - canvas.Bounds.Min.Y;
        var above = canvas.Bounds.Max.Y - upper.Y;
        var height = Math.Min(Options.Count * Rect.Height, Math.Max(below, above));
        // Distance from the canvas top to the box. With 300 below, 600 above and five rows of 100,
        // the height is 500, which doesn't fit below, so top is 600 - 500 = 100 and the box ends
        // at the field's upper edge.
        var top = below >= height ? canvas.Bounds.Max.Y - lower.Y : above - height;
        var box = _menu.AddBox(MenuColor, 24).At(lower.X - canvas.Bounds.Min.X, top, upper.X - lower.X, height);
        box.Shadow = new Shadow(Color.Black.WithAlpha(0.3f), new Vector2(0, -8), 24);
        box.AddList(this).Fill().ScrollToCell(_selectedIndex, 0.5f);
    }

    public void Close()
    {
        if (_menu is null)
            return;
        App.RemoveBackHandler(Close);
        _menu.Destroy();
        _menu = null;
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        // The menu hangs under the canvas, not under this control, so it must be removed
        // explicitly.
        Close();
    }

    private UICanvas? OutermostCanvas
    {
        get
        {
            UICanvas? canvas = null;
            // Keeps overwriting the result on the way up, so the last canvas found is the
            // outermost.
            for (var at = Object; at is not null; at = at.Parent)
                canvas = at as UICanvas ?? canvas;
            return canvas;
        }
    }

    private void Select(int index)
    {
        // Closes even if the choice is unchanged, and before handlers run, so they see IsOpen as
        // false.
        Close();
        if (index == _selectedIndex)
            return;
        SelectedIndex = index;
        SelectionChanged?.Invoke(index);
    }

    int IListSource.CellCount => Options.Count;
    float IListSource.GetCellSize(int index) => Rect.Height;

    ListCell IListSource.GetCell(int index, ListView list)
    {
        var row = list.GetCell("", () => new Row(this));
        row.Refresh();
        return row;
    }

    private sealed class Row(Dropdown owner) : ListCell
    {
        private Image _background = null!;
        private Label _label = null!;

        protected override void OnCreated()
        {
            _background = Rect.AddBox(owner.MenuColor, 24).Fill();
            // CellIndex is read at the tap, not when the row is created.
            _background.MakeButton(() => owner.Select(CellIndex));
            _label = _background.AddLabel("").Fill(new Edges(30, 0));
            if (owner.Label is not { } model)
                return;
            _label.Style = model.Style;
            _label.Color = model.Color;
            _label.Align = model.Align;
        }

        public override void Refresh()
        {
            _label.Text = Markup.Escape(owner.Options[CellIndex]);
            _background.Color = CellIndex == owner.SelectedIndex ? owner.SelectedOptionColor : owner.MenuColor;
        }
    }
}
