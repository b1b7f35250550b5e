namespace Morvane.Game;

/// <summary>
/// Shows the progress of a chapter's download in place of a level button. After the download, starts the level by pressing that button.
/// </summary>
/// <param name="buttonAnimationController">Shows and hides the level button.</param>
public sealed class ChapterDownloadGroupController(MultiTargetButton levelButton, UIElementAnimation buttonAnimationController) : Behaviour
{
    private const float RingRadius = 84, RingThickness = 22;

    private UIRect _downloadGroup = null!;
    private CanvasGroup _canvasGroup = null!;
    private Label _chapterNameLabel = null!, _downloadStatusLabel = null!;

    /// <summary>Ring that fills up during the download.</summary>
    private Image _radialBarImage = null!;
    private Label _downloadPercentageLabel = null!;
    private UIRect _retryButtonTransform = null!;

    /// <summary>Chapter to download. For a master level, this is the chapter whose board the level reuses.</summary>
    public static int RealChapterToDownload => PlayerProgressSO.RealChapterFromLevel(Progress.CurrentlyPlayingLevel);

    protected override void OnCreated()
    {
        _downloadGroup = Rect.AddPicture(Picture.plate).Sized(900, 256).Centred().Rect;
        _canvasGroup = _downloadGroup.Add<CanvasGroup>();
        AddProgressRing();
        _chapterNameLabel = _downloadGroup.AddLabel("", Theme.StyleHeading).AutoFit(36, 60).At(256, 38, 470, 90);
        _chapterNameLabel.Align = Align.Left;
        _downloadStatusLabel = _downloadGroup.AddLabel("", Theme.StyleText).AutoFit(28, 42).At(256, 120, 470, 90);
        _downloadStatusLabel.Align = Align.Left;
        _retryButtonTransform = _downloadGroup.AddRoundButton(Picture.replay_white, RetryDownloadButton, 70, Theme.Jade).Centred(800, 116)
            .Named("RetryButton").Rect;
        _downloadGroup.Active = false;
    }

    private void AddProgressRing()
    {
        var container = _downloadGroup.AddRect("Progress").Centred(142, 120, 2 * RingRadius, 2 * RingRadius);
        AddRing(container, Theme.DarkPaper);
        _radialBarImage = AddRing(container, Theme.Jade.MainColor);
        _radialBarImage.FillDirection = FillDirection.Clockwise;
        _downloadPercentageLabel = container.AddLabel("", Theme.StyleText).AutoFit(30, 44).Fill(RingThickness + 4);
        _downloadPercentageLabel.Weight = FontWeight.Black;
    }

    private static Image AddRing(UIRect container, Color color)
    {
        var ring = container.AddBox(Color.Clear, RingRadius).Fill();
        ring.BorderWidth = RingThickness;
        ring.BorderColor = color;
        return ring;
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
        buttonAnimationController.Show(false);
        _downloadGroup.Active = true;
        _canvasGroup.FadeTo(1, 0.5f).SetEase(Ease.OutQuad).SetTarget(this).SetId("ChapterDownloadGroupFadeIn");
        App.Tasks.RunDelayed(1, DownloadChapter, Object);
    }

    private void DownloadChapter() =>
        ContentPacksManager.Instance.DownloadChapter(RealChapterToDownload, UpdateDownloadUI, HideChapterDownloadGroup);

    /// <param name="progress">Downloaded part of the chapter, from 0 to 1.</param>
    public void UpdateDownloadUI(float progress)
    {
        App.Tweens.Kill(_radialBarImage);
        ShowProgress(progress);
    }

    private void ShowProgress(float progress)
    {
        _radialBarImage.FillAmount = progress;
        _downloadPercentageLabel.Text = $"{100 * progress:0}%";
    }

    /// <summary>Called when the download has ended. After a success, hides the progress and starts the level. After a failure, offers to try again.</summary>
    public void HideChapterDownloadGroup(LoadStatus status)
    {
        // Don't start a level if the player has left the screen in the meantime.
        if (!IsActiveAndEnabled)
            return;
        if (status == LoadStatus.Failed)
        {
            _downloadStatusLabel.Text = Text("download_fail_retry");
            _retryButtonTransform.ScaleTo(1, 0.5f).SetEase(Ease.OutBack).SetTarget(this).SetId("ChapterDownloadGroupRetryButtonIn");
        }
        else if (status == LoadStatus.Succeeded)
        {
            // Show the full ring for a moment, even after a fast download.
            App.Tweens.AnimateValue(_radialBarImage.FillAmount, 1, 0.4f, ShowProgress).SetTarget(_radialBarImage);
            _canvasGroup.FadeTo(0, 0.5f).SetDelay(0.4f).SetEase(Ease.InExpo).SetTarget(this).SetId("ChapterDownloadGroupFadeOut");
            App.Tasks.RunDelayed(0.9f, SimulateLevelButtonTap, Object);
        }
    }

    private void SimulateLevelButtonTap()
    {
        _downloadGroup.Active = false;
        var initialState = GameManager.CurrentGameState;
        // Don't start the level if the player has opened another screen.
        if (ScreensManager.IsOnTop(Object.GetBehaviourInParents<ScreenBase>()))
            levelButton.Tap();
        App.Tasks.RunDelayed(1, ShowButtonUnlessLevelStarted, Object);

        void ShowButtonUnlessLevelStarted()
        {
            if (GameManager.CurrentGameState == initialState)
                buttonAnimationController.Show(true);
        }
    }

    public void RetryDownloadButton()
    {
        DownloadChapter();
        _retryButtonTransform.ScaleTo(0, 0.4f).SetEase(Ease.OutSine).SetTarget(this).SetId("ChapterDownloadGroupRetryButtonOut");
    }
}
