using Morvane.Rules;

namespace Morvane.Game;

public sealed partial class NoMoreMovesScreen
{
    private const float Width = 1030, Margin = 46, InnerWidth = Width - 2 * Margin;

    /// <summary>Height of the panel if it has the button for a second chance, and by how much it is lower without this button.</summary>
    private const float Height = 1400, ReviveHeight = 215;

    private UIRect _panel = null!;
    private ChapterView _chapterView = null!;
    private Button _reviveButton = null!, _skipButton = null!;

    /// <summary>Prices on the button for a second chance. Only one of them is visible.</summary>
    private UIRect _adPrice = null!, _coinPrice = null!;

    /// <summary>Buttons to play the level again. The second one is highlighted, and replaces the first if there is no second chance.</summary>
    private Button _replayButton = null!, _mainReplayButton = null!;

    protected override void Build(UIRect page)
    {
        _panel = page.AddPanel().Sized(Width, Height).Centred().Rect;
        _chapterView = _panel.AddRect("Picture").At(Margin, 134, InnerWidth, 620).Pin(Side.Top).Add(new ChapterView(centreY: 0.4f));
        // Picture of a sad tile above a full queue bar.
        _chapterView.ForegroundRect.AddPicture(Picture.no_more_moves).At(6.6f, 88, 909, 511);
        _panel.AddRibbon(Text("no_more_moves"), Theme.Coral).At((Width - 800) / 2, -66, 800, 150).Pin(Side.Top);

        AddReviveButton();
        AddOtherChoices();
    }

    private void AddReviveButton()
    {
        _reviveButton = _panel.AddButton(Theme.Jade, "", Revive).At(Margin, 784, InnerWidth, 192).Pin(Side.Top).Named("Revive");
        _reviveButton.AddLabel(Text("one_more_chance_upper")).StyleForColor(Theme.Jade, 60).At(40, 16, InnerWidth - 80, 76).WordWrap = false;
        _adPrice = AddPrice("Ad", Picture.ad, Text("watch_an_ad"), fontSize: 42);
        _coinPrice = AddPrice("Coins", Picture.coin, $"{Prices.Revive}", fontSize: 50);
    }

    private UIRect AddPrice(string name, Picture icon, string text, float fontSize)
    {
        var plate = _reviveButton.AddBox(Color.FromHex("#17694C").WithAlpha(0.55f), cornerRadius: 33).Named(name);
        var row = plate.AddRow(spacing: 18).Fill(new Edges(30, 0));
        row.AddPicture(icon, 62);
        row.AddLabel(text, fontSize).Weight = FontWeight.Black;
        return plate.SizeToContent(minWidth: 470, minHeight: 66).Centred(InnerWidth / 2, 129).Rect;
    }

    private void AddOtherChoices()
    {
        const float Gap = 28, HalfWidth = (InnerWidth - Gap) / 2, RightX = HalfWidth + Gap;
        var choices = _panel.AddRect("Choices").At(Margin, Height - 401, InnerWidth, 334).Pin(Side.Bottom);
        _skipButton = choices.AddButton(Theme.Blue, Text("skip_level_upper"), SkipLevel, Picture.ad, 56).At(0, 0, InnerWidth, 158).Named("Skip");
        choices.AddButton(Theme.Stone, Text("home_upper"), GoHome, Picture.home, 48).At(0, 184, HalfWidth, 150).Named("Home");
        _replayButton = choices.AddButton(Theme.Stone, Text("replay_upper"), Replay, Picture.replay, 48).At(RightX, 184, HalfWidth, 150).Named("Replay");
        _mainReplayButton = choices.AddButton(Theme.Jade, Text("replay_upper"), Replay, Picture.replay_white, 48).At(RightX, 184, HalfWidth, 150)
            .Named("Replay");
    }

    private void ShowButtons(bool canRevive)
    {
        _panel.Height = canRevive ? Height : Height - ReviveHeight;
        _reviveButton.Object.Active = canRevive;
        // If the second chance costs coins, don't let Enter or Space press the button. Otherwise, the player could spend coins by accident.
        _reviveButton.IsMain = _rewardButtonAction != ReviveButtonAction.coins;
        _adPrice.Active = _rewardButtonAction == ReviveButtonAction.ad;
        _coinPrice.Active = _rewardButtonAction == ReviveButtonAction.coins;
        _replayButton.Object.Active = canRevive;
        _mainReplayButton.Object.Active = !canRevive;
        _skipButton.SetLocked(!_rewardedAdAvailable);
    }
}
