using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// Applies boosters to the board. The player pays for a booster when it takes effect, and the level is then saved.
public sealed partial class MorvaneBoardManager
{
    private sealed record BoosterUse(E_BoosterName Booster, E_BoosterOrigin Origin, int Cost);

    /// <summary>
    /// Undo and magic wand boosters that haven't taken effect yet. They wait for current animations to end, and for screens that cover the level to close.
    /// </summary>
    private readonly List<BoosterUse> _pendingBoosters = [];
    private TaskSlot _boosterTask = null!;

    /// <summary>
    /// Whether the player has watched an ad for a booster that hasn't taken effect yet. Meanwhile, they
    /// can't pick tiles. Otherwise, they could lose the level before they get the booster.
    /// </summary>
    private bool HasPendingBoosterFromAd => _pendingBoosters.Exists(static waiting => waiting.Origin == E_BoosterOrigin.ad);

    private static MainGameFunctionsManager BoosterButtons => GameUI.boosterButtons;

    /// <summary>
    /// Called when the player has chosen and confirmed a booster. Also called when a level is resumed,
    /// for boosters from ads that hadn't taken effect when the level was saved.
    /// </summary>
    public void GameFunctionTriggered(E_BoosterName p_booster, E_BoosterOrigin p_boosterOrigin, int p_boosterCost)
    {
        var boosterUse = new BoosterUse(p_booster, p_boosterOrigin, p_boosterCost);
        if (Gameplay.Status != gameplay || !CanAfford(boosterUse))
            return;
        Encouragement.ResetStreak();
        switch (p_booster)
        {
            case E_BoosterName.undo or E_BoosterName.magic_wand:
                AddPendingBooster(boosterUse);
                break;
            case E_BoosterName.shuffle when !Gameplay.boosterSequenceActive:
                ShuffleBoard(boosterUse);
                break;
            case E_BoosterName.skip:
                SkipLevel();
                break;
        }
    }

    /// <summary>
    /// Whether the player can afford a booster together with the waiting boosters. The button ignores these, because they haven't been paid for yet.
    /// </summary>
    private bool CanAfford(BoosterUse boosterUse)
    {
        var costOfPendingBoosters = _pendingBoosters.Sum(static pending => pending.Cost);
        return boosterUse.Cost == 0 || Inventory.Coins >= boosterUse.Cost + costOfPendingBoosters;
    }

    private void ShuffleBoard(BoosterUse boosterUse)
    {
        ButtonLock.HoldFor(0.8f, $"{boosterUse.Booster}");
        LevelLoader.ShuffleUsed++;
        FirebaseManager.CrashlyticsCustomKey("last_level_shuffle_used", $"{LevelLoader.ShuffleUsed}");
        Run(BoosterButtons.C_Shuffle());
        PayForBooster(boosterUse);
    }

    private void AddPendingBooster(BoosterUse boosterUse)
    {
        var isFromAd = boosterUse.Origin == E_BoosterOrigin.ad;
        // While a booster is waiting, ignore further presses of its button, unless the player has watched another ad.
        if (!isFromAd && _pendingBoosters.Exists(pending => pending.Booster == boosterUse.Booster))
            return;
        _pendingBoosters.Add(boosterUse);
        if (isFromAd)
            SavePendingBoosterFromAd();
        _boosterTask.Run(C_UsePendingBoosters, OverlapMode.Drop, Object);
    }

    /// <summary>
    /// Saves the level with the waiting booster, because the player has watched an ad for
    /// it. If the program is killed, the booster takes effect when the level is resumed.
    /// </summary>
    private void SavePendingBoosterFromAd()
    {
        levelLoader.changesWereMade = true;
        SaveCurrentGameStatus();
    }

    /// <summary>
    /// Takes the payment for a booster, and saves the level. Call this in the frame in which the
    /// booster takes effect, so that the effect is never saved without the payment, or the reverse.
    /// </summary>
    private void PayForBooster(BoosterUse boosterUse)
    {
        Inventory.UseBooster(boosterUse.Booster, boosterUse.Origin, boosterUse.Cost);
        levelLoader.changesWereMade = true;
        SaveCurrentGameStatus();
    }

    private IEnumerator<Wait> C_UsePendingBoosters()
    {
        while (_pendingBoosters.Count > 0)
        {
            // Also wait while the shop or the settings cover the level. If a booster
            // won the level now, the player couldn't close these screens any more.
            var mustWait = QueueBar.AnimationsAreGoingOn || Gameplay.boosterSequenceActive || Gameplay.Paused;
            if (mustWait)
                yield return Wait.NextFrame;
            else
                UseNextPendingBooster();
        }
    }

    /// <summary>Uses all waiting boosters before the board closes, because the player may have watched an ad for them.</summary>
    private void UseAllPendingBoosters()
    {
        while (_pendingBoosters.Count > 0)
            UseNextPendingBooster();
    }

    private void UseNextPendingBooster()
    {
        var boosterUse = _pendingBoosters[0];
        _pendingBoosters.RemoveAt(0);
        // The level may have ended while the booster was waiting.
        if (Gameplay.Status != gameplay)
            return;
        if (boosterUse.Booster == E_BoosterName.magic_wand)
        {
            ButtonLock.HoldFor(0.8f, $"{boosterUse.Booster}");
            AddTilesFromMagicWand(BoosterButtons.MagicWandBooster());
        }
        else
        {
            // There may be nothing left to undo, because the queued tiles may have been cleared in the meantime.
            if (HistoryOfMovesList.Count == 0)
                return;
            ButtonLock.HoldFor(0.4f, $"{boosterUse.Booster}");
            RemoveTileFromQueue(BoosterButtons.UndoBooster(), p_updateTilesPositions: true);
        }
        PayForBooster(boosterUse);
        QueueUpdated.Raise();
    }

    /// <summary>Removes a tile from the queue when an undo or a second chance returns the tile to the board.</summary>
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
        PickTilesAutomatically(tiles);
        QueueBar.GlowEffectForMagicWandSelectedTiles(tiles);
        App.Tasks.RunDelayed(0.3f, () => QueueBar.UpdateTilesPosition(), Object);
    }

    private void PickTilesAutomatically(List<MorvaneTile> tiles)
    {
        foreach (var tile in tiles)
        {
            App.Device.Vibrate(Haptic.Light);
            TileSelected(tile, isAutomatic: true);
            tile.TileWasSelected();
        }
        SaveCurrentGameStatus();
    }

    /// <summary>Counts the level as won, and hides the remaining tiles.</summary>
    public void SkipLevel()
    {
        QueueBar.StopQueueBarBumpAnimation();
        QueueBar.lowOnSpace?.ShowLowOnSpace(false);
        Progress.RemovePossibleZeroStreakMark();
        // A skipped level earns no reward for the timer challenge.
        Progress.RemoveTimerChallengeFromLevel();
        FinishLevel(cancelAd: true);
        foreach (var tile in levelLoader.AllTiles)
            tile.Object.Active = false;
    }
}
