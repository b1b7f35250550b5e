namespace Morvane.Game;

public static partial class Look
{
    /// <summary>How much of a button's height its lower edge takes.</summary>
    private const float Edge = 0.07f;

    /// <summary>A button with round ends, a text, and perhaps a picture before it: <c>page.AddPebble(Look.Jade, "PLAY", Play)</c>.</summary>
    /// <remarks>Jade ones are what their screen is about, so Enter presses them.</remarks>
    public static Button AddPebble(this IRect parent, Tone tone, string text, Action tapped, Picture? icon = null, float size = 60) =>
        parent.AddPicture(tone.Pebble).OnTap(tapped).With(button =>
        {
            button.IsMain = tone.Face == Jade.Face;
            button.Write(tone, text, icon, size, ends: MathF.Max(40, 0.65f * size));
        });

    /// <summary>The same with round corners only: for rows of a list, and for buttons higher than 230.</summary>
    public static Button AddSlab(this IRect parent, Tone tone, string text, Action tapped, Picture? icon = null, float size = 60) =>
        parent.AddPicture(tone.Slab).OnTap(tapped).With(button => button.Write(tone, text, icon, size, ends: 28));

    /// <summary>A round button with a picture on it.</summary>
    public static Button AddRoundButton(this IRect parent, Picture icon, Action tapped, float radius = 64, Tone? tone = null) =>
        parent.AddRound(icon, radius, tone).OnTap(tapped);

    /// <summary>The cross at the corner of a window.</summary>
    public static Button AddClose(this IRect parent, Action tapped) => parent.AddPicture(Picture.close).OnTap(tapped);

    /// <summary>A switch.</summary>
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

    /// <param name="ends">How far the text keeps from both ends.</param>
    private static void Write(this Button button, Tone tone, string text, Picture? icon, float size, float ends)
    {
        var caption = button.Rect.AddRect("Caption").Add(new Caption { Padding = new Edges(ends, 16) });
        // In the middle of the face, not of the face and its edge.
        (caption.Rect.AnchorMin, caption.Rect.AnchorMax) = (new(0, Edge), new(1, 1));
        (caption.Rect.OffsetMin, caption.Rect.OffsetMax) = (default, default);
        if (icon is not null)
            caption.AddPicture(icon, 1.45f * size);
        button.Label = caption.Rect.AddRect("Label").Add(new Label { Text = text }).On(tone, size);
    }
}
