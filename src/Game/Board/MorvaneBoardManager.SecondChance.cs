using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// Second chance after a loss: returns the last picked tiles to the board, and shuffles it.
public sealed partial class MorvaneBoardManager
{
    private const int ReturnedTileCount = 5;

    /// <summary>
    /// Lets the player continue a lost level. Call this in the frame of the payment: it saves
    /// the level immediately, so that the second chance isn't lost if the program is killed.
    /// </summary>
    /// <param name="currency">How the player has paid. Reported to the server.</param>
    public void GiveSecondChance(string currency)
    {
        Gameplay.reviveUsed = true;
        APIManager.LevelReviveAPI.LevelRevive(Progress.CurrentlyPlayingLevel, currency);
        SaveLevel(secondChanceDue: true);
        Run(C_GiveSecondChance());
    }

    private IEnumerator<Wait> C_GiveSecondChance()
    {
        SetStatus(game_over_lose);
        QueueBar.StopQueueBarBumpAnimation();
        yield return Wait.Seconds(0.25f);
        for (var i = 0; i < ReturnedTileCount; i++)
        {
            RemoveTileFromQueue(Functions.UndoBooster(), false);
            yield return Wait.Seconds(0.15f);
        }
        QueueBar.UpdateTilesPosition();
        yield return Wait.Seconds(0.35f);
        yield return Wait.For(Functions.C_Shuffle());
        SetStatus(gameplay);
        QueueBar.CheckForBumpAndLowOnSpace();
        SaveCurrentGameStatus();
    }
}
