using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The result of a daily challenge, and the way back to the calendar.</summary>
public sealed class DailyChallengeResult : ResultScreen
{
    protected override void OnCreated()
    {
        base.OnCreated();
        Rect.AddPebble(Look.Jade, LocalizationManager.GetKeyValue("continue_upper"), ProceedOnDailyChallengeResultButton, size: 110)
            .At(221, 2130, 800, 218).Pin(Side.Bottom).Named("ProceedButton");
    }

    public override IEnumerator<Wait> C_RunResultScreenAnimations()
    {
        InstantShowResultScreen();
        yield break;
    }

    public override void InstantShowResultScreen()
    {
        MasterCanvasManager.Instance?.EnableCanvasInteraction(true);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result_final);
    }

    public void ProceedOnDailyChallengeResultButton()
    {
        GameManager.Instance.EnqueueGameState(E_CurrentGameState.daily_challenge_calendar);
        ScreensManager.Instance?.ShowScreen(E_ScreenName.DailyChallengeCalendar);
    }
}
