using System.Numerics;

namespace Morvane.Game;

public static partial class Theme
{
    internal const float RibbonWidth = 720;

    /// <summary>Adds the background of a window: a sheet of paper on a stone edge.</summary>
    public static Image AddPanel(this IRect parent) => parent.AddPicture(Picture.panel);

    /// <summary>Adds a window in the centre, with a title ribbon over its upper edge, and a close button if it can be closed.</summary>
    /// <returns>Parent for the window's content. The content is drawn behind the ribbon and the close button.</returns>
    public static UIRect AddWindow(this IRect parent, string title, float width, float height, Action? close = null)
    {
        var panel = parent.AddPanel().Sized(width, height).Centred();
        // Centre the window together with its ribbon, which sticks out at the top.
        panel.Rect.AnchoredPosition -= new Vector2(0, 30);
        panel.Object.Add(new WindowHeightFitter(height, 170));
        var content = panel.Rect.AddRect("Content").Fill();
        panel.AddRibbon(title).At((width - RibbonWidth) / 2, -66);
        if (close is not null)
            panel.AddCloseButton(close).Centred(width - 34, 34);
        return content;
    }

    /// <summary>Adds a bright area with sun rays, for example to present a reward.</summary>
    public static UIRect AddSunburstPanel(this IRect parent, Color top, Color bottom, float corner = 42)
    {
        var panel = parent.Rect.AddRect("Stage");
        panel.Add(new Mask { CornerRadius = corner });
        panel.AddBox(Color.White).Fill().Gradient = new Gradient(top, bottom);
        panel.AddPicture(Picture.sun_rays).Sized(1250, 1250).Centred().Color = Color.White.WithAlpha(0.7f);
        var rim = panel.AddBox(Color.White.WithAlpha(0), corner).Fill();
        rim.BorderWidth = 4;
        rim.BorderColor = Color.White.WithAlpha(0.35f);
        return panel;
    }

    /// <summary>Adds a title on a ribbon with folded ends.</summary>
    public static LabelPanel AddRibbon(this IRect parent, string title, ThemeColor? color = null)
    {
        color ??= Violet;
        var ribbon = parent.AddPicture(color.RibbonPicture!).Sized(RibbonWidth, 150);
        var label = ribbon.AddLabel(title).StyleForColor(color, 88).AutoFit(28, 88).Fill(new Edges(40, 12, 40, 18));
        // A long title can shrink to 60 % of its size. It only wraps onto two lines if that isn't enough.
        label.Style = label.Style with { MinSingleLineScale = 0.6f, LetterSpacing = 0.03f };
        return ribbon.Object.Add(new LabelPanel { Label = label });
    }

    /// <summary>Adds a small ribbon with a promotional text, such as "50% extra".</summary>
    public static Image AddSaleRibbon(this IRect parent, string text, float width)
    {
        var ribbon = parent.AddPicture(Picture.sale_ribbon).Sized(width, 0.27f * width);
        var label = ribbon.AddLabel(text).StyleForColor(Coral, 0.113f * width);
        label.Fill(new Edges(0.155f * width, 0.01f * width, 0.155f * width, 0.056f * width));
        label.WordWrap = false;
        return ribbon;
    }

    /// <summary>Adds white text on a dark panel. Texts with highlighted words need this background.</summary>
    public static LabelPanel AddDarkTextPanel(this IRect parent, string text, float fontSize = 50)
    {
        var panel = parent.AddPicture(Picture.well);
        var label = panel.AddLabel(text, StyleText).BalanceLines().AutoFit(0.7f * fontSize, fontSize).Fill(new Edges(40, 24));
        label.Color = Color.White;
        return panel.Object.Add(new LabelPanel { Label = label });
    }

    /// <summary>Adds a small text on a light or dark pill, which is as wide as its content.</summary>
    public static LabelPanel AddPill(this IRect parent, string text, Picture? icon = null, bool isDark = false)
    {
        var pill = parent.AddPicture(isDark ? Picture.pill_dark : Picture.pill);
        var row = pill.AddRow(spacing: 14).Fill(isDark ? new Edges(28, 6) : new Edges(32, 8, 32, 15));
        var iconImage = icon is null ? null : row.AddPicture(icon, 62);
        var label = row.AddLabel(text, StyleText);
        label.Weight = FontWeight.Black;
        label.Color = isDark ? Color.White : Ink;
        return pill.SizeToContent().Object.Add(new LabelPanel { Icon = iconImage, Label = label });
    }

    /// <summary>
    /// Adds a counter for something that the player owns, 290 wide and 92 high. It has a plus button if <paramref name="plusTapped"/> is set.
    /// </summary>
    public static Counter AddCounter(this IRect parent, Picture icon, string amount, Action? plusTapped = null)
    {
        var pill = parent.AddPicture(Picture.pill).Sized(290, 92);
        var iconImage = pill.AddPicture(icon, 104).Centred(16, 41);
        if (plusTapped is not null)
            pill.MakeButton(plusTapped).AddRoundIcon(Picture.plus_white, 36, Jade).Centred(252, 40);
        var label = pill.AddLabel(amount, StyleText);
        label.Weight = FontWeight.Black;
        label.WordWrap = false;
        // Use the whole space between the icon and the plus button, otherwise large amounts become tiny.
        var (leftPadding, rightPadding) = plusTapped is null ? (78, 30) : (66, 82);
        label.AutoFit(20, 48).Fill(new Edges(leftPadding, 0, rightPadding, 9));
        return pill.Object.Add(new Counter { Label = label, Icon = iconImage.Rect });
    }

    /// <summary>Adds a white text field.</summary>
    public static InputField AddInputField(this IRect parent, string hint, int maxLength = 0, bool isMultiline = false)
    {
        var face = parent.AddPicture(Picture.field).Sized(900, 146);
        var input = face.Object.Add(new InputField { MaxCharacters = maxLength, IsMultiline = isMultiline, Padding = new Edges(42, 20) });
        input.Label.FontSize = 52;
        input.Label.Color = Ink;
        input.HintLabel.Text = hint;
        input.HintLabel.FontSize = 52;
        input.HintLabel.Color = SoftInk.WithAlpha(0.6f);
        return input;
    }

    /// <summary>Adds an icon on a round stone.</summary>
    public static Image AddRoundIcon(this IRect parent, Picture icon, float radius = 64, ThemeColor? color = null)
    {
        var face = parent.AddPicture((color ?? Stone).RoundButtonPicture!).Sized(2 * radius, 2 * radius).Named(icon.Name);
        face.AddPicture(icon, 1.45f * radius).Centred();
        return face;
    }

    /// <summary>Adds a red badge that draws attention to an element.</summary>
    public static Image AddBadge(this IRect parent, string text = "!")
    {
        var badge = parent.AddPicture(Picture.badge);
        badge.AddLabel(text).StyleForColor(Coral, 38).Fill(new Edges(10));
        // Half of the badge is outside of its button. A tap there must press the button, too.
        badge.ReceivesInput = parent.Rect.GetBehaviour<Control>() is not null;
        return badge;
    }

    /// <summary>Adds a progress bar, which fills from the left.</summary>
    public static ProgressBar AddProgressBar(this IRect parent, Picture fill, float progress = 0)
    {
        var track = parent.AddPicture(Picture.bar);
        var filledPart = track.AddPicture(fill).Rect;
        return track.Object.Add(new ProgressBar(filledPart) { Progress = progress });
    }

    public static Image AddScrollBar(this IRect parent, ScrollView view)
    {
        var track = parent.AddBox(Color.FromHex("#EBD3AC"), 6);
        view.Bar = track.AddBox(Color.FromHex("#C08A52"), 6).Rect;
        track.Rect.AddRect("Grip").Fill(new Edges(-24, -12)).Add(new ScrollBar(view));
        return track;
    }
}
