namespace Morvane.Game;

/// <summary>
/// Shows the download of a chapter in place of a level button. When the download has finished, presses the button to start the level.
/// </summary>
public sealed class ChapterDownloadGroupController : Behaviour
{
    private const float Radius = 84, Line = 22;

    private UIRect _downloadGroup = null!, _retryButtonTransform = null!;
    private CanvasGroup _canvasGroup = null!;
    private Label _chapterNameLabel = null!, _downloadStatusLabel = null!, _downloadPercentageLabel = null!;
    private Image _radialBarImage = null!;

    /// <summary>Animation of the level button that is replaced; null if there is none.</summary>
    public UIElementAnimation? buttonAnimationController { get; init; }

    /// <summary>Chapter to download. For a master level, this is the chapter whose board the level reuses.</summary>
    public static int RealChapterToDownload => PlayerProgressSO.RealChapterFromLevel(Progress.CurrentlyPlayingLevel);

    protected override void OnCreated()
    {
        _downloadGroup = Rect.AddPicture(Picture.plate).Sized(900, 256).Centred().Rect;
        _canvasGroup = _downloadGroup.Add<CanvasGroup>();
        var wheel = _downloadGroup.AddRect("Progress").Centred(142, 120, 2 * Radius, 2 * Radius);
        AddRing(Look.SecondPaper);
        _radialBarImage = AddRing(Look.Jade.Face).With(ring => ring.FillWay = FillWay.Clockwise);
        _downloadPercentageLabel = wheel.AddLabel("", Look.Text).With(label => label.Weight = Weight.Black).AutoFit(30, 44).Fill(Line + 4);
        _chapterNameLabel = _downloadGroup.AddLabel("", Look.Heading).With(label => label.Align = Align.Left).AutoFit(36, 60).At(256, 38, 470, 90);
        _downloadStatusLabel = _downloadGroup.AddLabel("", Look.Text).With(label => label.Align = Align.Left).AutoFit(28, 42).At(256, 120, 470, 90);
        _retryButtonTransform = _downloadGroup.AddRoundButton(Picture.replay_white, RetryDownloadButton, 70, Look.Jade).Centred(800, 116)
            .Named("RetryButton").Rect;
        _downloadGroup.Active = false;

        Image AddRing(Color color) => wheel.AddBox(Color.Clear, Radius).Fill().With(ring => (ring.Border, ring.BorderColor) = (Line, color));
    }

    protected override void OnDisabled() => App.Tweens.Kill(this);

    /// <summary>Hides the progress display, and resets it for the next download.</summary>
    public void ResetValues()
    {
        App.Tweens.Kill(this);
        UpdateDownloadUI(0);
        _chapterNameLabel.Text = Text($"chapter_name_{RealChapterToDownload}");
        _downloadStatusLabel.Text = Text("downloading");
        _retryButtonTransform.LocalScale = default;
        _downloadGroup.Active = false;
        _canvasGroup.Alpha = 0;
    }

    public void ShowChapterDownloadGroup()
    {
        ResetValues();
        buttonAnimationController?.Show(false);
        _downloadGroup.Active = true;
        _canvasGroup.FadeTo(1, 0.5f).Ease(Ease.OutQuad).On(this).Id("ChapterDownloadGroupFadeIn");
        App.Tasks.Call(1, Download, Object);
    }

    private void Download() =>
        ContentPacksManager.Instance.DownloadChapter(RealChapterToDownload, UpdateDownloadUI, HideChapterDownloadGroup);

    public void UpdateDownloadUI(float part)
    {
        App.Tweens.Kill(_radialBarImage);
        Show(part);
    }

    private void Show(float part)
    {
        _radialBarImage.Fill = part;
        _downloadPercentageLabel.Text = $"{100 * part:0}%";
    }

    public void HideChapterDownloadGroup(LoadStatus status)
    {
        // Don't start a level if the player has gone elsewhere in the meantime.
        if (!Running)
            return;
        if (status == LoadStatus.Failed)
        {
            _downloadStatusLabel.Text = Text("download_fail_retry");
            _retryButtonTransform.ScaleTo(1, 0.5f).Ease(Ease.OutBack).On(this).Id("ChapterDownloadGroupRetryButtonIn");
        }
        else if (status == LoadStatus.Succeeded)
        {
            // Show the full ring for a moment, even after a fast download.
            App.Tweens.Value(_radialBarImage.Fill, 1, 0.4f, Show).On(_radialBarImage);
            _canvasGroup.FadeTo(0, 0.5f).Delay(0.4f).Ease(Ease.InExpo).On(this).Id("ChapterDownloadGroupFadeOut");
            App.Tasks.Call(0.9f, PressButton, Object);
        }
    }

    private void PressButton()
    {
        _downloadGroup.Active = false;
        if (buttonAnimationController is not { } button)
            return;
        var place = GameManager.CurrentGameState;
        // Don't start the level if the player has opened something else.
        if (ScreensManager.IsOnTop(Object.GetInParents<ScreenBase>()))
            button.Object.Get<MultiTargetButton>()?.Tap();
        // Show the button again, unless a level has begun.
        App.Tasks.Call(1, () =>
        {
            if (GameManager.CurrentGameState == place)
                button.Show(true);
        }, Object);
    }

    public void RetryDownloadButton()
    {
        Download();
        _retryButtonTransform.ScaleTo(0, 0.4f).Ease(Ease.OutSine).On(this).Id("ChapterDownloadGroupRetryButtonOut");
    }
}
