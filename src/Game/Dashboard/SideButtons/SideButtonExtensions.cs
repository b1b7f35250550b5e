namespace Morvane.Game;

public static class SideButtonExtensions
{
    /// <summary>Adds the content of a side button: a round stone with an icon, which reacts to taps, and a label at its lower edge.</summary>
    /// <returns>The label.</returns>
    public static Label AddSideButtonContent(this UIRect button, Picture icon, Action tapped) =>
        button.AddRoundButton(icon, tapped, 85).Fill().Rect.AddSideButtonLabel();

    /// <summary>Adds only the label at the lower edge, for buttons that have their own picture. A tap on the label presses the button.</summary>
    public static Label AddSideButtonLabel(this UIRect face)
    {
        var plate = face.AddBox(Theme.Violet, 23).Named("Plate");
        plate.ReceivesInput = true;
        var label = plate.AddLabel("", Theme.StyleText);
        label.Color = Color.White;
        label.FontSize = 32;
        plate.SizeToContent(new Edges(22, 3)).Centred(85, 184);
        return label;
    }
}
