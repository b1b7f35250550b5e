namespace Morvane.Engine;

/// <summary>
/// Adds the parts of a screen to whatever they stand on. Each call gives back the new part, so that its place follows in the
/// same line: <c>page.AddImage(art["lotus"]).Centred(621, 300)</c>.
/// </summary>
public static class Build
{
    /// <summary>A sheet as wide as the design and as high as the window, in the middle of it: the ground of a screen.</summary>
    public static UIRect AddPage(this UICanvas canvas, string name = "Page")
    {
        var (width, height) = canvas.App.Options.Design;
        return canvas.AddRect(name).At(0, 0, width, height).Pin(Side.TopAndBottom);
    }

    /// <summary>A picture, as large as it is unless it gets a size.</summary>
    public static Image AddImage(this IRect parent, Sprite? sprite) =>
        parent.New(sprite?.Name ?? "Image", new Image { Sprite = sprite }).Sized(sprite?.Size.X ?? 0, sprite?.Size.Y ?? 0);

    /// <summary>A plain box.</summary>
    public static Image AddBox(this IRect parent, Color color, float corner = 0) =>
        parent.New("Box", new Image { Color = color, Corner = corner });

    /// <summary>A text, as large as it needs to be. Given a width, it breaks into lines; given both sizes, it is aligned in them.</summary>
    public static Label AddLabel(this IRect parent, string text, float size = 44, Color? color = null) =>
        parent.New("Label", new Label { Text = text, Size = size, Color = color ?? Color.White }).Fitted();

    /// <summary>A text in a style of the program: any method that sets up a label.</summary>
    public static Label AddLabel(this IRect parent, string text, Action<Label> style) => parent.AddLabel(text).With(style);

    /// <summary>Makes a button of it, with all that stands on it.</summary>
    public static Button OnTap(this Visual face, Action tapped)
    {
        face.TakesTouch = true;
        var button = face.App.MakeButton(face.Object);
        button.Tapped += tapped;
        return button;
    }

    /// <summary>A picture to tap.</summary>
    public static Button AddButton(this IRect parent, Sprite? face, Action tapped) => parent.AddImage(face).OnTap(tapped);

    /// <summary>A text on a face, with a picture before it if given. What doesn't fit shrinks, then takes two lines.</summary>
    public static Button AddButton(this IRect parent, Sprite? face, string text, Action tapped, Sprite? icon = null) =>
        parent.AddButton(face, tapped).With(button => button.AddCaption(text, icon));

    /// <summary>A text on a plain box.</summary>
    public static Button AddButton(this IRect parent, Color face, string text, Action tapped) =>
        parent.AddBox(face, corner: 40).OnTap(tapped).With(button => button.AddCaption(text));

    private static void AddCaption(this Button button, string text, Sprite? icon = null)
    {
        var caption = button.New("Caption", new Caption()).Fill();
        if (icon is not null)
            caption.AddImage(icon);
        button.Label = caption.New("Label", new Label { Text = text, Weight = Weight.Black }.AutoFit(42, 60));
    }

    /// <summary>A switch with a picture for each state, and perhaps a knob that slides as far from the middle as given.</summary>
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

    /// <summary>A field that offers a choice between texts.</summary>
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

    /// <summary>Shows things side by side.</summary>
    public static Row AddRow(this IRect parent, float spacing = 0, Align align = Align.Centre) =>
        parent.New("Row", new Row { Spacing = spacing, Align = align });

    /// <summary>Shows things one below the other.</summary>
    public static Column AddColumn(this IRect parent, float spacing = 0, Align align = Align.Top) =>
        parent.New("Column", new Column { Spacing = spacing, Align = align });

    public static Grid AddGrid(this IRect parent, int columns, float spacing = 0, Align align = Align.Top) =>
        parent.New("Grid", new Grid { Columns = columns, Spacing = new(spacing), Align = align });

    /// <summary>A window on something longer, which is built on its <see cref="ScrollView.Content"/>.</summary>
    public static ScrollView AddScroll(this IRect parent, bool horizontal = false) =>
        parent.New("Scroll", new ScrollView { Horizontal = horizontal });

    /// <summary>A list that asks its source for the cells in view.</summary>
    public static ListView AddList(this IRect parent, IListSource source, float spacing = 0, bool horizontal = false) =>
        parent.New("List", new ListView { Source = source, Spacing = spacing, Horizontal = horizontal });

    /// <summary>A list with a row of one kind for each item.</summary>
    public static ListView AddList<TItem, TRow>(this IRect parent, IReadOnlyList<TItem> items, float rowHeight, float spacing = 0)
        where TRow : ListRow<TItem>, new() =>
        parent.AddList(new ItemSource<TItem>(items, rowHeight, static list => list.Take<TRow>()), spacing);

    /// <summary>A text to edit. It has no frame of its own: put it on a box.</summary>
    /// <param name="hint">Shown while it is empty.</param>
    /// <param name="limit">Of characters; 0 for none.</param>
    public static InputField AddInput(this IRect parent, string hint = "", int limit = 0) =>
        parent.New("Input", new InputField { CharacterLimit = limit }).With(field => field.Hint.Text = hint);

    /// <summary>Finds it again: by <see cref="SceneObject.Find"/>, in tests and in the pilot.</summary>
    public static T Named<T>(this T part, string name) where T : IRect
    {
        part.Rect.Name = name;
        return part;
    }

    /// <summary>Sets anything else, or applies a style: <c>.With(Title)</c>.</summary>
    public static T With<T>(this T part, Action<T> set) where T : IRect
    {
        set(part);
        return part;
    }

    private static T New<T>(this IRect parent, string name, T part) where T : Behaviour => parent.Rect.AddRect(name).Add(part);
}
