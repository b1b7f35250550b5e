using E_LevelType = Morvane.Rules.E_LevelType;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

// Shows the result of a level. In some A/B test groups, a tap skips its animation.
public sealed partial class SidebarCenterController
{
    /// <summary>Seconds until the result is shown after a win. The last tiles fly away in the meantime.</summary>
    private const float ResultDelayAfterWin = 1.8f;

    /// <summary>Seconds after a win in which taps don't skip the animation, because they may still be meant for a tile.</summary>
    private const float AnimationSkipDelay = Pointer.DoubleClickSeconds;

    /// <summary>Runs the animation of the result. Paused while the player visits the shop.</summary>
    private TaskSlot _resultScreenHandle = null!;

    private TaskSlot _detectingTouchToSkipResultAnimationsHandle = null!;

    /// <summary>Whether an ad was shown after the level. The result then appears without a delay.</summary>
    public bool interstitialAdShownAfterWin { get; set; }

    public LevelResult resultScreenGroup { get; private set; } = null!;
    public DailyChallengeResult dailyChallengeResultScreenGroup { get; private set; } = null!;

    /// <summary>Result screen of the current or last level.</summary>
    public ResultScreen CurrentResultScreen => IsPlayingDailyChallenge ? dailyChallengeResultScreenGroup : resultScreenGroup;

    private static bool IsPlayingDailyChallenge => Gameplay.selectedLevelType == E_LevelType.DailyChallenge;
    private static bool CanSkipAnimation => ABTests.ShouldSkipAnimationsOnResultScreenByTapping;

    private void AddResultScreens()
    {
        _resultScreenHandle = new TaskSlot(App);
        _detectingTouchToSkipResultAnimationsHandle = new TaskSlot(App);
        resultScreenGroup = Rect.AddRect("LevelResult").Fill().Add<LevelResult>();
        dailyChallengeResultScreenGroup = Rect.AddRect("DailyChallengeResult").Fill().Add<DailyChallengeResult>();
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

    private void ShowResultScreen(ResultScreen? visibleScreen)
    {
        foreach (var result in (ResultScreen[])[resultScreenGroup, dailyChallengeResultScreenGroup])
            result.SetVisible(result == visibleScreen);
    }

    private void StartDetectingTouchToSkipResultAnimations(Action p_actionOnTouch) =>
        _detectingTouchToSkipResultAnimationsHandle.Run(() => C_RunOnNextTouch(p_actionOnTouch), owner: Object);

    private IEnumerator<Wait> C_RunOnNextTouch(Action p_actionOnTouch)
    {
        yield return Wait.Until(() => App.Pointer.IsDown);
        _resultScreenHandle.Kill();
        yield return Wait.NextFrame;
        p_actionOnTouch();
    }

    /// <summary>
    /// Lets a tap skip the animation of the result after a level that was won within a time limit. That animation only begins after the player has closed
    /// the screen with the reward for winning in time.
    /// </summary>
    private void StartDetectingTouchAfterTimerChallengeScreenIsClosed(E_ScreenName p_closingScreen)
    {
        if (p_closingScreen == E_ScreenName.TimerChallenge && CanSkipAnimation && GameManager.CurrentGameState == game_result)
            App.Tasks.RunDelayed(1, () => StartDetectingTouchToSkipResultAnimations(resultScreenGroup.InstantShowResultScreen), Object);
    }
}
