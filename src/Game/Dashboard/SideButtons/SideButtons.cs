namespace Morvane.Game;

public static class SideButtons
{
    /// <summary>The face of a side button: a round stone with a picture, and a word at its foot.</summary>
    /// <returns>What is written there.</returns>
    public static Label AddSideFace(this UIRect button, Picture icon, Action tapped)
    {
        button.AddRoundButton(icon, tapped, 85).Fill();
        return button.AddSideWord();
    }

    /// <summary>The word alone, at the foot of whatever the button looks like.</summary>
    public static Label AddSideWord(this UIRect button)
    {
        var plate = button.AddBox(Look.Violet, 23).Named("Plate");
        plate.Corner = 23;
        var word = plate.AddLabel("", Look.Text).With(label => (label.Color, label.Size) = (Color.White, 32));
        plate.Fitted(new Edges(22, 3)).Centred(85, 184);
        return word;
    }
}
