namespace Morvane.Game;

/// <summary>The elements of the loading screen: logo, progress bar, and a line that says what the game is waiting for.</summary>
internal sealed class LoadingScreenView
{
    private readonly UIRect _page;
    private readonly CanvasGroup _logo;
    private readonly Image _statusPanel;
    private readonly Label _statusLabel;

    public LoadingScreenView(UIRect page)
    {
        _page = page;
        _logo = page.AddLogo().Rect.Add(new CanvasGroup { Alpha = 0 });
        Bar = AddLoadingBar();
        _statusPanel = page.AddBox(Theme.Paper.WithAlpha(0.88f), 38).Centred(621, 2194, 0, 76).Pin(Side.Bottom).Named("Process");
        _statusLabel = _statusPanel.AddLabel("", Theme.StyleText);
        _statusPanel.SizeToContent(new Edges(40, 12));
        _statusPanel.Object.Active = false;
    }

    public LoadingBar Bar { get; }

    private LoadingBar AddLoadingBar()
    {
        var groove = _page.AddPicture(Picture.loading_groove).At(91, 2024).Pin(Side.Bottom);
        var bar = groove.Rect.AddRect("Bar").At(30, 26, 1000, 52);
        var filledPart = bar.AddPicture(Picture.filling_jade).Rect;
        var progressBar = bar.Add(new ProgressBar(filledPart));
        return bar.Add(new LoadingBar(progressBar));
    }

    public void FadeInLogo() => _logo.FadeTo(1, 0.5f).SetId("LogoFadeIn");

    public void StopAnimations() => _page.App.Tweens.Kill("LogoFadeIn");

    /// <summary>
    /// Shows what the game is waiting for. An empty text hides the label. The label appears after half a second, so that it doesn't flash for short
    /// steps.
    /// </summary>
    public void ShowStatus(string text)
    {
        _statusLabel.Text = text;
        if (text.Length == 0)
            _statusPanel.Object.Active = false;
        else if (!_statusPanel.Object.Active)
            _page.App.Tasks.RunDelayed(0.5f, () => _statusPanel.Object.Active = _statusLabel.Text.Length > 0, _page);
    }
}
