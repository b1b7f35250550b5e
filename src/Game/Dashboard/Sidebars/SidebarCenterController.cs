using E_LevelType = Morvane.Rules.E_LevelType;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// The centre of the dashboard: the logo, the player's wisdom points, and the buttons that start levels. After a level, the result is shown instead.
/// </summary>
public sealed partial class SidebarCenterController : Sidebar
{
    /// <summary>Seconds until the result is shown after a win. The last tiles fly away in the meantime.</summary>
    private const float ResultDelayAfterWin = 1.8f;

    /// <summary>Seconds after a win in which taps don't skip the animation, because they may still be meant for a tile.</summary>
    private const float AnimationSkipDelay = Pointer.DoubleClickSeconds;

    /// <summary>Distance by which the level buttons move down if there is no bottom bar, in design units.</summary>
    private const float BottomBarSpace = 120;

    /// <summary>Minimum height of the page for a level button of full size, in design units.</summary>
    private const float MinPageHeightForFullSizeButton = 2480;

    /// <summary>Runs the animation of the result. Paused while the player visits the shop.</summary>
    private TaskSlot _resultScreenHandle = null!;
    private CanvasGroup _dashboardCanvasGroup = null!;
    private MorvaneLogoAnimations _logo = null!;
    private Counter _wisdomCounter = null!;
    private UIRect _levelButtonContainer = null!;

    /// <summary>Null while the dashboard's scene isn't loaded.</summary>
    public static SidebarCenterController? Instance { get; private set; }

    /// <summary>Whether a level is being started.</summary>
    public bool LevelButtonAlreadyPressed { get; set; }

    /// <summary>Whether an ad was shown after the level. The result then appears without a delay.</summary>
    public bool interstitialAdShownAfterWin { get; set; }

    public UIRect dashboardGroup { get; private set; } = null!;
    public LevelResult resultScreenGroup { get; private set; } = null!;
    public DailyChallengeResult dailyChallengeResultScreenGroup { get; private set; } = null!;
    public SubchapterTransition subchapterTransitionGroup { get; private set; } = null!;

    /// <summary>Invisible element that determines the vertical position and scale of the button columns on both sides. Not used in wide windows.</summary>
    public UIRect sunReferenceDashboard { get; private set; } = null!;

    public UIElementAnimation dashboardWisdomAnimationElement { get; private set; } = null!;
    public GeneralLevelButton dashboardLevelButton { get; private set; } = null!;

    /// <summary>Button of the daily challenge.</summary>
    public DailyChallengeButtonController dailyChallengeManager { get; private set; } = null!;

    private static bool IsPlayingDailyChallenge => Gameplay.selectedLevelType == E_LevelType.DailyChallenge;

    /// <summary>Result screen of the current or last level.</summary>
    public ResultScreen CurrentResultScreen => IsPlayingDailyChallenge ? dailyChallengeResultScreenGroup : resultScreenGroup;

    protected override void OnCreated()
    {
        base.OnCreated();
        Instance = this;
        _resultScreenHandle = new TaskSlot(App);
        _detectingTouchToSkipResultAnimationsHandle = new TaskSlot(App);
        dashboardGroup = Rect.AddRect("Dashboard").Fill();
        BuildDashboard(dashboardGroup);
        resultScreenGroup = Rect.AddRect("LevelResult").Fill().Add<LevelResult>();
        dailyChallengeResultScreenGroup = Rect.AddRect("DailyChallengeResult").Fill().Add<DailyChallengeResult>();
        subchapterTransitionGroup = Rect.AddRect("SubchapterTransition").Fill().Add<SubchapterTransition>();
        ShowResultScreen(null);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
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

    /// <summary>
    /// Pauses the animation of the result, so that it can continue after a visit to the shop. If all results are already visible, ends the animation.
    /// </summary>
    private void InterruptResultAnimation(E_CurrentGameState nextState)
    {
        _detectingTouchToSkipResultAnimationsHandle.Kill();
        if (nextState == game_result_final)
            _resultScreenHandle.Kill();
        else
            _resultScreenHandle.Pause();
    }

    /// <summary>Shows the result after a win, or again after a visit to the shop.</summary>
    private IEnumerator<Wait> C_ShowResult(E_CurrentGameState previous)
    {
        var result = CurrentResultScreen;
        var wasInShop = previous == shop;
        if (!wasInShop)
        {
            result.ShowLightRays();
            if (!interstitialAdShownAfterWin)
                yield return WaitForLastTiles();
        }
        ShowResultScreen(result);
        if (wasInShop && _resultScreenHandle.IsRunning)
        {
            yield return Wait.Seconds(0.2f);
            _resultScreenHandle.Resume();
        }
        else
            _resultScreenHandle.Run(result.C_RunResultScreenAnimations, owner: Object);

        // The reward for winning in time opens first. When it closes, StartDetectingTouchAfterTimerChallengeScreenIsClosed is called.
        var isTimerRewardOpen = !IsPlayingDailyChallenge && TimerChallenge.TimerScreenWinActive;
        if (CanSkipAnimation && !isTimerRewardOpen)
            StartDetectingTouchToSkipResultAnimations(result.InstantShowResultScreen);
    }

    /// <summary>Waits until the last tiles have flown away. The player may skip this wait by a tap.</summary>
    private Wait WaitForLastTiles()
    {
        var winTime = App.Clock.ElapsedSeconds;
        return Wait.Until(() =>
        {
            var elapsed = App.Clock.ElapsedSeconds - winTime;
            var isSkipped = CanSkipAnimation && elapsed > AnimationSkipDelay && App.Pointer.IsDown;
            return isSkipped || elapsed >= ResultDelayAfterWin;
        });
    }

    private void ShowResultScreen(ResultScreen? visibleScreen)
    {
        foreach (var result in (ResultScreen[])[resultScreenGroup, dailyChallengeResultScreenGroup])
            result.SetVisible(result == visibleScreen);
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
