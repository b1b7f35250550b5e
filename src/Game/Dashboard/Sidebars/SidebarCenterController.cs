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

    private const float BottomBarSpace = 120;

    /// <summary>Minimum height of the page for a level button of full size, in design units.</summary>
    private const float MinPageHeightForFullSizeButton = 2480;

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
        BuildDashboard(dashboardGroup = Rect.AddRect("Dashboard").Fill());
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
        _logo.Rect.MoveAnchoredYTo(_logo.Rect.AnchoredPosition.Y + Logo.DashboardOffsetY, 0.6f).SetEase(Ease.InOutQuad);
        _wisdomCounter = page.AddCornerContainer(Side.Right).AddCounter(Picture.wisdom, "").Named("Wisdom");
        dashboardWisdomAnimationElement = _wisdomCounter.AddAnimation(E_ElementAppearAnimationType.popUp);
        _levelButtonContainer = page.AddRect("Ways").Fill();
        // Hide the level buttons at first, because a new player goes directly to the first level.
        _levelButtonContainer.Active = false;
        dashboardLevelButton = _levelButtonContainer.AddLevelButton(E_LevelButtonLocation.Dashboard, LoadLevelButtonPressed)
            .Centred(621, 1927, 782, 276).Pin(Side.Bottom);
        dashboardLevelButton.Button.Named("PlayButton");
        dashboardLevelButton.ShowButton(false);
        dailyChallengeManager = _levelButtonContainer.AddDailyChallengeButton(DailyChallengeButton).At(292, 2136).Pin(Side.Bottom);
        page.AddWindowLayout(FitDashboardToWindow);
    }

    /// <summary>
    /// Adapts the dashboard to the window. In wide windows, the logo covers the usual position of the wisdom counter. The counter then moves beside
    /// the coins, or takes their place if they are hidden.
    /// </summary>
    internal void FitDashboardToWindow()
    {
        var isWide = WideLayout.IsActive(App);
        var hasCoins = SidebarTopController.Instance is { AreCoinsVisible: true };
        (isWide ? _wisdomCounter.At(hasCoins ? 574 : 914, 66) : _wisdomCounter.Centred(640 - WideLayout.GetSideMargin(App), 770)).Pin(Side.Top);
        // Place the level buttons above the bottom bar, or lower if there is no bar.
        var hasBar = SidebarsManager.Instance is { sidebarBottomGroupController.HasButtons: true };
        _levelButtonContainer.AnchoredPosition = new(0, (hasBar ? 0 : -BottomBarSpace) - (isWide ? 70 : 0));
        // In short windows, the side columns reach down to the level button. Make the button smaller, so that its border fits between them.
        dashboardLevelButton.Rect.LocalScale = new(!isWide && dashboardGroup.Height < MinPageHeightForFullSizeButton ? 0.92f : 1);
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
                {
                    dashboardGroup.Active = false;
                    HideUIElements();
                    yield return Wait.Seconds(BoardHideDuration);
                    SetDashboardVisible(true);
                    Run(_logo.C_StartAnimations());
                }
                ShowUIElements();
                break;
            case game:
                LevelButtonAlreadyPressed = false;
                ShowResultScreen(null);
                break;
            case game_result:
                yield return Wait.For(PlayResultAnimation(previous));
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

    /// <summary>Hides the elements of the dashboard, so that they can appear with an animation after a level.</summary>
    private void HideUIElements()
    {
        dashboardWisdomAnimationElement.Show(false);
        dashboardLevelButton.ShowButton(false);
        dailyChallengeManager.Show(false);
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

    private IEnumerator<Wait> PlayResultAnimation(E_CurrentGameState previous)
    {
        var result = CurrentResultScreen;
        if (previous != shop)
            result.ShowLightRays();
        if (previous != shop && !interstitialAdShownAfterWin)
        {
            var winTime = App.Clock.ElapsedSeconds;
            yield return Wait.Until(() => App.Clock.ElapsedSeconds - winTime is var elapsed
                && (elapsed >= ResultDelayAfterWin || (CanSkipAnimation && elapsed > AnimationSkipDelay && App.Pointer.IsDown)));
        }
        ShowResultScreen(result);
        if (previous == shop && _resultScreenHandle.IsRunning)
        {
            yield return Wait.Seconds(0.2f);
            _resultScreenHandle.Resume();
        }
        else
            _resultScreenHandle.Run(result.C_RunResultScreenAnimations, owner: Object);
        if (CanSkipAnimation && (IsPlayingDailyChallenge || !TimerChallenge.TimerScreenWinActive))
            StartDetectingTouchToSkipResultAnimations(result.InstantShowResultScreen);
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
