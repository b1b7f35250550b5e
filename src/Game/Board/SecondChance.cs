using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Lets the player continue a lost level: returns the last picked tiles to the board, and shuffles it. The level stays lost until the shuffle has ended,
/// so that the player can't pick tiles before.
/// </summary>
internal sealed class SecondChance(MorvaneBoardManager board)
{
    private const int ReturnedTileCount = 5;

    private static MainGameFunctionsManager BoosterButtons => MainGameUIController.Instance!.boosterButtons;
    private static QueueBarVisualController QueueBar => MorvaneBoardManager.QueueBar;

    /// <summary>
    /// Lets the player continue a lost level. Call this in the same frame as the payment: it saves
    /// the level immediately, so that the second chance isn't lost if the program is killed.
    /// </summary>
    /// <param name="paymentMethod">How the player has paid. Reported to the server.</param>
    public void GiveSecondChance(string paymentMethod)
    {
        Gameplay.reviveUsed = true;
        APIManager.LevelReviveAPI.LevelRevive(Progress.CurrentlyPlayingLevel, paymentMethod);
        board.SaveLevel(isSecondChanceDue: true);
        board.App.Tasks.Run(C_GiveSecondChance(), board.Object);
    }

    /// <summary>Also called when a level is resumed whose second chance was paid for, but hadn't taken effect when the level was saved.</summary>
    public IEnumerator<Wait> C_GiveSecondChance()
    {
        board.SetStatus(E_GameplayStatus.game_over_lose);
        QueueBar.StopQueueBarBumpAnimation();
        yield return Wait.Seconds(0.25f);
        for (var i = 0; i < ReturnedTileCount; i++)
        {
            board.RemoveTileFromQueue(BoosterButtons.UndoBooster(), p_updateTilesPositions: false);
            yield return Wait.Seconds(0.15f);
        }
        QueueBar.UpdateTilesPosition();
        yield return Wait.Seconds(0.35f);
        yield return Wait.For(BoosterButtons.C_Shuffle());
        board.SetStatus(E_GameplayStatus.gameplay);
        board.OfferAutoComplete();
        QueueBar.CheckForBumpAndLowOnSpace();
        board.SaveCurrentGameStatus();
    }
}
