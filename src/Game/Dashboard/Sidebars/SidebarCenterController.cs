using E_LevelType = Morvane.Rules.E_LevelType;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// The middle of the dashboard: the name of the game, the player's wisdom, and the ways into levels. After a won level it shows the
/// results instead.
/// </summary>
public sealed partial class SidebarCenterController : Sidebar
{
    /// <summary>Seconds in which the last tiles fly away before the results come.</summary>
    private const float BoardIsDone = 1.8f;

    /// <summary>Seconds in which a tap may still be meant for a tile.</summary>
    private const float LastTaps = Pointer.DoubleClick;

    private const float RoomOfTheBar = 120;

    /// <summary>A window that is lower than this on the canvas.</summary>
    private const float Low = 2480;

    private TaskSlot _resultScreenHandle = null!;
    private CanvasGroup _dashboardFade = null!;
    private MorvaneLogoAnimations _logo = null!;
    private Counter _wisdom = null!;
    private UIRect _waysIntoLevels = null!;

    /// <summary>None outside of the dashboard's scene.</summary>
    public static SidebarCenterController? Instance { get; private set; }

    /// <summary>The player is on the way into a level.</summary>
    public bool LevelButtonAlreadyPressed { get; set; }

    /// <summary>The result has waited for an ad, and need not wait again.</summary>
    public bool interstitialAdShownAfterWin { get; set; }

    public UIRect dashboardGroup { get; private set; } = null!;
    public LevelResult resultScreenGroup { get; private set; } = null!;
    public DailyChallengeResult dailyChallengeResultScreenGroup { get; private set; } = null!;
    public SubchapterTransition subchapterTransitionGroup { get; private set; } = null!;

    /// <summary>Beside it stand the columns of the dashboard.</summary>
    public UIRect sunReferenceDashboard { get; private set; } = null!;

    public UIElementAnimation dashboardWisdomAnimationElement { get; private set; } = null!;
    public GeneralLevelButton dashboardLevelButton { get; private set; } = null!;
    public DailyChallengeButtonController dailyChallengeManager { get; private set; } = null!;

    private static bool IsDaily => Gameplay.selectedLevelType == E_LevelType.DailyChallenge;

    /// <summary>The one for the level that is played, or was played last.</summary>
    public ResultScreen ResultOfThisLevel => IsDaily ? dailyChallengeResultScreenGroup : resultScreenGroup;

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
        ShowResult(null);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    private void BuildDashboard(UIRect page)
    {
        _dashboardFade = page.Add<CanvasGroup>();
        sunReferenceDashboard = page.AddRect("Sun").Centred(621, 1100).Pin(Side.Top);
        _logo = page.AddLogo();
        _logo.Rect.MoveAnchoredYTo(_logo.Rect.AnchoredPosition.Y + Logo.Rise, 0.6f).Ease(Ease.InOutQuad);
        _wisdom = page.AddCorner(Side.Right).AddCounter(Picture.wisdom, "").Named("Wisdom");
        dashboardWisdomAnimationElement = _wisdom.AddAnimation(E_ElementAppearAnimationType.popUp);
        _waysIntoLevels = page.AddRect("Ways").Fill();
        // The first way of all leads past them.
        _waysIntoLevels.Active = false;
        dashboardLevelButton = _waysIntoLevels.AddLevelButton(E_LevelButtonLocation.Dashboard, LoadLevelButtonPressed)
            .Centred(621, 1927, 782, 276).Pin(Side.Bottom);
        dashboardLevelButton.Button.Named("PlayButton");
        dashboardLevelButton.ShowButton(false);
        dailyChallengeManager = _waysIntoLevels.AddDailyChallengeButton(DailyChallengeButton).At(292, 2136).Pin(Side.Bottom);
        page.FitBy(FitDashboard);
    }

    /// <summary>In a wide window wisdom stands beside the coins or in their place, and the name of the game takes its room.</summary>
    internal void FitDashboard()
    {
        var wide = Wide.Is(App);
        var hasCoins = SidebarTopController.Instance is { ShowsCoins: true };
        (wide ? _wisdom.At(hasCoins ? 574 : 914, 66) : _wisdom.Centred(640 - Wide.Beside(App), 770)).Pin(Side.Top);
        // They stand above the bar at the foot of the page, if there is one.
        var hasBar = SidebarsManager.Instance is { sidebarBottomGroupController.HasButtons: true };
        _waysIntoLevels.AnchoredPosition = new(0, (hasBar ? 0 : -RoomOfTheBar) - (wide ? 70 : 0));
        // In a low window the columns reach down to it: both sides need room for its border.
        dashboardLevelButton.Rect.LocalScale = new(!wide && dashboardGroup.Height < Low ? 0.92f : 1);
    }

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (previous is game_result or game_result_final)
            LeaveResult(current);
        ShowDashboard(current == dashboard);
        switch (current)
        {
            case dashboard:
                ShowResult(null);
                Progress.UpdateCurrentlyPlayingLevel();
                if (previous == game)
                {
                    dashboardGroup.Active = false;
                    HideUIElements();
                    yield return Wait.Seconds(BoardLeaves);
                    ShowDashboard(true);
                    Run(_logo.C_StartAnimations());
                }
                ShowUIElements();
                break;
            case game:
                LevelButtonAlreadyPressed = false;
                ShowResult(null);
                break;
            case game_result:
                yield return Wait.For(EnterResult(previous));
                break;
            case game_result_final:
                ShowResult(ResultOfThisLevel);
                break;
            default:
                if (Places.Of(current) is { CoversResult: true })
                    ShowResult(null);
                break;
        }
    }

    /// <summary>The numbers are those of now; what was hidden comes in.</summary>
    public void ShowUIElements()
    {
        LevelButtonAlreadyPressed = false;
        _waysIntoLevels.Active = true;
        _wisdom.Amount = Inventory.Wisdom;
        dashboardLevelButton.SetLevel(Progress.CurrentlyPlayingLevel);
        dashboardLevelButton.SetLevelButtonBorder();
        FitDashboard();
        dashboardWisdomAnimationElement.Show(true);
        dashboardLevelButton.ShowButton(true, 0.2f);
        dailyChallengeManager.Show(true);
    }

    /// <summary>Who comes back from a level sees them grow in again.</summary>
    private void HideUIElements()
    {
        dashboardWisdomAnimationElement.Show(false);
        dashboardLevelButton.ShowButton(false);
        dailyChallengeManager.Show(false);
    }

    /// <summary>The shop may be opened while the result still counts in: that goes on afterwards.</summary>
    private void LeaveResult(E_CurrentGameState to)
    {
        _detectingTouchToSkipResultAnimationsHandle.Kill();
        if (to == game_result_final)
            _resultScreenHandle.Kill();
        else
            _resultScreenHandle.Pause();
    }

    private IEnumerator<Wait> EnterResult(E_CurrentGameState previous)
    {
        var result = ResultOfThisLevel;
        if (previous != shop)
            result.Dawn();
        if (previous != shop && !interstitialAdShownAfterWin)
        {
            var won = App.Clock.Seconds;
            yield return Wait.Until(() => App.Clock.Seconds - won is var past && (past >= BoardIsDone || (MaySkip && past > LastTaps && App.Pointer.Down)));
        }
        ShowResult(result);
        if (previous == shop && _resultScreenHandle.Running)
        {
            yield return Wait.Seconds(0.2f);
            _resultScreenHandle.Resume();
        }
        else
            _resultScreenHandle.Run(result.C_RunResultScreenAnimations, bound: Object);
        if (MaySkip && (IsDaily || !TimerChallenge.TimerScreenWinActive))
            StartDetectingTouchToSkipResultAnimations(result.InstantShowResultScreen);
    }

    private void ShowResult(ResultScreen? shown)
    {
        foreach (var result in (ResultScreen[])[resultScreenGroup, dailyChallengeResultScreenGroup])
            result.Show(result == shown);
    }

    /// <summary>It goes softly, but is there at once.</summary>
    private void ShowDashboard(bool shown)
    {
        App.Tweens.Kill(_dashboardFade);
        _dashboardFade.TakesTouch = shown;
        if (shown)
            (dashboardGroup.Active, _dashboardFade.Alpha) = (true, 1);
        else if (dashboardGroup.Active)
            _dashboardFade.FadeTo(0, 0.2f).OnComplete(() => dashboardGroup.Active = false);
    }
}
