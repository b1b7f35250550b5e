using Morvane.Rules;

namespace Morvane.Game;

// The clock of the level, its pauses, and the moments at which it is saved.
public sealed partial class MorvaneBoardManager : IAppEvents
{
    private TaskSlot _gameTimer = null!;

    /// <summary>Call it whenever the answer to <see cref="ClockRuns"/> may have changed.</summary>
    private void LetClockFollow()
    {
        if (!ClockRuns)
            StopGameTimer();
        else if (!_gameTimer.Running)
            StartGameTimer();
    }

    private void StartGameTimer()
    {
        _gameTimer.Run(C_CountSeconds, bound: Object, tag: "MainGame_timer");
        GameUI.starsPanel.SetStarsBar(Gameplay.currentLevel);
    }

    private void StopGameTimer()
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
        LetClockFollow();
        SaveCurrentGameStatus();
    }

    public void AppQuitting() => SaveCurrentGameStatus();
    public void AppResumed() => LetClockFollow();
    public void AppUnattended(bool unattended) => LetClockFollow();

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
        LetClockFollow();
        GameUI.functionsManager.UpdateButtonsStatus();
    }

    /// <summary>
    /// Keeps the level as it is now, also while tiles move by themselves: the rules' board is always ahead of them. That happens with each
    /// pick, in its frame: whatever ends the program, without a word or a moment's notice, takes nothing from the player.
    /// </summary>
    public void SaveCurrentGameStatus()
    {
        if (IsWorthSaving)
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
