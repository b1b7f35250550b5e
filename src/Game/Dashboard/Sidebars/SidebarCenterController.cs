using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// The centre of the dashboard: the logo, the player's wisdom points, and the buttons that start levels. After a level, the result is shown instead.
/// </summary>
public sealed class SidebarCenterController : Sidebar
{
    /// <summary>Distance by which the level buttons move down if there is no bottom bar, in design units.</summary>
    private const float BottomBarSpace = 120;

    /// <summary>Minimum height of the page for a level button of full size, in design units.</summary>
    private const float MinPageHeightForFullSizeButton = 2480;

    private CanvasGroup _dashboardCanvasGroup = null!;
    private MorvaneLogoAnimations _logo = null!;
    private Counter _wisdomCounter = null!;
    private UIRect _levelButtonContainer = null!;
    private ResultScreens _results = null!;

    /// <summary>Null while the dashboard's scene isn't loaded.</summary>
    public static SidebarCenterController? Instance { get; private set; }

    /// <summary>Whether a level is being started.</summary>
    public bool LevelButtonAlreadyPressed { get; set; }

    /// <summary>Whether an ad was shown after the level. The result then appears without a delay.</summary>
    public bool interstitialAdShownAfterWin { get; set; }

    public UIRect dashboardGroup { get; private set; } = null!;
    public LevelResult resultScreenGroup => _results.RegularLevel;
    public DailyChallengeResult dailyChallengeResultScreenGroup => _results.DailyChallenge;

    /// <summary>Result screen of the current or last level.</summary>
    public ResultScreen CurrentResultScreen => _results.CurrentScreen;
    public SubchapterTransition subchapterTransitionGroup { get; private set; } = null!;

    /// <summary>Invisible element that determines the vertical position and scale of the button columns on both sides. Not used in wide windows.</summary>
    public UIRect sunReferenceDashboard { get; private set; } = null!;

    public UIElementAnimation dashboardWisdomAnimationElement { get; private set; } = null!;
    public GeneralLevelButton dashboardLevelButton { get; private set; } = null!;

    /// <summary>Button of the daily challenge.</summary>
    public DailyChallengeButtonController dailyChallengeManager { get; private set; } = null!;

    protected override void OnCreated()
    {
        base.OnCreated();
        Instance = this;
        dashboardGroup = Rect.AddRect("Dashboard").Fill();
        BuildDashboard(dashboardGroup);
        _results = new ResultScreens(Rect);
        subchapterTransitionGroup = Rect.AddRect("SubchapterTransition").Fill().Add<SubchapterTransition>();
        _results.Hide();
    }

    private void BuildDashboard(UIRect page)
    {
        _dashboardCanvasGroup = page.Add<CanvasGroup>();
        sunReferenceDashboard = page.AddRect("Sun").Centred(621, 1100).Pin(Side.Top);
        _logo = page.AddLogo();
        // The logo starts where the loading screen has shown it.
        _logo.Rect.MoveAnchoredYTo(_logo.Rect.AnchoredPosition.Y + Logo.DashboardOffsetY, 0.6f).SetEase(Ease.InOutQuad);
        _wisdomCounter = page.AddCornerContainer(Side.Right).AddCounter(Picture.wisdom, "").Named("Wisdom");
        dashboardWisdomAnimationElement = _wisdomCounter.AddAnimation(E_ElementAppearAnimationType.popUp);
        BuildLevelButtons(page);
        page.AddWindowLayout(FitDashboardToWindow);
    }

    private void BuildLevelButtons(UIRect page)
    {
        _levelButtonContainer = page.AddRect("Ways").Fill();
        // Hide the level buttons at first, because a new player goes directly to the first level.
        _levelButtonContainer.Active = false;
        dashboardLevelButton = _levelButtonContainer.AddLevelButton(E_LevelButtonLocation.Dashboard, LoadLevelButtonPressed)
            .Centred(621, 1927, 782, 276).Pin(Side.Bottom);
        dashboardLevelButton.Button.Named("PlayButton");
        dashboardLevelButton.ShowButton(false);
        dailyChallengeManager = _levelButtonContainer.AddDailyChallengeButton(DailyChallengeButton).At(292, 2136).Pin(Side.Bottom);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(ScreensManager.OnCurrentScreenClosed, _results.OnScreenClosed);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    /// <summary>Adapts the dashboard to the window. Also called when the coins appear, because the wisdom counter may have to make room for them.</summary>
    internal void FitDashboardToWindow()
    {
        PlaceWisdomCounter();
        PlaceLevelButtons();
    }

    private void PlaceWisdomCounter()
    {
        if (WideLayout.IsActive(App))
        {
            // The logo covers the usual position of the counter. Place it beside the coins or, if they are hidden, in their place.
            var hasCoins = SidebarTopController.Instance is { AreCoinsVisible: true };
            _wisdomCounter.At(hasCoins ? 574 : 914, 66);
        }
        else
            _wisdomCounter.Centred(640 - WideLayout.GetSideMargin(App), 770);
        _wisdomCounter.Pin(Side.Top);
    }

    private void PlaceLevelButtons()
    {
        var isWide = WideLayout.IsActive(App);
        // Place the buttons above the bottom bar, or lower if there is no bar.
        var hasBar = SidebarsManager.Instance is { sidebarBottomGroupController.HasButtons: true };
        var y = hasBar ? 0 : -BottomBarSpace;
        if (isWide)
            y -= 70;
        _levelButtonContainer.AnchoredPosition = new(0, y);
        // In short windows, the side columns reach down to the level button. Make the button smaller, so that its border fits between them.
        var isShort = !isWide && dashboardGroup.Height < MinPageHeightForFullSizeButton;
        dashboardLevelButton.Rect.LocalScale = new(isShort ? 0.92f : 1);
    }

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (previous is game_result or game_result_final)
            _results.StopAnimation(canContinue: current != game_result_final);
        SetDashboardVisible(current == dashboard);
        switch (current)
        {
            case dashboard:
                _results.Leave();
                Progress.UpdateCurrentlyPlayingLevel();
                if (previous == game)
                    yield return Wait.For(C_ShowDashboardAfterBoard());
                ShowUIElements();
                break;
            case game:
                LevelButtonAlreadyPressed = false;
                _results.Leave();
                break;
            case game_result:
                if (previous == shop)
                    yield return Wait.For(_results.C_ShowAfterShop());
                else
                    yield return Wait.For(_results.C_ShowAfterWin(waitsForLastTiles: !interstitialAdShownAfterWin));
                break;
            case game_result_final:
                _results.ShowCurrentScreen();
                break;
            default:
                if (Places.Find(current) is { HidesLevelResults: true })
                    _results.Hide();
                break;
        }
    }

    /// <summary>Shows the dashboard when the board has disappeared. Its elements are hidden, and the caller lets them appear with an animation.</summary>
    private IEnumerator<Wait> C_ShowDashboardAfterBoard()
    {
        dashboardGroup.Active = false;
        dashboardWisdomAnimationElement.Show(false);
        dashboardLevelButton.ShowButton(false);
        dailyChallengeManager.Show(false);
        yield return Wait.Seconds(BoardHideDuration);
        SetDashboardVisible(true);
        Run(_logo.C_StartAnimations());
    }

    /// <summary>Updates the wisdom counter and the level button, and shows all elements of the dashboard.</summary>
    public void ShowUIElements()
    {
        LevelButtonAlreadyPressed = false;
        _levelButtonContainer.Active = true;
        _wisdomCounter.Amount = Inventory.Wisdom;
        dashboardLevelButton.SetLevel(Progress.CurrentlyPlayingLevel);
        dashboardLevelButton.SetLevelButtonBorder();
        FitDashboardToWindow();
        dashboardWisdomAnimationElement.Show(true);
        dashboardLevelButton.ShowButton(true, 0.2f);
        dailyChallengeManager.Show(true);
    }

    /// <summary>Shows the dashboard immediately, or fades it out.</summary>
    private void SetDashboardVisible(bool isVisible)
    {
        App.Tweens.Kill(_dashboardCanvasGroup);
        _dashboardCanvasGroup.ReceivesInput = isVisible;
        if (isVisible)
        {
            dashboardGroup.Active = true;
            _dashboardCanvasGroup.Alpha = 1;
        }
        else if (dashboardGroup.Active)
            _dashboardCanvasGroup.FadeTo(0, 0.2f).OnComplete(() => dashboardGroup.Active = false);
    }

    /// <summary>Starts the next level. If the selected tileset is missing, first asks the player whether to use the original one.</summary>
    public void LoadLevelButtonPressed() => ContentPacksManager.Instance.CheckSelectedTilesetExistsandDownloadIfNot(LoadLevelButton);

    /// <summary>Starts the next level, after an ad if one is due. If the level's chapter isn't installed, offers to download the chapter instead.</summary>
    public void LoadLevelButton()
    {
        LevelButtonAlreadyPressed = true;
        var packs = ContentPacksManager.Instance;
        if (packs.IsChapterDownloaded(Progress.CurrentlyPlayingLevelChapter))
            packs.CheckIfLevelCanBeLoaded(Progress.CurrentlyPlayingLevel, StartLevelAfterAd, onFailed: () => LevelButtonAlreadyPressed = false);
        else
            ShowChapterMustBeDownloadedPopup();
        packs.AutoDLCDownload();
    }

    private void StartLevelAfterAd() => AdsMediatorManager.Instance.ShowInterstitialAd(StartLevel, "Level Start");

    public void ShowChapterMustBeDownloadedPopup()
    {
        // No level is starting, so popups may open again.
        LevelButtonAlreadyPressed = false;
        var isOnDashboard = GameManager.CurrentGameState == dashboard;
        var button = isOnDashboard ? dashboardLevelButton : resultScreenGroup.resultScreenLevelButton;
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.download_dlc_chapter, button.ShowChapterDownloadGroup);
    }

    /// <summary>Starts the next level. Its chapter must already be installed.</summary>
    public void StartLevel()
    {
        var level = Progress.CurrentlyPlayingLevel;
        Log.Breadcrumb($"Level {level}, chapter {PlayerProgressSO.RealChapterFromLevel(level)}");
        Gameplay.selectedLevelType = E_LevelType.Regular;
        TransitionLock.Acquire();
        SidebarsManager.Instance?.sidebarMiddleRightController.Button<CoinsForAdButtonController>().UpdateLevelsWithoutClaimingCoins();
        GameManager.Instance.MoveToGameState(game);
        BackgroundsController.Instance?.SetChapterBackground(
            Progress.CurrentlyPlayingLevelChapter, Progress.CurrentlyPlayingLevelSubchapter, E_BackgroundAnimation.Fade);
        App.Tasks.RunDelayed(0.2f, () => GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame), Object);
    }

    /// <summary>Starts today's challenge. If it is already completed, opens the calendar instead.</summary>
    public void DailyChallengeButton()
    {
        if (DailyChallenges.IsTodayChallengeCompleted)
        {
            Places.Enter(daily_challenge_calendar);
            return;
        }
        ContentPacksManager.Instance.CheckSelectedTilesetExistsandDownloadIfNot(static () => DailyChallengeManager.Instance?.LoadTodayDailyChallenge());
    }

    /// <summary>Returns from the result of a daily challenge to the calendar.</summary>
    public void ProceedOnDailyChallengeResultButton() => dailyChallengeResultScreenGroup.ProceedOnDailyChallengeResultButton();
}
