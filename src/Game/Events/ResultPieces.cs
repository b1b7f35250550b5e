namespace Morvane.Game;

/// <summary>What the windows of tournaments are made of, besides the kit of all screens.</summary>
internal static class ResultPieces
{
    /// <summary>What a window says, on a dark field, in lines of about the same length.</summary>
    public static void AddWords(this UIRect window, string text, float y)
    {
        var well = window.AddPicture(Picture.well).At(44, y, 942, 212);
        var words = well.AddLabel(text, Look.Text);
        (words.Size, words.Color) = (50, Color.White);
        // Three lines need smaller letters.
        if (words.Measure(850).Y > 160)
            words.Size = 43;
        words.Balance(850).Centred(471, 104);
    }

    /// <summary>A cup with a place on it.</summary>
    /// <returns>The cup: what lies on it stands behind the place.</returns>
    public static UIRect AddTrophy(this UIRect stage, int position)
    {
        var cup = stage.AddPicture(Picture.win_tournament).Centred(471, 330, 560, 560).Rect;
        var pill = stage.AddPicture(Picture.rank_pill).Centred(471, 520, 330, 330);
        pill.AddLabel($"#{position}").On(Look.Violet, 92).Centred(165, 160, 250, 120);
        return cup;
    }

    /// <summary>A reward on a card of its own, in a window.</summary>
    /// <returns>Where it flies from.</returns>
    public static UIRect AddRewardCard(this UIRect window, Picture reward, int amount, float x, float width)
    {
        var card = window.AddPicture(Picture.card_white).Centred(x, 1033, width, 170);
        var line = card.AddRow(spacing: 28).Fill(new Edges(20, 0, 20, 10));
        var icon = line.AddPicture(reward, 126);
        line.AddLabel(Notation.SpacedNumber(amount), Look.Title);
        return icon.Rect;
    }

    /// <summary>Falls once.</summary>
    public static void AddConfetti(this UIRect page)
    {
        var confetti = page.AddRect("Confetti").Fill().Add(new Particles { Emission = Emissions.Confetti });
        confetti.Emit(60);
    }

    /// <summary>The way into the next level, over the lower edge of a window. A border around it needs room.</summary>
    public static GeneralLevelButton AddWindowLevelButton(this UIRect window, E_LevelButtonLocation location, string adPlace, float height)
    {
        var button = window.AddEventLevelButton(location, adPlace);
        button.At(195, height - (button.SetLevelButtonBorder() ? 170 : 140), 640, 212).Pin(Side.Bottom);
        button.SetLevel(Progress.CurrentlyPlayingLevel);
        return button;
    }
}
