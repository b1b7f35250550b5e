namespace Morvane.Game;

public static partial class Theme
{
    private const float SettingsLineWidth = 1074, SettingsLineHeight = 124;

    /// <summary>
    /// Adds a card for lines of settings, as tall as its content: <c>page.AddSettingsCard().At(84, 330).With(card => card.AddSwitchLine(…))</c>.
    /// </summary>
    public static Column AddSettingsCard(this IRect parent) => parent.AddPicture(Picture.card_sand).Object
        .Add(new Column { Stretch = true, Padding = new Edges(0, 6, 0, 12) }).SizeToContent().Sized(SettingsLineWidth);

    /// <summary>Adds a line with a switch. A tap anywhere on the line toggles it.</summary>
    public static SwitchLine AddSwitchLine(this Column card, Picture icon, string text, bool isOn, Action<bool> changed, float height = SettingsLineHeight)
    {
        var (line, label) = card.AddLine(icon, text, height);
        var toggle = line.AddSwitch(isOn, changed).Named($"{icon.Name}_switch").Centred(line.Width - 149, height / 2).Pin(Side.Right);
        var cardWidth = card.Rect.Width;
        toggle.Rect.AddRect("Line").Centred(toggle.Rect.Width / 2 + 149 - cardWidth / 2, toggle.Rect.Height / 2, cardWidth, height).Add(new TouchArea());
        return line.Add(new SwitchLine(toggle, label) { IsOn = isOn });
    }

    /// <summary>Adds a line with the value of a setting. A tap opens a screen to change it.</summary>
    /// <returns>The label with the current value.</returns>
    public static Label AddChoiceLine(this Column card, Picture icon, string text, string value, Action open, float height = SettingsLineHeight)
    {
        var (line, _) = card.AddLine(icon, text, height);
        line.Add(new TouchArea()).MakeButton(open);
        line.AddPicture(Picture.chevron).Centred(line.Width - 44, height / 2).Pin(Side.Right);
        return line.AddLabel(value, StyleText).With(label => (label.Color, label.Align) = (Color.FromHex("#8A6238"), Align.Right))
            .AutoFit(28, 42).At(line.Width - 406, 0, 330, height).Pin(Side.Right);
    }

    private static (UIRect Line, Label Label) AddLine(this Column card, Picture icon, string text, float height)
    {
        var isFirst = card.Rect.Children.Count == 0;
        var line = card.Rect.AddRect(text).Sized(SettingsLineWidth, height);
        if (!isFirst)
            line.AddBox(Color.FromHex("#E6CFA6"), 1.5f).At(134, -1, line.Width - 166, 3).Pin(Side.LeftAndRight);
        line.AddRoundIcon(icon, 46).Centred(68, height / 2 - 3);
        var size = height > SettingsLineHeight ? 52 : 45;
        var label = line.AddLabel(text, StyleText).With(label => (label.Align, label.FontSize) = (Align.Left, size));
        // Shrink a long text slightly, so that it needn't wrap. If that isn't enough, the text wraps. Taller lines of settings have room for larger
        // text.
        var (maxWidth, minSize) = (line.Width - 430, height > SettingsLineHeight ? 46 : 37);
        label.FontSize = label.Measure().X is var width && width <= maxWidth ? size : MathF.Max(minSize, MathF.Floor(size * maxWidth / width));
        label.At(134, 0, maxWidth, height).Pin(Side.LeftAndRight);
        return (line, label);
    }
}
