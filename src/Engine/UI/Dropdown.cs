using System.Numerics;

namespace Morvane.Engine;

/// <summary>A field that shows one of several texts. A tap opens a menu with all of them.</summary>
public sealed class Dropdown : Control, IListSource
{
    private int _chosen;
    private UIRect? _menu;

    public IReadOnlyList<string> Options
    {
        get;
        set
        {
            field = value;
            Chosen = _chosen;
        }
    } = [];

    /// <summary>Index of the chosen option. Setting it doesn't raise <see cref="Changed"/>.</summary>
    public int Chosen
    {
        get => _chosen;
        set
        {
            _chosen = Math.Clamp(value, 0, Math.Max(Options.Count - 1, 0));
            Label?.Text = Options.Count > 0 ? Markup.Escape(Options[_chosen]) : "";
        }
    }

    /// <summary>Label that shows the chosen text. The menu uses the same text style.</summary>
    public Label? Label { get; set; }
    public Color MenuColor { get; set; } = Color.White;
    public Color ChosenColor { get; set; } = Color.Hex("#D5E9F5");
    public event Action<int>? Changed;
    public bool IsOpen => _menu is not null;

    protected override void Use() => Open();

    public void Open()
    {
        if (IsOpen || Options.Count == 0 || Canvas is not { } canvas)
            return;
        App.TakeBack(Close);
        _menu = canvas.AddRect("Menu").Fill();
        _menu.Add(new TouchArea());
        _menu.Add(new Button { Feel = Feel.None }).Tapped += Close;
        // Open the menu below the field, or above it if there isn't enough room below.
        var (lower, upper) = (canvas.ToLocal(Rect.WorldBounds.Min), canvas.ToLocal(Rect.WorldBounds.Max));
        var (below, above) = (lower.Y - canvas.Bounds.Min.Y, canvas.Bounds.Max.Y - upper.Y);
        var height = Math.Min(Options.Count * Rect.Height, Math.Max(below, above));
        var top = below >= height ? canvas.Bounds.Max.Y - lower.Y : above - height;
        var box = _menu.AddBox(MenuColor, 24).At(lower.X - canvas.Bounds.Min.X, top, upper.X - lower.X, height);
        box.Shadow = new Shadow(Color.Black.WithAlpha(0.3f), new Vector2(0, -8), 24);
        box.AddList(this).Fill().JumpTo(_chosen, 0.5f);
    }

    public void Close()
    {
        if (_menu is null)
            return;
        App.LeaveBack(Close);
        _menu.Destroy();
        _menu = null;
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        Close();
    }

    private UICanvas? Canvas
    {
        get
        {
            UICanvas? canvas = null;
            for (var at = Object; at is not null; at = at.Parent)
                canvas = at as UICanvas ?? canvas;
            return canvas;
        }
    }

    private void Choose(int index)
    {
        Close();
        if (index == _chosen)
            return;
        Chosen = index;
        Changed?.Invoke(index);
    }

    int IListSource.Count => Options.Count;
    float IListSource.SizeOf(int index) => Rect.Height;

    ListCell IListSource.CellOf(int index, ListView list)
    {
        var row = list.Take("", () => new Row(this));
        row.Refresh();
        return row;
    }

    private sealed class Row(Dropdown owner) : ListCell
    {
        private Image _face = null!;
        private Label _label = null!;

        protected override void OnCreated()
        {
            _face = Rect.AddBox(owner.MenuColor, 24).Fill();
            _face.OnTap(() => owner.Choose(Index));
            _label = _face.AddLabel("").Fill(new Edges(30, 0));
            if (owner.Label is { } like)
                (_label.Style, _label.Color, _label.Align) = (like.Style, like.Color, like.Align);
        }

        public override void Refresh()
        {
            _label.Text = Markup.Escape(owner.Options[Index]);
            _face.Color = Index == owner.Chosen ? owner.ChosenColor : owner.MenuColor;
        }
    }
}
