namespace Morvane.Game;

/// <summary>Interface elements that only tournament windows use.</summary>
internal static class TournamentWindowExtensions
{
    /// <summary>Adds a text on a dark panel, broken into lines of similar length.</summary>
    public static void AddMessage(this UIRect window, string text, float y)
    {
        var well = window.AddPicture(Picture.well).At(44, y, 942, 212);
        var words = well.AddLabel(text, Theme.StyleText);
        words.FontSize = 50;
        words.Color = Color.White;
        // Use a smaller font if the text needs three lines.
        if (words.Measure(850).Y > 160)
            words.FontSize = 43;
        words.WrapEvenly(850).Centred(471, 104);
    }

    /// <summary>Adds a trophy with the player's or the club's rank on it.</summary>
    /// <returns>The trophy. Its children are drawn behind the rank.</returns>
    public static UIRect AddTrophy(this UIRect stage, int rank)
    {
        var cup = stage.AddPicture(Picture.win_tournament).Centred(471, 330, 560, 560).Rect;
        var pill = stage.AddPicture(Picture.rank_pill).Centred(471, 520, 330, 330);
        pill.AddLabel($"#{rank}").StyleForColor(Theme.Violet, 92).Centred(165, 160, 250, 120);
        return cup;
    }

    /// <summary>Adds a card with a reward to a window.</summary>
    /// <returns>Icon from which the reward flies to the player's balance.</returns>
    public static UIRect AddRewardCard(this UIRect window, Picture reward, int amount, float x, float width)
    {
        var card = window.AddPicture(Picture.card_white).Centred(x, 1033, width, 170);
        var line = card.AddRow(spacing: 28).Fill(new Edges(20, 0, 20, 10));
        var icon = line.AddPicture(reward, 126);
        line.AddLabel(Notation.SpacedNumber(amount), Theme.StyleTitle);
        return icon.Rect;
    }

    /// <summary>Adds the button that closes a window with results.</summary>
    /// <param name="hasReward">Whether the window has a card with a reward above the button.</param>
    public static void AddResultButton(this UIRect window, bool hasReward, Action onTapped)
    {
        var text = Text(hasReward ? "collect_upper" : "continue_upper");
        window.AddButton(Theme.Jade, text, onTapped, fontSize: 84).At(205, hasReward ? 1224 : 1020, 620, 184).Named("Collect");
    }

    /// <summary>Drops confetti once, all over the window, as soon as the page is shown.</summary>
    public static void AddConfetti(this UIRect page)
    {
        var canvasSize = page.App.Camera.CanvasSize;
        var pieceCount = (int)(60 * canvasSize.X / page.Width);
        // The page is still inactive while it is being built. Without ContinuesWhenShownAgain, the confetti would never appear.
        var burst = Emissions.Confetti with { BurstCount = pieceCount, ParticlesPerSecond = 0, ContinuesWhenShownAgain = true };
        page.AddRect("Confetti").Sized(canvasSize.X, canvasSize.Y).Centred().AddEffect(burst).Play();
    }

    /// <summary>Adds a button that starts the next level, at the lower edge of a window. A button with a border is placed a little higher.</summary>
    public static GeneralLevelButton AddWindowLevelButton(this UIRect window, E_LevelButtonLocation location, string adPlacement, float height)
    {
        var button = window.AddEventLevelButton(location, adPlacement);
        var hasBorder = button.SetLevelButtonBorder();
        button.At(195, height - (hasBorder ? 170 : 140), 640, 212).Pin(Side.Bottom);
        button.SetLevel(Progress.CurrentlyPlayingLevel);
        return button;
    }
}
