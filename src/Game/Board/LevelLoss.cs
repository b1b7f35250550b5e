using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Ends a lost level with an offer to continue. If the player accepts, this second chance returns the last picked tiles to the board, and shuffles it.
/// </summary>
internal sealed class LevelLoss(MorvaneBoardManager board)
{
    private const int TilesReturnedBySecondChance = 5;

    private static MainGameUIController GameUI => MainGameUIController.Instance!;
    private static QueueBarVisualController QueueBar => MorvaneBoardManager.QueueBar;

    public IEnumerator<Wait> C_HandleLoss()
    {
        board.LogLevelEnd("Failed");
        MorvaneBoardManager.DisableFunctionButtons.Raise();
        QueueBar.StopQueueBarBumpAnimation();
        // Hide the warning that only one slot is left. That slot is already taken, but its tile may still be flying.
        QueueBar.lowOnSpace?.ShowLowOnSpace(false);
        Progress.MarkStreakToPossibleZero();
        while (QueueBar.AnimationsAreGoingOn)
            yield return Wait.Seconds(0.1f);
        yield return Wait.Seconds(0.3f);
        if (ABTests.ShouldShowRedRibbonWhenNoMoreMoves)
        {
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_no_moves_left);
            GameUI.ribbonsController.ShowNoMoreMovesRibbon();
            yield return Wait.Seconds(1.2f);
        }
        var ads = AdsMediatorManager.Instance;
        if (ads.IsInterstitialAdAvailable)
            ads.ShowInterstitialAd(GoToNoMoreMoves, "Before NoMoreMoves");
        else
            GoToNoMoreMoves();
    }

    /// <summary>Opens the screen that offers a second chance, a skip or a restart.</summary>
    public void GoToNoMoreMoves()
    {
        if (!ABTests.ShouldShowRedRibbonWhenNoMoreMoves)
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_no_moves_left);
        foreach (var tile in board.levelLoader.AllTiles)
            tile.NoMoreMovesScreenShown();
        MorvaneBoardManager.NoMoreMovesLeft.Raise();
        ScreensManager.Instance?.ShowScreen(E_ScreenName.NoMoreMoves);
    }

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

    public IEnumerator<Wait> C_GiveSecondChance()
    {
        board.SetStatus(E_GameplayStatus.game_over_lose);
        QueueBar.StopQueueBarBumpAnimation();
        yield return Wait.Seconds(0.25f);
        for (var i = 0; i < TilesReturnedBySecondChance; i++)
        {
            board.RemoveTileFromQueue(GameUI.boosterButtons.UndoBooster(), p_updateTilesPositions: false);
            yield return Wait.Seconds(0.15f);
        }
        QueueBar.UpdateTilesPosition();
        yield return Wait.Seconds(0.35f);
        yield return Wait.For(GameUI.boosterButtons.C_Shuffle());
        board.SetStatus(E_GameplayStatus.gameplay);
        QueueBar.CheckForBumpAndLowOnSpace();
        board.SaveCurrentGameStatus();
    }
}
