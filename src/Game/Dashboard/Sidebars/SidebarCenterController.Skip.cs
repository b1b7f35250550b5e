namespace Morvane.Game;

// In some A/B test groups, a tap skips the animation of the result.
public sealed partial class SidebarCenterController
{
    private TaskSlot _detectingTouchToSkipResultAnimationsHandle = null!;

    private static bool CanSkipAnimation => ABTests.ShouldSkipAnimationsOnResultScreenByTapping;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(ScreensManager.OnCurrentScreenClosed, StartDetectingTouchAfterTimerChallengeScreenIsClosed);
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
        if (p_closingScreen == E_ScreenName.TimerChallenge && CanSkipAnimation && GameManager.CurrentGameState == E_CurrentGameState.game_result)
            App.Tasks.RunDelayed(1, () => StartDetectingTouchToSkipResultAnimations(resultScreenGroup.InstantShowResultScreen), Object);
    }
}
