namespace Morvane.Game;

// Clock and pausing of the level.
public sealed partial class MorvaneBoardManager : IAppEvents
{
    private TaskSlot _gameTimerTask = null!;

    /// <summary>Starts or stops the clock. Call this whenever <see cref="ShouldClockRun"/> may have changed.</summary>
    private void UpdateClock()
    {
        if (!ShouldClockRun)
            StopGameTimer();
        else if (!_gameTimerTask.IsRunning)
            StartGameTimer();
    }

    private void StartGameTimer()
    {
        _gameTimerTask.Run(C_CountSeconds, owner: Object, tag: "MainGame_timer");
        GameUI.starsPanel.SetStarsBar(Gameplay.currentLevel);
    }

    private void StopGameTimer()
    {
        _gameTimerTask.Kill();
        MainGameUIController.Instance?.starsPanel.StopBarProgress();
    }

    private static IEnumerator<Wait> C_CountSeconds()
    {
        while (true)
        {
            yield return Wait.Seconds(1);
            Gameplay.ElapsedTime++;
            Gameplay.currentLevel.barProgress = GameUI.starsPanel.BarProgress;
        }
    }

    public void OnAppPaused()
    {
        UpdateClock();
        SaveCurrentGameStatus();
    }

    public void OnAppQuitting() => SaveCurrentGameStatus();
    public void OnAppResumed() => UpdateClock();
    public void OnAppUnattendedChanged(bool isUnattended) => UpdateClock();

    /// <summary>Pauses the level while the shop, the settings or a dialog covers it, and resumes it afterwards.</summary>
    private void UpdatePausedState()
    {
        var isCoveredByScreen = GameManager.CurrentGameState is E_CurrentGameState.shop or E_CurrentGameState.settings;
        if (!isCoveredByScreen && GameManager.CurrentGameState != E_CurrentGameState.game)
            return;
        var isCoveredByDialog = PopUpsManager.Instance is { simpleDialog.isScreenOpen: true };
        var isCovered = isCoveredByScreen || isCoveredByDialog;
        if (isCovered != Gameplay.Paused)
            Pause(isCovered);
    }

    public void Pause(bool p_pauseValue)
    {
        if (!Gameplay.LevelLoaded)
            return;
        Gameplay.Paused = p_pauseValue;
        UpdateClock();
        GameUI.boosterButtons.UpdateButtonsStatus();
    }
}
