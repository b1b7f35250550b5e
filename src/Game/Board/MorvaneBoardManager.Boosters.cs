using Morvane.Rules;

namespace Morvane.Game;

// What the boosters do to the board. Each is paid when it has worked, and the level is saved with it.
public sealed partial class MorvaneBoardManager
{
    private TaskSlot _undo = null!;

    private static MainGameFunctionsManager Functions => GameUI.functionsManager;

    /// <summary>A booster was pressed and agreed to.</summary>
    public void GameFunctionTriggered(E_BoosterName p_booster, E_BoosterOrigin p_boosterOrigin, int p_boosterCost)
    {
        Encouragement.ResetStreak();
        switch (p_booster)
        {
            case E_BoosterName.undo:
                // Of several that come while the bar moves, one counts.
                _undo.Run(() => C_Undo(p_boosterOrigin, p_boosterCost), Busy.Drop, Object);
                break;
            case E_BoosterName.magic_wand when !QueueBar.AnimationsAreGoingOn && !_undo.Running:
                Gate.HoldFor(0.8f, $"{p_booster}");
                AddTilesFromMagicWand(Functions.MagicWandBooster());
                Pay();
                break;
            case E_BoosterName.shuffle when !Gameplay.boosterSequenceActive:
                Gate.HoldFor(0.8f, $"{p_booster}");
                FirebaseManager.CrashlyticsCustomKey("last_level_shuffle_used", $"{++LevelLoader.ShuffleUsed}");
                Run(C_Shuffle(Pay));
                break;
            case E_BoosterName.skip:
                SkipLevel();
                break;
        }

        void Pay() => PayBooster(p_booster, p_boosterOrigin, p_boosterCost);
    }

    /// <summary>In the frame in which it worked, and with what it did: a killed program has lost both, or neither.</summary>
    private void PayBooster(E_BoosterName booster, E_BoosterOrigin origin, int cost)
    {
        Inventory.UseBooster(booster, origin, cost);
        levelLoader.changesWereMade = true;
        // Even if an art tile is about to fetch more.
        SaveBoard();
    }

    private IEnumerator<Wait> C_Undo(E_BoosterOrigin origin, int cost)
    {
        yield return Wait.Until(() => !QueueBar.AnimationsAreGoingOn);
        // What was queued may have gone as a triple, or the level with it.
        if (HistoryOfMovesList.Count == 0 || Gameplay.gameFailedQueueIsFull || Gameplay.BoardFinished)
            yield break;
        Gate.HoldFor(0.4f, "undo");
        RemoveTileFromQueue(Functions.UndoBooster(), true);
        PayBooster(E_BoosterName.undo, origin, cost);
        QueueUpdated.Raise();
    }

    private IEnumerator<Wait> C_Shuffle(Action pay)
    {
        yield return Wait.For(Functions.C_Shuffle());
        pay();
    }

    /// <summary>It lies on the board again.</summary>
    public void RemoveTileFromQueue(MorvaneTile? p_tileToRemoveFromQueue, bool p_updateTilesPositions)
    {
        if (p_tileToRemoveFromQueue is not { } tile || !Gameplay.tilesCachedQueue.Remove(tile))
            return;
        QueueBar.StopQueueBarBumpAnimation();
        QueueBar.RemoveTileFromQueue(tile, p_updateTilesPositions);
    }

    private void AddTilesFromMagicWand(List<MorvaneTile> tiles)
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_magic_wand);
        TakeByItself(tiles);
        QueueBar.GlowEffectForMagicWandSelectedTiles(tiles);
        App.Tasks.Call(0.3f, () => QueueBar.UpdateTilesPosition(), Object);
    }

    private void TakeByItself(List<MorvaneTile> tiles)
    {
        foreach (var tile in tiles)
        {
            App.Device.Buzz(Haptic.Light);
            TileSelected(tile, byItself: true);
            tile.TileWasSelected();
        }
    }

    /// <summary>The level counts as won, and all that was left of it is gone.</summary>
    public void SkipLevel()
    {
        QueueBar.StopQueueBarBumpAnimation();
        QueueBar.lowOnSpace?.ShowLowOnSpace(false);
        Progress.RemovePossibleZeroStreakMark();
        FinishLevel(cancelAd: true);
        foreach (var tile in levelLoader.AllTiles)
            tile.Object.Active = false;
    }
}
