namespace Morvane.Game;

public static partial class Theme
{
    /// <summary>Initial size of a row. Afterwards, the card stretches all rows to its own width.</summary>
    private const float SettingsRowWidth = 1074, SettingsRowHeight = 124;

    /// <summary>Left edge of a row's text, and of the thin line above the row. The icon is further left.</summary>
    private const float SettingsTextLeft = 134;

    /// <summary>Distance from the centre of a switch to the right edge of its row.</summary>
    private const float SwitchDistance = 149;

    /// <summary>Free space between a row's text and the row's right edge, for a switch.</summary>
    private const float SettingsTextRight = 296;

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
        var (line, label) = card.AddLine(icon, text, height);
        var toggle = line.AddSwitch(isOn, changed).Named($"{icon.Name}_switch").Centred(line.Width - SwitchDistance, height / 2).Pin(Side.Right);

        // Extend the switch's touch area to the whole row. The area's position is relative to the switch.
        var rowWidth = card.Rect.Width;
        var fromSwitchToRowCentre = SwitchDistance - rowWidth / 2;
        var switchCentre = toggle.Rect.Size / 2;
        toggle.Rect.AddRect("Line").Centred(switchCentre.X + fromSwitchToRowCentre, switchCentre.Y, rowWidth, height).Add(new TouchArea());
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
            line.AddBox(Color.FromHex("#E6CFA6"), 1.5f).At(SettingsTextLeft, -1, line.Width - SettingsTextLeft - 32, 3).Pin(Side.LeftAndRight);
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
        var maxWidth = line.Width - SettingsTextLeft - SettingsTextRight;
        var width = label.Measure().X;
        if (width > maxWidth)
            label.FontSize = MathF.Max(minFontSize, MathF.Floor(fontSize * maxWidth / width));
        return label.At(SettingsTextLeft, 0, maxWidth, height).Pin(Side.LeftAndRight);
    }
}
