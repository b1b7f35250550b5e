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
    public static Image AddImage(this IRect parent, Sprite sprite) =>
        parent.New(sprite.Name, new Image { Sprite = sprite }).Sized(sprite.Size.X, sprite.Size.Y);

    /// <summary>A plain box.</summary>
    public static Image AddBox(this IRect parent, Color color, float corner = 0) =>
        parent.New("Box", new Image { Color = color, Corner = corner });

    /// <summary>A text, as large as it needs to be. Given a width, it breaks into lines; given both sizes, it is aligned in them.</summary>
    public static Label AddLabel(this IRect parent, string text, float size = 44, Color? color = null) =>
        parent.New("Label", new Label { Text = text, Size = size, Color = color ?? Color.White }).Fitted();

    /// <summary>A text in a style of the program: any method that sets up a label.</summary>
    public static Label AddLabel(this IRect parent, string text, Action<Label> style) => parent.AddLabel(text).With(style);

    /// <summary>A picture to tap.</summary>
    public static Button AddButton(this IRect parent, Sprite face, Action tapped)
    {
        var image = parent.AddImage(face);
        image.TakesTouch = true;
        var button = image.Object.Add(new Button());
        button.Tapped += tapped;
        return button;
    }

    /// <summary>A text on a face, with a picture before it if given. What doesn't fit shrinks, then takes two lines.</summary>
    public static Button AddButton(this IRect parent, Sprite face, string text, Action tapped, Sprite? icon = null)
    {
        var button = parent.AddButton(face, tapped);
        var caption = button.New("Caption", new Caption()).Fill();
        if (icon is not null)
            caption.AddImage(icon);
        button.Label = caption.New("Label", new Label { Text = text, Weight = Weight.Black }.AutoFit(42, 60));
        return button;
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
    public static ListView AddList(this IRect parent, IListSource source, float spacing = 0) =>
        parent.New("List", new ListView { Source = source, Spacing = spacing });

    /// <summary>A list with a row of one kind for each item.</summary>
    public static ListView AddList<TItem, TRow>(this IRect parent, IReadOnlyList<TItem> items, float rowHeight, float spacing = 0)
        where TRow : ListRow<TItem>, new() =>
        parent.AddList(new ItemSource<TItem>(items, rowHeight, static list => list.Take<TRow>()), spacing);

    public static InputField AddInput(this IRect parent, string text = "", int limit = 0) =>
        parent.New("Input", new InputField { CharacterLimit = limit }).With(field => field.Text = text);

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
