namespace Morvane.Game;

public static partial class Theme
{
    private const float SettingsRowWidth = 1074, SettingsRowHeight = 124;

    /// <summary>
    /// Adds a card that holds rows of settings, and grows with them. Example:
    /// <c>page.AddSettingsCard().At(84, 330).With(card => card.AddSwitchLine(…))</c>.
    /// </summary>
    public static Column AddSettingsCard(this IRect parent)
    {
        var background = parent.AddPicture(Picture.card_sand);
        var rows = background.Object.Add(new Column { Stretch = true, Padding = new Edges(0, 6, 0, 12) });
        return rows.SizeToContent().Sized(SettingsRowWidth);
    }

    /// <summary>Adds a row for a setting that can be on or off. A tap anywhere on the row toggles the switch.</summary>
    public static SwitchLine AddSwitchLine(this Column card, Picture icon, string text, bool isOn, Action<bool> changed, float height = SettingsRowHeight)
    {
        // Distance from the centre of the switch to the right edge of the row.
        const float switchDistance = 149;
        var (line, label) = card.AddLine(icon, text, height);
        var toggle = line.AddSwitch(isOn, changed).Named($"{icon.Name}_switch").Centred(line.Width - switchDistance, height / 2).Pin(Side.Right);

        // Extend the switch's touch area to the whole row. The area's position is relative to the switch.
        var switchSize = toggle.Rect.Size;
        var cardWidth = card.Rect.Width;
        toggle.Rect.AddRect("Line").Centred(switchSize.X / 2 + switchDistance - cardWidth / 2, switchSize.Y / 2, cardWidth, height).Add(new TouchArea());
        return line.Add(new SwitchLine(toggle, label) { IsOn = isOn });
    }

    /// <summary>Adds a row that shows the value of a setting. A tap on the row opens a screen to change the value.</summary>
    /// <returns>The label with the current value.</returns>
    public static Label AddChoiceLine(this Column card, Picture icon, string text, string value, Action openScreen, float height = SettingsRowHeight)
    {
        var (line, _) = card.AddLine(icon, text, height);
        line.Add(new TouchArea()).MakeButton(openScreen);
        line.AddPicture(Picture.chevron).Centred(line.Width - 44, height / 2).Pin(Side.Right);
        var valueLabel = line.AddLabel(value, StyleText);
        valueLabel.Color = Color.FromHex("#8A6238");
        valueLabel.Align = Align.Right;
        return valueLabel.AutoFit(28, 42).At(line.Width - 406, 0, 330, height).Pin(Side.Right);
    }

    private static (UIRect Line, Label Label) AddLine(this Column card, Picture icon, string text, float height)
    {
        var isFirst = card.Rect.Children.Count == 0;
        var line = card.Rect.AddRect(text).Sized(SettingsRowWidth, height);
        if (!isFirst)
            line.AddBox(Color.FromHex("#E6CFA6"), 1.5f).At(134, -1, line.Width - 166, 3).Pin(Side.LeftAndRight);
        line.AddRoundIcon(icon, 46).Centred(68, height / 2 - 3);
        return (line, AddLineLabel(line, text, height));
    }

    /// <summary>
    /// Adds the text of a row. Shrinks a long text slightly to keep it on one line. If that isn't enough, the text wraps. Tall rows have room for two
    /// lines of larger text, so the text shrinks less there.
    /// </summary>
    private static Label AddLineLabel(UIRect line, string text, float height)
    {
        var isTall = height > SettingsRowHeight;
        var fontSize = isTall ? 52 : 45;
        var minFontSize = isTall ? 46 : 37;
        var label = line.AddLabel(text, StyleText);
        label.Align = Align.Left;
        label.FontSize = fontSize;
        var maxWidth = line.Width - 430;
        var width = label.Measure().X;
        if (width > maxWidth)
            label.FontSize = MathF.Max(minFontSize, MathF.Floor(fontSize * maxWidth / width));
        return label.At(134, 0, maxWidth, height).Pin(Side.LeftAndRight);
    }
}
