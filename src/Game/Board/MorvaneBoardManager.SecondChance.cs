using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// A lost level goes on: the newest tiles go back, and all on the board are mixed.
public sealed partial class MorvaneBoardManager
{
    private const int TilesThatGoBack = 5;

    /// <summary>Call it in the frame in which it was paid: whoever is thrown out before the tiles lie there finds them do so later.</summary>
    /// <param name="currency">What it was paid with, for the server.</param>
    public void GiveSecondChance(string currency)
    {
        Gameplay.reviveUsed = true;
        APIManager.LevelReviveAPI.LevelRevive(Progress.CurrentlyPlayingLevel, currency);
        WriteBoard(secondChanceDue: true);
        Run(C_GiveSecondChance());
    }

    private IEnumerator<Wait> C_GiveSecondChance()
    {
        Enter(game_over_lose);
        QueueBar.StopQueueBarBumpAnimation();
        yield return Wait.Seconds(0.25f);
        for (var i = 0; i < TilesThatGoBack; i++)
        {
            RemoveTileFromQueue(Functions.UndoBooster(), false);
            yield return Wait.Seconds(0.15f);
        }
        QueueBar.UpdateTilesPosition();
        yield return Wait.Seconds(0.35f);
        yield return Wait.For(Functions.C_Shuffle());
        Enter(gameplay);
        QueueBar.CheckForBumpAndLowOnSpace();
        SaveCurrentGameStatus();
    }
}
