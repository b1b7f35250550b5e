using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// Second chance after a loss: returns the last picked tiles to the board, and shuffles it.
public sealed partial class MorvaneBoardManager
{
    private const int TilesReturnedBySecondChance = 5;

    /// <summary>
    /// Lets the player continue a lost level. Call this in the same frame as the payment: it saves
    /// the level immediately, so that the second chance isn't lost if the program is killed.
    /// </summary>
    /// <param name="paymentMethod">How the player has paid. Reported to the server.</param>
    public void GiveSecondChance(string paymentMethod)
    {
        Gameplay.reviveUsed = true;
        APIManager.LevelReviveAPI.LevelRevive(Progress.CurrentlyPlayingLevel, paymentMethod);
        SaveLevel(isSecondChanceDue: true);
        Run(C_GiveSecondChance());
    }

    private IEnumerator<Wait> C_GiveSecondChance()
    {
        SetStatus(game_over_lose);
        QueueBar.StopQueueBarBumpAnimation();
        yield return Wait.Seconds(0.25f);
        for (var i = 0; i < TilesReturnedBySecondChance; i++)
        {
            RemoveTileFromQueue(BoosterButtons.UndoBooster(), p_updateTilesPositions: false);
            yield return Wait.Seconds(0.15f);
        }
        QueueBar.UpdateTilesPosition();
        yield return Wait.Seconds(0.35f);
        yield return Wait.For(BoosterButtons.C_Shuffle());
        SetStatus(gameplay);
        QueueBar.CheckForBumpAndLowOnSpace();
        SaveCurrentGameStatus();
    }
}
