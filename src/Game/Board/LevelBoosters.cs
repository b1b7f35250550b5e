using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Applies boosters to the board. The player pays for a booster when it takes effect, and the level is then saved.</summary>
internal sealed class LevelBoosters(MorvaneBoardManager board)
{
    private sealed record BoosterUse(E_BoosterName Booster, E_BoosterOrigin Origin, int Cost);

    /// <summary>
    /// Undo and magic wand boosters that haven't taken effect yet. They wait for current animations to end, and for screens that cover the level to close.
    /// </summary>
    private readonly List<BoosterUse> _pendingBoosters = [];
    private readonly TaskSlot _pendingTask = new(board.App);

    /// <summary>Boosters for which the player has watched an ad, but which haven't taken effect yet.</summary>
    public IEnumerable<E_BoosterName> PendingBoostersFromAds =>
        _pendingBoosters.Where(static pending => pending.Origin == E_BoosterOrigin.ad).Select(static pending => pending.Booster);

    /// <summary>
    /// Whether the player has watched an ad for a booster that hasn't taken effect yet. Meanwhile, they
    /// can't pick tiles. Otherwise, they could lose the level before they get the booster.
    /// </summary>
    public bool HasPendingBoosterFromAd => _pendingBoosters.Exists(static pending => pending.Origin == E_BoosterOrigin.ad);

    private static MainGameFunctionsManager BoosterButtons => MainGameUIController.Instance!.boosterButtons;

    /// <param name="cost">Price in coins; 0 if the booster is from the inventory or an ad.</param>
    public void Use(E_BoosterName booster, E_BoosterOrigin origin, int cost)
    {
        var boosterUse = new BoosterUse(booster, origin, cost);
        if (Gameplay.Status != E_GameplayStatus.gameplay || !CanAfford(boosterUse))
            return;
        Encouragement.ResetStreak();
        switch (booster)
        {
            case E_BoosterName.undo or E_BoosterName.magic_wand:
                AddPendingBooster(boosterUse);
                break;
            // Ignore a shuffle during another shuffle or the bonus for art tiles. This costs the player nothing, because the buttons are disabled then.
            case E_BoosterName.shuffle when !Gameplay.boosterSequenceActive:
                ShuffleBoard(boosterUse);
                break;
            case E_BoosterName.skip:
                board.SkipLevel();
                break;
        }
    }

    /// <summary>
    /// Whether the player can afford a booster in addition to the pending ones. The booster's button doesn't consider the pending ones, because they
    /// haven't been paid for yet.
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
        board.App.Tasks.Run(BoosterButtons.C_Shuffle(), board.Object);
        Pay(boosterUse);
    }

    private void AddPendingBooster(BoosterUse boosterUse)
    {
        var isFromAd = boosterUse.Origin == E_BoosterOrigin.ad;
        // While a booster is pending, ignore further presses of its button, unless the player has watched another ad.
        if (!isFromAd && _pendingBoosters.Exists(pending => pending.Booster == boosterUse.Booster))
            return;
        _pendingBoosters.Add(boosterUse);
        // If the program is killed after the ad, the booster takes effect when the level is resumed.
        if (isFromAd)
            SaveLevel();
        _pendingTask.Run(C_UsePendingBoosters, OverlapMode.Drop, board.Object);
    }

    private IEnumerator<Wait> C_UsePendingBoosters()
    {
        while (_pendingBoosters.Count > 0)
        {
            // Also wait while the shop or the settings cover the level. If a booster
            // won the level now, the player couldn't close these screens any more.
            var mustWait = MorvaneBoardManager.QueueBar.AnimationsAreGoingOn || Gameplay.boosterSequenceActive || Gameplay.Paused;
            if (mustWait)
                yield return Wait.NextFrame;
            else
                UseNextPendingBooster();
        }
    }

    /// <summary>Uses all pending boosters before the board closes, because the player may have watched an ad for them.</summary>
    public void UseAllPendingBoosters()
    {
        while (_pendingBoosters.Count > 0)
            UseNextPendingBooster();
    }

    public void CancelPendingBoosters() => _pendingBoosters.Clear();

    private void UseNextPendingBooster()
    {
        var boosterUse = _pendingBoosters[0];
        _pendingBoosters.RemoveAt(0);
        // The level may have ended while the booster was pending.
        if (Gameplay.Status != E_GameplayStatus.gameplay)
            return;
        if (boosterUse.Booster == E_BoosterName.magic_wand)
        {
            ButtonLock.HoldFor(0.8f, $"{boosterUse.Booster}");
            AddTilesFromMagicWand(BoosterButtons.MagicWandBooster());
        }
        else
        {
            // There may be nothing left to undo, because the queued tiles may have been cleared in the meantime.
            if (board.HistoryOfMovesList.Count == 0)
                return;
            ButtonLock.HoldFor(0.4f, $"{boosterUse.Booster}");
            board.RemoveTileFromQueue(BoosterButtons.UndoBooster(), p_updateTilesPositions: true);
        }
        Pay(boosterUse);
        MorvaneBoardManager.QueueUpdated.Raise();
    }

    private void AddTilesFromMagicWand(List<MorvaneTile> tiles)
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_magic_wand);
        board.PickTilesAutomatically(tiles);
        MorvaneBoardManager.QueueBar.GlowEffectForMagicWandSelectedTiles(tiles);
        board.App.Tasks.RunDelayed(0.3f, () => MorvaneBoardManager.QueueBar.UpdateTilesPosition(), board.Object);
    }

    /// <summary>
    /// Takes the payment for a booster, and saves the level. Call this in the frame in which the
    /// booster takes effect, so that the effect is never saved without the payment, or the reverse.
    /// </summary>
    private void Pay(BoosterUse boosterUse)
    {
        Inventory.UseBooster(boosterUse.Booster, boosterUse.Origin, boosterUse.Cost);
        SaveLevel();
    }

    private void SaveLevel()
    {
        board.levelLoader.changesWereMade = true;
        board.SaveCurrentGameStatus();
    }
}
