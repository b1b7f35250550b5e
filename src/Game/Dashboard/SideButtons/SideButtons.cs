namespace Morvane.Game;

public static class SideButtons
{
    /// <summary>The face of a side button: a round stone with a picture, and a word at its foot.</summary>
    /// <returns>What is written there.</returns>
    public static Label AddSideFace(this UIRect button, Picture icon, Action tapped) => button.AddRoundButton(icon, tapped, 85).Fill().Rect.AddSideWord();

    /// <summary>The word alone, at the foot of whatever the button looks like. Who taps it means the button.</summary>
    public static Label AddSideWord(this UIRect face)
    {
        var plate = face.AddBox(Look.Violet, 23).Named("Plate");
        plate.TakesTouch = true;
        var word = plate.AddLabel("", Look.Text).With(label => (label.Color, label.Size) = (Color.White, 32));
        plate.Fitted(new Edges(22, 3)).Centred(85, 184);
        return word;
    }
}
