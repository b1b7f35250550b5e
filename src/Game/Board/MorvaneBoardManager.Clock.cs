using Morvane.Rules;

namespace Morvane.Game;

// The clock of the level, its pauses, and the moments at which it is saved.
public sealed partial class MorvaneBoardManager : IAppEvents
{
    private TaskSlot _gameTimer = null!;

    /// <summary>From the first triple on, and only while the player can play.</summary>
    public void StartGameTimer()
    {
        if (Gameplay is { playerIsInGameplay: true, currentLevel.progressStarted: true, Paused: false, gameFailedQueueIsFull: false } && !gameHasFinished)
        {
            _gameTimer.Run(C_CountSeconds, bound: Object, tag: "MainGame_timer");
            GameUI.starsPanel.SetStarsBar(Gameplay.currentLevel);
        }
    }

    public void StopGameTimer()
    {
        _gameTimer.Kill();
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

    public void AppPaused()
    {
        StopGameTimer();
        Keep();
    }

    public void AppQuitting() => Keep();
    public void AppResumed() => StartGameTimer();

    private void PauseResumeOnShopOrSettingsOpened(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (previous == E_CurrentGameState.game && CoversBoard(current))
            Pause(true);
        else if (CoversBoard(previous) && current == E_CurrentGameState.game)
            Pause(false);
    }

    private static bool CoversBoard(E_CurrentGameState state) => state is E_CurrentGameState.shop or E_CurrentGameState.settings;

    public void Pause(bool p_pauseValue)
    {
        if (!Gameplay.LevelLoaded)
            return;
        Gameplay.Paused = p_pauseValue;
        if (p_pauseValue)
            StopGameTimer();
        else
            StartGameTimer();
        GameUI.functionsManager.UpdateButtonsStatus();
    }

    /// <summary>
    /// Keeps the level as it is now. That happens after each booster, when the player leaves, and with the first word of praise; what
    /// was only picked since then is played again.
    /// </summary>
    public void SaveCurrentGameStatus()
    {
        if (!Gameplay.boosterSequenceActive)
            SaveBoard();
    }

    private void SaveBoard()
    {
        if (!levelLoader.changesWereMade || TileCount == 0 || Gameplay is { BoardFinished: true } or { gameFailedQueueIsFull: true })
            return;
        var level = SaveLevelStatusUtility.Describe(Gameplay, levelLoader.Board);
        if (IsDaily)
            DailyChallenges.SaveCurrentLevelState(level);
        else
            Progress.SaveCurrentLevelState(level);
    }

    /// <summary>The word of praise was shown.</summary>
    public void SaveCoolWordHasBeenShown()
    {
        if (Gameplay.coolWordShown)
            return;
        Gameplay.coolWordShown = true;
        SaveCurrentGameStatus();
    }
}
