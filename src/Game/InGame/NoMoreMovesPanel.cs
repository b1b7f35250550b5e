using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Panel of the <see cref="NoMoreMovesScreen"/>, with the buttons for the player's choices.</summary>
internal sealed class NoMoreMovesPanel
{
    private const float Width = 1030, Margin = 46, InnerWidth = Width - 2 * Margin;

    /// <summary>Height of the panel if it has the button for a second chance, and by how much it is lower without this button.</summary>
    private const float Height = 1400, ReviveHeight = 215;

    private readonly UIRect _panel;
    private readonly ChapterView _chapterView;
    private readonly Button _reviveButton, _skipButton;

    /// <summary>Prices on the button for a second chance. Only one of them is visible.</summary>
    private readonly UIRect _adPrice, _coinPrice;

    /// <summary>Buttons to play the level again. The second one is highlighted, and replaces the first if there is no second chance.</summary>
    private readonly Button _replayButton, _mainReplayButton;

    public NoMoreMovesPanel(UIRect page, Action revive, Action skipLevel, Action goHome, Action replay)
    {
        _panel = page.AddPanel().Sized(Width, Height).Centred().Rect;
        _chapterView = _panel.AddRect("Picture").At(Margin, 134, InnerWidth, 620).Pin(Side.Top).Add(new ChapterView(centreY: 0.4f));
        // Picture of a sad tile above a full queue bar.
        _chapterView.ForegroundRect.AddPicture(Picture.no_more_moves).At(6.6f, 88, 909, 511);
        _panel.AddRibbon(Text("no_more_moves"), Theme.Coral).At((Width - 800) / 2, -66, 800, 150).Pin(Side.Top);

        _reviveButton = _panel.AddButton(Theme.Jade, "", revive).At(Margin, 784, InnerWidth, 192).Pin(Side.Top).Named("Revive");
        _reviveButton.AddLabel(Text("one_more_chance_upper")).StyleForColor(Theme.Jade, 60).At(40, 16, InnerWidth - 80, 76).WordWrap = false;
        _adPrice = AddPrice("Ad", Picture.ad, Text("watch_an_ad"), fontSize: 42);
        _coinPrice = AddPrice("Coins", Picture.coin, $"{Prices.Revive}", fontSize: 50);

        const float Gap = 28, HalfWidth = (InnerWidth - Gap) / 2, RightX = HalfWidth + Gap;
        var choices = _panel.AddRect("Choices").At(Margin, Height - 401, InnerWidth, 334).Pin(Side.Bottom);
        _skipButton = choices.AddButton(Theme.Blue, Text("skip_level_upper"), skipLevel, Picture.ad, 56).At(0, 0, InnerWidth, 158).Named("Skip");
        choices.AddButton(Theme.Stone, Text("home_upper"), goHome, Picture.home, 48).At(0, 184, HalfWidth, 150).Named("Home");
        _replayButton = choices.AddButton(Theme.Stone, Text("replay_upper"), replay, Picture.replay, 48).At(RightX, 184, HalfWidth, 150).Named("Replay");
        _mainReplayButton = choices.AddButton(Theme.Jade, Text("replay_upper"), replay, Picture.replay_white, 48).At(RightX, 184, HalfWidth, 150)
            .Named("Replay");
    }

    private UIRect AddPrice(string name, Picture icon, string text, float fontSize)
    {
        var plate = _reviveButton.AddBox(Color.FromHex("#17694C").WithAlpha(0.55f), cornerRadius: 33).Named(name);
        var row = plate.AddRow(spacing: 18).Fill(new Edges(30, 0));
        row.AddPicture(icon, 62);
        row.AddLabel(text, fontSize).Weight = FontWeight.Black;
        return plate.SizeToContent(minWidth: 470, minHeight: 66).Centred(InnerWidth / 2, 129).Rect;
    }

    /// <summary>Updates the picture to the current background of the level.</summary>
    public void RefreshPicture() => _chapterView.Refresh();

    /// <param name="canRevive">Whether the player can have a second chance.</param>
    /// <param name="isAdAvailable">Whether the player can watch an ad. Otherwise a second chance costs coins, and the level can't be skipped.</param>
    public void ShowChoices(bool canRevive, bool isAdAvailable)
    {
        _panel.Height = canRevive ? Height : Height - ReviveHeight;
        _reviveButton.Object.Active = canRevive;
        // If the second chance costs coins, don't let Enter or Space press the button. Otherwise, the player could spend coins by accident.
        _reviveButton.IsMain = isAdAvailable;
        _adPrice.Active = isAdAvailable;
        _coinPrice.Active = !isAdAvailable;
        _replayButton.Object.Active = canRevive;
        _mainReplayButton.Object.Active = !canRevive;
        _skipButton.SetLocked(!isAdAvailable);
    }
}
