namespace Morvane.Game;

public static partial class Look
{
    /// <summary>Height of a button's lower edge, as a fraction of its total height.</summary>
    private const float Edge = 0.07f;

    /// <summary>Adds a button with round ends, a text and an optional icon: <c>page.AddPebble(Look.Jade, "PLAY", Play)</c>.</summary>
    /// <remarks>The colour <see cref="Jade"/> marks the main action of a screen. The Enter key presses buttons in this colour.</remarks>
    public static Button AddPebble(this IRect parent, Tone tone, string text, Action tapped, Picture? icon = null, float size = 60) =>
        parent.AddPicture(tone.Pebble).OnTap(tapped).With(button =>
        {
            button.IsMain = tone.Face == Jade.Face;
            button.Write(tone, text, icon, size, ends: MathF.Max(40, 0.65f * size));
        });

    /// <summary>
    /// Adds a button like <see cref="AddPebble"/>, but with rounded corners instead of round ends. Use it for rows of a list, and for buttons higher
    /// than 230.
    /// </summary>
    public static Button AddSlab(this IRect parent, Tone tone, string text, Action tapped, Picture? icon = null, float size = 60) =>
        parent.AddPicture(tone.Slab).OnTap(tapped).With(button => button.Write(tone, text, icon, size, ends: 28));

    /// <summary>Adds a round button with an icon.</summary>
    public static Button AddRoundButton(this IRect parent, Picture icon, Action tapped, float radius = 64, Tone? tone = null) =>
        parent.AddRound(icon, radius, tone).OnTap(tapped);

    /// <summary>Adds the close button of a window, which belongs at its corner.</summary>
    public static Button AddClose(this IRect parent, Action tapped) => parent.AddPicture(Picture.close).OnTap(tapped);

    public static Toggle AddSwitch(this IRect parent, bool on, Action<bool> changed)
    {
        var face = parent.AddPicture(Picture.toggle_off);
        face.TakesTouch = true;
        var toggle = face.Object.AddGameButton(new Toggle
        {
            OnFace = face.AddPicture(Picture.toggle_on).Fill().Rect,
            Knob = face.AddPicture(Picture.toggle_knob).Centred().Rect,
            KnobWay = 73,
            On = on,
        });
        toggle.Changed += changed;
        return toggle;
    }

    /// <param name="ends">Padding at the left and right end of the button.</param>
    private static void Write(this Button button, Tone tone, string text, Picture? icon, float size, float ends)
    {
        var caption = button.Rect.AddRect("Caption").Add(new Caption { Padding = new Edges(ends, 16) });
        // Centre the text on the button's face, which doesn't include the lower edge.
        (caption.Rect.AnchorMin, caption.Rect.AnchorMax) = (new(0, Edge), new(1, 1));
        (caption.Rect.OffsetMin, caption.Rect.OffsetMax) = (default, default);
        if (icon is not null)
            caption.AddPicture(icon, 1.45f * size);
        button.Label = caption.Rect.AddRect("Label").Add(new Label { Text = text }).On(tone, size);
    }
}
