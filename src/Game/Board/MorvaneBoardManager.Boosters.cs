using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// What the boosters do to the board. Each is paid when it has worked, and the level is saved with it.
public sealed partial class MorvaneBoardManager
{
    /// <summary>Undo and magic wand wait until the bar is still, and the player sees it.</summary>
    private readonly List<BoosterUse> _waiting = [];
    private TaskSlot _whenStill = null!;

    /// <summary>The player has watched an ad for one of them: a hasty pick must not lose the level now.</summary>
    private bool PaidBoosterWaits => _waiting.Exists(static waiting => waiting.Origin == E_BoosterOrigin.ad);

    private sealed record BoosterUse(E_BoosterName Booster, E_BoosterOrigin Origin, int Cost);

    private static MainGameFunctionsManager Functions => GameUI.functionsManager;

    /// <summary>A booster was pressed and agreed to.</summary>
    public void GameFunctionTriggered(E_BoosterName p_booster, E_BoosterOrigin p_boosterOrigin, int p_boosterCost)
    {
        if (Gameplay.Status != gameplay)
            return;
        // Those that wait will be paid first, and the button doesn't know of them.
        if (p_boosterCost > 0 && Inventory.Coins < p_boosterCost + _waiting.Sum(static waiting => waiting.Cost))
            return;
        Encouragement.ResetStreak();
        switch (p_booster)
        {
            // Of several that come while the bar moves, one counts, unless an ad was watched for it.
            case E_BoosterName.undo or E_BoosterName.magic_wand
                when p_boosterOrigin == E_BoosterOrigin.ad || !_waiting.Exists(waiting => waiting.Booster == p_booster):
                _waiting.Add(new(p_booster, p_boosterOrigin, p_boosterCost));
                if (p_boosterOrigin == E_BoosterOrigin.ad)
                    KeepPaidBooster();
                _whenStill.Run(C_UseWhenStill, Busy.Drop, Object);
                break;
            case E_BoosterName.shuffle when !Gameplay.boosterSequenceActive:
                Gate.HoldFor(0.8f, $"{p_booster}");
                FirebaseManager.CrashlyticsCustomKey("last_level_shuffle_used", $"{++LevelLoader.ShuffleUsed}");
                Run(Functions.C_Shuffle());
                PayBooster(new(p_booster, p_boosterOrigin, p_boosterCost));
                break;
            case E_BoosterName.skip:
                SkipLevel();
                break;
        }
    }

    /// <summary>Whatever ends the game now, it works when the level comes back. Until then no tile may come before it.</summary>
    private void KeepPaidBooster()
    {
        levelLoader.changesWereMade = true;
        SaveCurrentGameStatus();
    }

    /// <summary>In the frame in which it worked, and with what it did: a killed program has lost both, or neither.</summary>
    private void PayBooster(BoosterUse use)
    {
        Inventory.UseBooster(use.Booster, use.Origin, use.Cost);
        levelLoader.changesWereMade = true;
        SaveCurrentGameStatus();
    }

    private IEnumerator<Wait> C_UseWhenStill()
    {
        while (_waiting.Count > 0)
            // A level that is won below the shop or the settings could be left by nobody.
            if (QueueBar.AnimationsAreGoingOn || Gameplay.boosterSequenceActive || Gameplay.Paused)
                yield return Wait.Frame;
            else
                UseFirstWaiting();
    }

    /// <summary>The board is about to go, and one of them may be paid by an ad already.</summary>
    private void UseAllWaiting()
    {
        while (_waiting.Count > 0)
            UseFirstWaiting();
    }

    private void UseFirstWaiting()
    {
        var use = _waiting[0];
        _waiting.RemoveAt(0);
        // The level may have ended meanwhile.
        if (Gameplay.Status != gameplay)
            return;
        if (use.Booster == E_BoosterName.magic_wand)
        {
            Gate.HoldFor(0.8f, $"{use.Booster}");
            AddTilesFromMagicWand(Functions.MagicWandBooster());
        }
        // What was queued may have gone as a triple.
        else if (HistoryOfMovesList.Count > 0)
        {
            Gate.HoldFor(0.4f, $"{use.Booster}");
            RemoveTileFromQueue(Functions.UndoBooster(), true);
        }
        else
            return;
        PayBooster(use);
        QueueUpdated.Raise();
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
        SaveCurrentGameStatus();
    }

    /// <summary>The level counts as won, and all that was left of it is gone.</summary>
    public void SkipLevel()
    {
        QueueBar.StopQueueBarBumpAnimation();
        QueueBar.lowOnSpace?.ShowLowOnSpace(false);
        Progress.RemovePossibleZeroStreakMark();
        // A time limit was not kept.
        Progress.RemoveTimerChallengeFromLevel();
        FinishLevel(cancelAd: true);
        foreach (var tile in levelLoader.AllTiles)
            tile.Object.Active = false;
    }
}
