namespace Morvane.Engine;

/// <summary>
/// Adds the parts of a screen to a parent. Each method returns the new part, so that calls can be chained:
/// <c>page.AddImage(art["lotus"]).Centred(621, 300)</c>.
/// </summary>
public static class UIBuilder
{
    /// <summary>Adds the root of a screen: as wide as the design, as high as the window, and centred.</summary>
    public static UIRect AddPage(this UICanvas canvas, string name = "Page")
    {
        var (width, height) = canvas.App.Options.DesignSize;
        return canvas.AddRect(name).At(0, 0, width, height).Pin(Side.TopAndBottom);
    }

    /// <summary>Adds a picture. It has the size of its sprite unless another size is set.</summary>
    public static Image AddImage(this IRect parent, Sprite? sprite) =>
        parent.AddElement(sprite?.Name ?? "Image", new Image { Sprite = sprite }).Sized(sprite?.Size.X ?? 0, sprite?.Size.Y ?? 0);

    public static Image AddBox(this IRect parent, Color color, float cornerRadius = 0) =>
        parent.AddElement("Box", new Image { Color = color, CornerRadius = cornerRadius });

    /// <summary>
    /// Adds a text. Its rectangle is as large as the text needs. If a width is set, the text is wrapped. If the height is set as well,
    /// the text is aligned within the rectangle.
    /// </summary>
    public static Label AddLabel(this IRect parent, string text, float fontSize = 44, Color? color = null) =>
        parent.AddElement("Label", new Label { Text = text, FontSize = fontSize, Color = color ?? Color.White }).SizeToContent();

    /// <summary>Adds a text in a predefined style. Any method that sets the properties of a label can be passed as a style.</summary>
    public static Label AddLabel(this IRect parent, string text, Action<Label> style) => parent.AddLabel(text).With(style);

    /// <summary>Turns a visual and everything on it into a button.</summary>
    public static Button MakeButton(this Visual background, Action onTapped)
    {
        background.ReceivesInput = true;
        var button = background.App.ButtonFactory(background.Object);
        button.Tapped += onTapped;
        return button;
    }

    /// <summary>Adds a picture that can be tapped.</summary>
    public static Button AddButton(this IRect parent, Sprite? background, Action onTapped) => parent.AddImage(background).MakeButton(onTapped);

    /// <summary>Adds a button with a caption and an optional icon. A long caption is wrapped and shrunk to fit.</summary>
    public static Button AddButton(this IRect parent, Sprite? background, string text, Action onTapped, Sprite? icon = null) =>
        parent.AddButton(background, onTapped).With(button => button.AddCaption(text, icon));

    /// <summary>Adds a button with a caption on a plain background.</summary>
    public static Button AddButton(this IRect parent, Color background, string text, Action onTapped) =>
        parent.AddBox(background, cornerRadius: 40).MakeButton(onTapped).With(button => button.AddCaption(text));

    private static void AddCaption(this Button button, string text, Sprite? icon = null)
    {
        var caption = button.AddElement("Caption", new Caption()).Fill();
        if (icon is not null)
            caption.AddImage(icon);
        button.Label = caption.AddElement("Label", new Label { Text = text, Weight = FontWeight.Black }.AutoFit(42, 60));
    }

    /// <summary>
    /// Adds a switch with a picture for each state. An optional knob slides <paramref name="knobDistance"/> units to either side of the centre.
    /// </summary>
    public static Toggle AddToggle(this IRect parent, Sprite? onSprite, Sprite? offSprite, Action<bool> onChanged, Sprite? knob = null, float knobDistance = 0)
    {
        var background = parent.AddImage(offSprite);
        background.ReceivesInput = true;
        var toggle = background.Object.Add(new Toggle
        {
            RectWhenOn = background.AddImage(onSprite).Fill().Rect,
            Knob = knob is null ? null : background.AddImage(knob).Rect,
            KnobDistance = knobDistance,
        });
        toggle.Changed += onChanged;
        return toggle;
    }

    /// <summary>Adds a dropdown list. <paramref name="onChanged"/> receives the index of the chosen option.</summary>
    public static Dropdown AddDropdown(this IRect parent, IReadOnlyList<string> options, Action<int> onChanged)
    {
        var background = parent.AddBox(Color.White, 24).Sized(600, 100);
        background.ReceivesInput = true;
        var dropdown = background.Object.Add(new Dropdown
        {
            Label = background.AddLabel("", color: Color.Black).Fill(new Edges(30, 0)).With(label => label.Align = Align.Left),
            Options = options,
        });
        dropdown.SelectionChanged += onChanged;
        return dropdown;
    }

    /// <summary>Adds a container that places children side by side.</summary>
    public static Row AddRow(this IRect parent, float spacing = 0, Align align = Align.Centre) =>
        parent.AddElement("Row", new Row { Spacing = spacing, Align = align });

    /// <summary>Adds a container that places children one below the other.</summary>
    public static Column AddColumn(this IRect parent, float spacing = 0, Align align = Align.Top) =>
        parent.AddElement("Column", new Column { Spacing = spacing, Align = align });

    public static Grid AddGrid(this IRect parent, int columns, float spacing = 0, Align align = Align.Top) =>
        parent.AddElement("Grid", new Grid { ColumnCount = columns, Spacing = new(spacing), Align = align });

    /// <summary>Adds a scrollable view. Add its parts to <see cref="ScrollView.Content"/>.</summary>
    public static ScrollView AddScroll(this IRect parent, bool isHorizontal = false) =>
        parent.AddElement("Scroll", new ScrollView { IsHorizontal = isHorizontal });

    /// <summary>Adds a list, which requests only the cells in view from its source.</summary>
    public static ListView AddList(this IRect parent, IListSource source, float spacing = 0, bool isHorizontal = false) =>
        parent.AddElement("List", new ListView { Source = source, Spacing = spacing, IsHorizontal = isHorizontal });

    /// <summary>Adds a list that shows each item in a row of the type <typeparamref name="TRow"/>.</summary>
    public static ListView AddList<TItem, TRow>(this IRect parent, IReadOnlyList<TItem> items, float rowHeight, float spacing = 0)
        where TRow : ListRow<TItem>, new() =>
        parent.AddList(new ItemSource<TItem>(items, rowHeight, static list => list.GetCell<TRow>()), spacing);

    /// <summary>Adds a text field. It has no background or frame of its own, so add it to a box.</summary>
    /// <param name="hint">Shown while the field is empty.</param>
    /// <param name="limit">Maximum number of characters; 0 for no limit.</param>
    public static InputField AddInput(this IRect parent, string hint = "", int limit = 0) =>
        parent.AddElement("Input", new InputField { MaxCharacters = limit }).With(field => field.HintLabel.Text = hint);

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

    private static T AddElement<T>(this IRect parent, string name, T part) where T : Behaviour => parent.Rect.AddRect(name).Add(part);
}
