using Morvane.Rules;

namespace Morvane.Game;

// The clock of the level, its pauses, and the moments at which it is saved.
public sealed partial class MorvaneBoardManager : IAppEvents
{
    private TaskSlot _gameTimer = null!;

    /// <summary>From the first triple on, and only while the player can play.</summary>
    public void StartGameTimer()
    {
        if (Gameplay is { playerIsInGameplay: true, currentLevel.progressStarted: true, Paused: false, gameFailedQueueIsFull: false } && !gameHasFinished
            && !App.Unattended)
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
        AppQuitting();
    }

    public void AppQuitting() => Keep();

    public void AppResumed() => StartGameTimer();

    public void AppUnattended(bool unattended)
    {
        if (unattended)
            StopGameTimer();
        else
            StartGameTimer();
    }

    /// <summary>Shop, settings or a question have come to lie over the board, or gone.</summary>
    private void PauseOrGoOn()
    {
        var covered = GameManager.CurrentGameState is E_CurrentGameState.shop or E_CurrentGameState.settings;
        if (!covered && GameManager.CurrentGameState != E_CurrentGameState.game)
            return;
        covered |= PopUpsManager.Instance is { simpleDialog.isScreenOpen: true };
        if (covered != Gameplay.Paused)
            Pause(covered);
    }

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
    /// Keeps the level as it is now, also while tiles move by themselves: the rules' board is always ahead of them. That happens with each
    /// pick, in its frame: whatever ends the program, without a word or a moment's notice, takes nothing from the player.
    /// </summary>
    public void SaveCurrentGameStatus()
    {
        if (levelLoader.changesWereMade && TileCount > 0 && !_booked && !Gameplay.gameFailedQueueIsFull)
            WriteBoard();
    }

    /// <summary>A lost level is not taken up again.</summary>
    private static void ForgetBoard()
    {
        if (IsDaily)
            DailyChallenges.DeleteCurrentlySelectedLevel();
        else
            Progress.ClearCurrentLevelStatus();
    }

    private void WriteBoard(bool secondChanceDue = false)
    {
        var level = SaveLevelStatusUtility.Describe(Gameplay, levelLoader.Board);
        (level.artTripleDue, level.secondChanceDue) = (_artTripleIsDue, secondChanceDue);
        level.boostersDue = [.. _waiting.Where(static use => use.Origin == E_BoosterOrigin.ad).Select(static use => use.Booster)];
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
