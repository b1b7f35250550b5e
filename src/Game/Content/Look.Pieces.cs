using Morvane.Engine;

namespace Morvane.Game;

public static partial class Look
{
    /// <summary>A sheet of paper on a stone edge, the ground of a window.</summary>
    public static Image AddPanel(this IRect parent) => parent.AddPicture(Picture.panel);

    /// <summary>A panel in the middle with a ribbon over its upper edge, and a cross if it can be closed.</summary>
    public static Image AddWindow(this IRect parent, string title, float width, float height, Action? close = null)
    {
        var panel = parent.AddPanel().Sized(width, height).Centred();
        panel.AddRibbon(title).At((width - 720) / 2, -66);
        if (close is not null)
            panel.AddClose(close).Centred(width - 34, 34);
        return panel;
    }

    /// <summary>A title on a band with folded tails.</summary>
    public static Image AddRibbon(this IRect parent, string title, Tone? tone = null)
    {
        tone ??= Violet;
        var ribbon = parent.AddPicture(tone.Ribbon!).Sized(720, 150);
        ribbon.AddLabel(title).On(tone, 88).Fill(new Edges(35, 0, 35, 6)).LetterSpacing = 0.03f;
        return ribbon;
    }

    /// <summary>White text on a dark field: the only ground for texts with highlighted words.</summary>
    public static Image AddWell(this IRect parent, string text, float size = 50)
    {
        var well = parent.AddPicture(Picture.well);
        well.AddLabel(text, Text).AutoFit(0.7f * size, size).Fill(new Edges(40, 24)).Color = Color.White;
        return well;
    }

    /// <summary>A small text on paper, or on a dark ground, as wide as it needs to be.</summary>
    public static Image AddPill(this IRect parent, string text, Picture? icon = null, bool dark = false)
    {
        var pill = parent.AddPicture(dark ? Picture.pill_dark : Picture.pill);
        var row = pill.AddRow(spacing: 14).Fill(dark ? new Edges(28, 6) : new Edges(32, 8, 32, 15));
        if (icon is not null)
            row.AddPicture(icon).Sized(62, 62 * icon.Height / icon.Width);
        row.AddLabel(text, Text).With(label => (label.Weight, label.Color) = (Weight.Black, dark ? Color.White : Ink));
        return pill.Fitted();
    }

    /// <summary>A red dot that asks for attention.</summary>
    public static Image AddBadge(this IRect parent, string text = "!")
    {
        var badge = parent.AddPicture(Picture.badge);
        badge.AddLabel(text).On(Coral, 38).Fill(new Edges(10));
        return badge;
    }

    /// <summary>A groove that fills from the left.</summary>
    public static Gauge AddGauge(this IRect parent, Picture filling, float part = 0)
    {
        var groove = parent.AddPicture(Picture.bar);
        var gauge = groove.Object.Add(new Gauge { Filling = groove.AddPicture(filling).Rect });
        gauge.Part = part;
        return gauge;
    }
}
