using System.Numerics;

namespace Morvane.Game;

public static partial class Look
{
    /// <summary>A sheet of paper on a stone edge, the ground of a window.</summary>
    public static Image AddPanel(this IRect parent) => parent.AddPicture(Picture.panel);

    /// <summary>A panel in the middle with a ribbon over its upper edge, and a cross if it can be closed.</summary>
    /// <returns>What everything else is put on: it lies below ribbon and cross.</returns>
    public static UIRect AddWindow(this IRect parent, string title, float width, float height, Action? close = null)
    {
        var panel = parent.AddPanel().Sized(width, height).Centred();
        // With the ribbon, which stands out, it is in the middle.
        panel.Rect.AnchoredPosition -= new Vector2(0, 30);
        panel.Object.Add(new FitsWindow(height, 170));
        var content = panel.Rect.AddRect("Content").Fill();
        panel.AddRibbon(title).At((width - 720) / 2, -66);
        if (close is not null)
            panel.AddClose(close).Centred(width - 34, 34);
        return content;
    }

    /// <summary>A field full of light, in which something is shown.</summary>
    public static UIRect AddStage(this IRect parent, Color top, Color bottom, float corner = 42)
    {
        var stage = parent.Rect.AddRect("Stage");
        stage.Add(new Mask { Corner = corner });
        stage.AddBox(Color.White).Fill().Gradient = new Gradient(top, bottom);
        stage.AddPicture(Picture.sun_rays).Sized(1250, 1250).Centred().Color = Color.White.WithAlpha(0.7f);
        stage.AddBox(Color.White.WithAlpha(0), corner).Fill().With(rim => (rim.Border, rim.BorderColor) = (4, Color.White.WithAlpha(0.35f)));
        return stage;
    }

    /// <summary>A title on a band with folded tails.</summary>
    public static Plaque AddRibbon(this IRect parent, string title, Tone? tone = null)
    {
        tone ??= Violet;
        var ribbon = parent.AddPicture(tone.Ribbon!).Sized(720, 150);
        // A long one first gets smaller, and stands on two lines before it gets too small.
        return ribbon.Object.Add(new Plaque
        {
            Label = ribbon.AddLabel(title).On(tone, 88).AutoFit(28, 88).Fill(new Edges(40, 12, 40, 18))
                .With(label => label.Style = label.Style with { OneLineDownTo = 0.6f, LetterSpacing = 0.03f }),
        });
    }

    /// <summary>A small band that says why something is a good buy.</summary>
    public static Image AddSaleRibbon(this IRect parent, string text, float width)
    {
        var ribbon = parent.AddPicture(Picture.sale_ribbon).Sized(width, 0.27f * width);
        ribbon.AddLabel(text).On(Coral, 0.113f * width).Fill(new Edges(0.155f * width, 0.01f * width, 0.155f * width, 0.056f * width)).Wrap = false;
        return ribbon;
    }

    /// <summary>White text on a dark field: the only ground for texts with highlighted words.</summary>
    public static Plaque AddWell(this IRect parent, string text, float size = 50)
    {
        var well = parent.AddPicture(Picture.well);
        return well.Object.Add(new Plaque
        {
            Label = well.AddLabel(text, Text).Even().AutoFit(0.7f * size, size).Fill(new Edges(40, 24)).With(static label => label.Color = Color.White),
        });
    }

    /// <summary>A small text on paper, or on a dark ground, as wide as it needs to be.</summary>
    public static Plaque AddPill(this IRect parent, string text, Picture? icon = null, bool dark = false)
    {
        var pill = parent.AddPicture(dark ? Picture.pill_dark : Picture.pill);
        var row = pill.AddRow(spacing: 14).Fill(dark ? new Edges(28, 6) : new Edges(32, 8, 32, 15));
        var plaque = new Plaque
        {
            Icon = icon is null ? null : row.AddPicture(icon, 62),
            Label = row.AddLabel(text, Text).With(label => (label.Weight, label.Color) = (Weight.Black, dark ? Color.White : Ink)),
        };
        return pill.Fitted().Object.Add(plaque);
    }

    /// <summary>What a player has of something, 290 wide and 92 high, with a plus if there is a way to more.</summary>
    public static Counter AddCounter(this IRect parent, Picture icon, string amount, Action? more = null)
    {
        var pill = parent.AddPicture(Picture.pill).Sized(290, 92);
        var sign = pill.AddPicture(icon, 104).Centred(16, 41);
        if (more is not null)
            pill.OnTap(more).AddRound(Picture.plus_white, 36, Jade).Centred(252, 40);
        var label = pill.AddLabel(amount, Text).With(label => (label.Weight, label.Wrap) = (Weight.Black, false)).AutoFit(20, 48)
            .Fill(new Edges(78, 0, more is null ? 30 : 88, 9));
        return pill.Object.Add(new Counter { Label = label, Icon = sign.Rect });
    }

    /// <summary>A sunk white field to write in.</summary>
    public static InputField AddField(this IRect parent, string hint, int limit = 0, bool manyLines = false)
    {
        var face = parent.AddPicture(Picture.field).Sized(900, 146);
        var input = face.Object.Add(new InputField { CharacterLimit = limit, ManyLines = manyLines, Margin = new Edges(42, 20) });
        (input.Label.Size, input.Label.Color) = (52, Ink);
        (input.Hint.Text, input.Hint.Size, input.Hint.Color) = (hint, 52, SoftInk.WithAlpha(0.6f));
        return input;
    }

    /// <summary>A round stone with a picture on it.</summary>
    public static Image AddRound(this IRect parent, Picture icon, float radius = 64, Tone? tone = null)
    {
        var face = parent.AddPicture((tone ?? Stone).Round!).Sized(2 * radius, 2 * radius).Named(icon.Name);
        face.AddPicture(icon, 1.45f * radius).Centred();
        return face;
    }

    /// <summary>A red dot that asks for attention.</summary>
    public static Image AddBadge(this IRect parent, string text = "!")
    {
        var badge = parent.AddPicture(Picture.badge);
        badge.AddLabel(text).On(Coral, 38).Fill(new Edges(10));
        // Half of it stands out of its button. Who taps it means that.
        badge.TakesTouch = parent.Rect.Get<Control>() is not null;
        return badge;
    }

    /// <summary>A groove that fills from the left.</summary>
    public static Gauge AddGauge(this IRect parent, Picture filling, float part = 0)
    {
        var groove = parent.AddPicture(Picture.bar);
        return groove.Object.Add(new Gauge(groove.AddPicture(filling).Rect) { Part = part });
    }

    /// <summary>A groove beside a list that tells how much of it there is beyond what is in view, and moves it.</summary>
    public static Image AddScrollBar(this IRect parent, ScrollView view)
    {
        var groove = parent.AddBox(Color.Hex("#EBD3AC"), 6);
        view.Bar = groove.AddBox(Color.Hex("#C08A52"), 6).Rect;
        groove.Rect.AddRect("Grip").Fill(new Edges(-24, -12)).Add(new ScrollBar(view));
        return groove;
    }
}
