namespace Morvane.Game;

public static class SideButtons
{
    /// <summary>Adds the visuals of a side button: a round stone with an icon, and a label at its lower edge.</summary>
    public static Label AddSideFace(this UIRect button, Picture icon, Action tapped) => button.AddRoundButton(icon, tapped, 85).Fill().Rect.AddSideWord();

    /// <summary>Adds only the label, for buttons with other visuals. A tap on the label presses the button.</summary>
    public static Label AddSideWord(this UIRect face)
    {
        var plate = face.AddBox(Look.Violet, 23).Named("Plate");
        plate.TakesTouch = true;
        var word = plate.AddLabel("", Look.Text).With(label => (label.Color, label.Size) = (Color.White, 32));
        plate.Fitted(new Edges(22, 3)).Centred(85, 184);
        return word;
    }
}
