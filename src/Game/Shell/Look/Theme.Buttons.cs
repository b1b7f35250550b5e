namespace Morvane.Game;

public static partial class Theme
{
    /// <summary>Height of the darker strip along the bottom of a button, as a fraction of the button's height.</summary>
    private const float ButtonEdgeHeightRatio = 0.07f;

    /// <summary>Adds a pill-shaped button with a text and an optional icon: <c>page.AddButton(Theme.Jade, "PLAY", Play)</c>.</summary>
    /// <remarks>The colour <see cref="Jade"/> marks the main action of a screen. The Enter key presses buttons in this colour.</remarks>
    public static Button AddButton(this IRect parent, ThemeColor color, string text, Action tapped, Picture? icon = null, float fontSize = 60)
    {
        var button = parent.AddPicture(color.ButtonPicture).MakeButton(tapped);
        button.IsMain = color.MainColor == Jade.MainColor;
        button.AddCaption(color, text, icon, fontSize, sidePadding: MathF.Max(40, 0.65f * fontSize));
        return button;
    }

    /// <summary>
    /// Adds a rectangular button with rounded corners. Use it for rows of a list, and for buttons taller than 230. For all others, use
    /// <see cref="AddButton"/>.
    /// </summary>
    public static Button AddRowButton(this IRect parent, ThemeColor color, string text, Action tapped, Picture? icon = null, float fontSize = 60)
    {
        var button = parent.AddPicture(color.RowButtonPicture).MakeButton(tapped);
        button.AddCaption(color, text, icon, fontSize, sidePadding: 28);
        return button;
    }

    /// <summary>Adds a round button with an icon.</summary>
    public static Button AddRoundButton(this IRect parent, Picture icon, Action tapped, float radius = 64, ThemeColor? color = null) =>
        parent.AddRoundIcon(icon, radius, color).MakeButton(tapped);

    /// <summary>Adds the close button of a window. Place it at a corner of the window.</summary>
    public static Button AddCloseButton(this IRect parent, Action tapped) => parent.AddPicture(Picture.close).MakeButton(tapped);

    public static Toggle AddSwitch(this IRect parent, bool isOn, Action<bool> changed)
    {
        var face = parent.AddPicture(Picture.toggle_off);
        face.ReceivesInput = true;
        var toggle = face.Object.AddGameButton(new Toggle
        {
            RectWhenOn = face.AddPicture(Picture.toggle_on).Fill().Rect,
            Knob = face.AddPicture(Picture.toggle_knob).Centred().Rect,
            KnobDistance = 73,
            IsOn = isOn,
        });
        toggle.Changed += changed;
        return toggle;
    }

    /// <param name="sidePadding">Padding at the left and right end of the button.</param>
    private static void AddCaption(this Button button, ThemeColor color, string text, Picture? icon, float fontSize, float sidePadding)
    {
        var caption = button.Rect.AddRect("Caption").Add(new Caption { Padding = new Edges(sidePadding, 16) });
        // Centre the text on the button's face, above the darker strip.
        caption.Rect.AnchorMin = new(0, ButtonEdgeHeightRatio);
        caption.Rect.AnchorMax = new(1, 1);
        caption.Rect.OffsetMin = default;
        caption.Rect.OffsetMax = default;
        if (icon is not null)
            caption.AddPicture(icon, 1.45f * fontSize);
        button.Label = caption.Rect.AddRect("Label").Add(new Label { Text = text }).StyleForColor(color, fontSize);
    }
}
