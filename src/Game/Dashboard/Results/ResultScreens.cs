using static Morvane.Player.E_CurrentGameState;
using E_LevelType = Morvane.Rules.E_LevelType;

namespace Morvane.Game;

/// <summary>
/// The result screens in the centre of the dashboard: one for regular levels, and one for daily challenges. Shows the right one after a win, and runs its
/// animation, which some A/B test groups can skip by a tap.
/// </summary>
public sealed class ResultScreens
{
    /// <summary>Seconds until the result is shown after a win. The last tiles fly away in the meantime.</summary>
    private const float DelayAfterWin = 1.8f;

    /// <summary>Seconds after a win in which taps don't skip the animation, because they may still be meant for a tile.</summary>
    private const float AnimationSkipDelay = Pointer.DoubleClickSeconds;

    private readonly UIRect _page;

    /// <summary>Runs the animation of the result. Paused while the player visits the shop.</summary>
    private readonly TaskSlot _animationTask;

    /// <summary>Waits for a tap that skips the animation.</summary>
    private readonly TaskSlot _skipTask;

    public LevelResult RegularLevel { get; }
    public DailyChallengeResult DailyChallenge { get; }

    /// <summary>Result screen of the current or last level.</summary>
    public ResultScreen CurrentScreen => IsPlayingDailyChallenge ? DailyChallenge : RegularLevel;

    private static bool IsPlayingDailyChallenge => Gameplay.selectedLevelType == E_LevelType.DailyChallenge;
    private static bool CanSkipAnimation => ABTests.ShouldSkipAnimationsOnResultScreenByTapping;

    public ResultScreens(UIRect page)
    {
        _page = page;
        _animationTask = new TaskSlot(page.App);
        _skipTask = new TaskSlot(page.App);
        RegularLevel = page.AddRect("LevelResult").Fill().Add<LevelResult>();
        DailyChallenge = page.AddRect("DailyChallengeResult").Fill().Add<DailyChallengeResult>();
    }

    public void ShowCurrentScreen() => ShowOnly(CurrentScreen);

    /// <summary>Hides the results while the player visits another page, such as the map.</summary>
    public void Hide() => ShowOnly(null);

    /// <summary>Hides the results when the player leaves them for good, and credits the coins from a gift that the player hasn't collected.</summary>
    public void Leave()
    {
        Hide();
        RegularLevel.CreditUncollectedCoins();
    }

    private void ShowOnly(ResultScreen? visibleScreen)
    {
        foreach (var screen in (ResultScreen[])[RegularLevel, DailyChallenge])
            screen.SetVisible(screen == visibleScreen);
    }

    /// <summary>Shows the result after a win, and starts its animation.</summary>
    /// <param name="waitsForLastTiles">Whether the last tiles are still flying away. False after an ad.</param>
    public IEnumerator<Wait> C_ShowAfterWin(bool waitsForLastTiles)
    {
        CurrentScreen.ShowLightRays();
        if (waitsForLastTiles)
            yield return WaitForLastTiles();
        ShowCurrentScreen();
        StartAnimation();
    }

    /// <summary>Shows the result again after a visit to the shop, and continues its animation.</summary>
    public IEnumerator<Wait> C_ShowAfterShop()
    {
        ShowCurrentScreen();
        if (_animationTask.IsRunning)
        {
            yield return Wait.Seconds(0.2f);
            _animationTask.Resume();
            LetTapSkipAnimation();
        }
        else
            StartAnimation();
    }

    /// <summary>Waits until the last tiles have flown away. The player may skip this wait by a tap.</summary>
    private Wait WaitForLastTiles()
    {
        var clock = _page.App.Clock;
        var winTime = clock.ElapsedSeconds;
        return Wait.Until(() =>
        {
            var elapsed = clock.ElapsedSeconds - winTime;
            var isSkipped = CanSkipAnimation && elapsed > AnimationSkipDelay && _page.App.Pointer.IsDown;
            return isSkipped || elapsed >= DelayAfterWin;
        });
    }

    private void StartAnimation()
    {
        _animationTask.Run(CurrentScreen.C_RunResultScreenAnimations, owner: _page);
        LetTapSkipAnimation();
    }

    private void LetTapSkipAnimation()
    {
        // The animation waits until the player has closed the screen with the reward for winning in time. OnScreenClosed then calls SkipOnNextTap.
        var isTimerRewardOpen = !IsPlayingDailyChallenge && TimerChallenge.TimerScreenWinActive;
        if (CanSkipAnimation && !isTimerRewardOpen)
            SkipOnNextTap(CurrentScreen);
    }

    /// <summary>Lets a tap skip the animation after the player has closed the screen with the reward for winning in time.</summary>
    public void OnScreenClosed(E_ScreenName closedScreen)
    {
        if (closedScreen == E_ScreenName.TimerChallenge && CanSkipAnimation && GameManager.CurrentGameState == game_result)
            _page.App.Tasks.RunDelayed(1, () => SkipOnNextTap(RegularLevel), _page);
    }

    private void SkipOnNextTap(ResultScreen screen) => _skipTask.Run(() => C_SkipOnNextTap(screen), owner: _page);

    private IEnumerator<Wait> C_SkipOnNextTap(ResultScreen screen)
    {
        yield return Wait.Until(() => _page.App.Pointer.IsDown);
        // If the tap opens the shop, StopAnimation ends this task during the wait, and the animation continues after the visit.
        yield return Wait.NextFrame;
        if (screen.IsButtonShown)
            yield break;
        _animationTask.Kill();
        // This call must come last: it changes the game state, and StopAnimation then ends this task.
        screen.InstantShowResultScreen();
    }

    /// <param name="canContinue">Whether the animation continues after a visit to the shop. False when all results are visible.</param>
    public void StopAnimation(bool canContinue)
    {
        _skipTask.Kill();
        if (canContinue)
            _animationTask.Pause();
        else
            _animationTask.Kill();
    }
}
