using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// The centre of the dashboard: the logo, the player's wisdom points, and the buttons that start levels. After a level, the result is shown instead.
/// </summary>
public sealed partial class SidebarCenterController : Sidebar
{
    /// <summary>Distance by which the level buttons move down if there is no bottom bar, in design units.</summary>
    private const float BottomBarSpace = 120;

    /// <summary>Minimum height of the page for a level button of full size, in design units.</summary>
    private const float MinPageHeightForFullSizeButton = 2480;

    private CanvasGroup _dashboardCanvasGroup = null!;
    private MorvaneLogoAnimations _logo = null!;
    private Counter _wisdomCounter = null!;
    private UIRect _levelButtonContainer = null!;

    /// <summary>Null while the dashboard's scene isn't loaded.</summary>
    public static SidebarCenterController? Instance { get; private set; }

    /// <summary>Whether a level is being started.</summary>
    public bool LevelButtonAlreadyPressed { get; set; }

    public UIRect dashboardGroup { get; private set; } = null!;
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
        AddResultScreens();
        subchapterTransitionGroup = Rect.AddRect("SubchapterTransition").Fill().Add<SubchapterTransition>();
        ShowResultScreen(null);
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
        Listen(ScreensManager.OnCurrentScreenClosed, StartDetectingTouchAfterTimerChallengeScreenIsClosed);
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
            InterruptResultAnimation(current);
        SetDashboardVisible(current == dashboard);
        switch (current)
        {
            case dashboard:
                ShowResultScreen(null);
                Progress.UpdateCurrentlyPlayingLevel();
                if (previous == game)
                    yield return Wait.For(C_ShowDashboardAfterBoard());
                ShowUIElements();
                break;
            case game:
                LevelButtonAlreadyPressed = false;
                ShowResultScreen(null);
                break;
            case game_result:
                yield return Wait.For(C_ShowResult(previous));
                break;
            case game_result_final:
                ShowResultScreen(CurrentResultScreen);
                break;
            default:
                if (Places.Find(current) is { HidesLevelResults: true })
                    ShowResultScreen(null);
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
}
