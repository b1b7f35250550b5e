using Morvane.Rules;

namespace Morvane.Game;

// Clock, pausing and saving of the level.
public sealed partial class MorvaneBoardManager : IAppEvents
{
    private TaskSlot _gameTimer = null!;

    /// <summary>Starts or stops the clock. Call this whenever <see cref="ClockRuns"/> may have changed.</summary>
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

    /// <summary>Pauses the level while the shop, the settings or a dialog covers it, and resumes it afterwards.</summary>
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
    /// Saves the level, unless it is unchanged, won or lost. This is safe during animations, because the logical board is
    /// updated before they start. Called in the frame of each pick, so that no progress is lost if the program is killed.
    /// </summary>
    public void SaveCurrentGameStatus()
    {
        if (IsWorthSaving)
            WriteBoard();
    }

    /// <summary>Deletes the saved state when the level is lost, because a lost level can't be resumed.</summary>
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

    /// <summary>Records that the praise for a quick triple was shown, because it appears only once per level.</summary>
    public void SaveCoolWordHasBeenShown()
    {
        if (Gameplay.coolWordShown)
            return;
        Gameplay.coolWordShown = true;
        SaveCurrentGameStatus();
    }
}
