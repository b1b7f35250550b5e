using Morvane.Rules;

namespace Morvane.Game;

// Saves the level, so that the player can resume it later.
public sealed partial class MorvaneBoardManager
{
    /// <summary>
    /// Saves the level, unless it is unchanged, won or lost. Called after each pick, so that no progress is lost if the
    /// program is killed. Saving is safe during animations, because the logical board is updated before they start.
    /// </summary>
    public void SaveCurrentGameStatus()
    {
        if (IsLevelWorthSaving)
            SaveLevel();
    }

    /// <summary>Deletes the saved state when the level is lost, because a lost level can't be resumed.</summary>
    private static void DeleteSavedLevel()
    {
        if (IsDailyChallenge)
            DailyChallenges.DeleteCurrentlySelectedLevel();
        else
            Progress.ClearCurrentLevelStatus();
    }

    private void SaveLevel(bool isSecondChanceDue = false)
    {
        var level = SaveLevelStatusUtility.CaptureState(Gameplay, levelLoader.Board);
        level.artTripleDue = _isBonusTripleDue;
        level.secondChanceDue = isSecondChanceDue;
        level.boostersDue = [.. _pendingBoosters.Where(static use => use.Origin == E_BoosterOrigin.ad).Select(static use => use.Booster)];
        if (IsDailyChallenge)
            DailyChallenges.SaveCurrentLevelState(level);
        else
            Progress.SaveCurrentLevelState(level);
    }

    /// <summary>Records that the praise for two quick triples was shown, because it appears only once per level.</summary>
    public void SaveCoolWordHasBeenShown()
    {
        if (Gameplay.coolWordShown)
            return;
        Gameplay.coolWordShown = true;
        SaveCurrentGameStatus();
    }
}
