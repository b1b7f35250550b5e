namespace Morvane.Engine;

/// <summary>
/// Adds the parts of a screen to a parent. Each method returns the new part, so that it can be placed in the same line:
/// <c>page.AddImage(art["lotus"]).Centred(621, 300)</c>.
/// </summary>
public static class Build
{
    /// <summary>Adds the root of a screen: as wide as the design, as high as the window, and centred.</summary>
    public static UIRect AddPage(this UICanvas canvas, string name = "Page")
    {
        var (width, height) = canvas.App.Options.Design;
        return canvas.AddRect(name).At(0, 0, width, height).Pin(Side.TopAndBottom);
    }

    /// <summary>Adds a picture. It has the size of its sprite unless another one is set.</summary>
    public static Image AddImage(this IRect parent, Sprite? sprite) =>
        parent.New(sprite?.Name ?? "Image", new Image { Sprite = sprite }).Sized(sprite?.Size.X ?? 0, sprite?.Size.Y ?? 0);

    public static Image AddBox(this IRect parent, Color color, float corner = 0) =>
        parent.New("Box", new Image { Color = color, Corner = corner });

    /// <summary>
    /// Adds a text. Its rectangle is as large as the text needs. If a width is set, the text is wrapped. If the height is set as well,
    /// the text is aligned within the rectangle.
    /// </summary>
    public static Label AddLabel(this IRect parent, string text, float size = 44, Color? color = null) =>
        parent.New("Label", new Label { Text = text, Size = size, Color = color ?? Color.White }).Fitted();

    /// <summary>Adds a text in a predefined style. Any method that sets the properties of a label can be passed as a style.</summary>
    public static Label AddLabel(this IRect parent, string text, Action<Label> style) => parent.AddLabel(text).With(style);

    /// <summary>Turns a visual and everything on it into a button.</summary>
    public static Button OnTap(this Visual face, Action tapped)
    {
        face.TakesTouch = true;
        var button = face.App.MakeButton(face.Object);
        button.Tapped += tapped;
        return button;
    }

    /// <summary>Adds a picture that can be tapped.</summary>
    public static Button AddButton(this IRect parent, Sprite? face, Action tapped) => parent.AddImage(face).OnTap(tapped);

    /// <summary>Adds a button with a text and an optional picture. A long text is wrapped and shrunk to fit.</summary>
    public static Button AddButton(this IRect parent, Sprite? face, string text, Action tapped, Sprite? icon = null) =>
        parent.AddButton(face, tapped).With(button => button.AddCaption(text, icon));

    /// <summary>Adds a plain button with a text.</summary>
    public static Button AddButton(this IRect parent, Color face, string text, Action tapped) =>
        parent.AddBox(face, corner: 40).OnTap(tapped).With(button => button.AddCaption(text));

    private static void AddCaption(this Button button, string text, Sprite? icon = null)
    {
        var caption = button.New("Caption", new Caption()).Fill();
        if (icon is not null)
            caption.AddImage(icon);
        button.Label = caption.New("Label", new Label { Text = text, Weight = Weight.Black }.AutoFit(42, 60));
    }

    /// <summary>
    /// Adds a switch with a picture for each state. An optional knob slides <paramref name="way"/> units to either side of the centre.
    /// </summary>
    public static Toggle AddToggle(this IRect parent, Sprite? on, Sprite? off, Action<bool> changed, Sprite? knob = null, float way = 0)
    {
        var face = parent.AddImage(off);
        face.TakesTouch = true;
        var toggle = face.Object.Add(new Toggle
        {
            OnFace = face.AddImage(on).Fill().Rect,
            Knob = knob is null ? null : face.AddImage(knob).Rect,
            KnobWay = way,
        });
        toggle.Changed += changed;
        return toggle;
    }

    /// <summary>Adds a field for choosing one of several texts.</summary>
    public static Dropdown AddDropdown(this IRect parent, IReadOnlyList<string> options, Action<int> changed)
    {
        var face = parent.AddBox(Color.White, 24).Sized(600, 100);
        face.TakesTouch = true;
        var dropdown = face.Object.Add(new Dropdown
        {
            Label = face.AddLabel("", color: Color.Black).Fill(new Edges(30, 0)).With(label => label.Align = Align.Left),
            Options = options,
        });
        dropdown.Changed += changed;
        return dropdown;
    }

    /// <summary>Adds a container that places children side by side.</summary>
    public static Row AddRow(this IRect parent, float spacing = 0, Align align = Align.Centre) =>
        parent.New("Row", new Row { Spacing = spacing, Align = align });

    /// <summary>Adds a container that places children one below the other.</summary>
    public static Column AddColumn(this IRect parent, float spacing = 0, Align align = Align.Top) =>
        parent.New("Column", new Column { Spacing = spacing, Align = align });

    public static Grid AddGrid(this IRect parent, int columns, float spacing = 0, Align align = Align.Top) =>
        parent.New("Grid", new Grid { Columns = columns, Spacing = new(spacing), Align = align });

    /// <summary>Adds a scrollable view. Add its parts to <see cref="ScrollView.Content"/>.</summary>
    public static ScrollView AddScroll(this IRect parent, bool horizontal = false) =>
        parent.New("Scroll", new ScrollView { Horizontal = horizontal });

    /// <summary>Adds a list, which requests only the cells in view from its source.</summary>
    public static ListView AddList(this IRect parent, IListSource source, float spacing = 0, bool horizontal = false) =>
        parent.New("List", new ListView { Source = source, Spacing = spacing, Horizontal = horizontal });

    /// <summary>Adds a list with one row for each item, all of the same type.</summary>
    public static ListView AddList<TItem, TRow>(this IRect parent, IReadOnlyList<TItem> items, float rowHeight, float spacing = 0)
        where TRow : ListRow<TItem>, new() =>
        parent.AddList(new ItemSource<TItem>(items, rowHeight, static list => list.Take<TRow>()), spacing);

    /// <summary>Adds a text field. It has no background or frame of its own, so add it to a box.</summary>
    /// <param name="hint">Shown while the field is empty.</param>
    /// <param name="limit">Maximum number of characters; 0 for no limit.</param>
    public static InputField AddInput(this IRect parent, string hint = "", int limit = 0) =>
        parent.New("Input", new InputField { CharacterLimit = limit }).With(field => field.Hint.Text = hint);

    /// <summary>Sets the name of the object, by which <see cref="SceneObject.Find"/>, tests and the <see cref="Pilot"/> can find it.</summary>
    public static T Named<T>(this T part, string name) where T : IRect
    {
        part.Rect.Name = name;
        return part;
    }

    /// <summary>Sets any properties of the object, or applies a style, as in <c>.With(Title)</c>.</summary>
    public static T With<T>(this T part, Action<T> set) where T : IRect
    {
        set(part);
        return part;
    }

    private static T New<T>(this IRect parent, string name, T part) where T : Behaviour => parent.Rect.AddRect(name).Add(part);
}
