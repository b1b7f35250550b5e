namespace Morvane.Game;

// Some players may tap to have the whole result at once.
public sealed partial class SidebarCenterController
{
    private TaskSlot _detectingTouchToSkipResultAnimationsHandle = null!;

    private static bool MaySkip => ABTests.ShouldSkipAnimationsOnResultScreenByTapping;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Hear(ScreensManager.OnCurrentScreenClosed, StartDetectingTouchAfterTimerChallengeScreenIsClosed);
    }

    private void StartDetectingTouchToSkipResultAnimations(Action p_actionOnTouch) =>
        _detectingTouchToSkipResultAnimationsHandle.Run(() => C_DetectTouch(p_actionOnTouch), bound: Object);

    private IEnumerator<Wait> C_DetectTouch(Action p_actionOnTouch)
    {
        yield return Wait.Until(() => App.Pointer.Down);
        _resultScreenHandle.Kill();
        yield return Wait.Frame;
        p_actionOnTouch();
    }

    /// <summary>The result has waited for that screen, which has told by now that it is done.</summary>
    private void StartDetectingTouchAfterTimerChallengeScreenIsClosed(E_ScreenName p_closingScreen)
    {
        if (p_closingScreen == E_ScreenName.TimerChallenge && MaySkip && GameManager.CurrentGameState == E_CurrentGameState.game_result)
            App.Tasks.Call(1, () => StartDetectingTouchToSkipResultAnimations(resultScreenGroup.InstantShowResultScreen), Object);
    }
}
