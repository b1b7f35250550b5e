using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// Clears triples, and warns when the bar is nearly full.
public sealed partial class QueueBarVisualController
{
    private TaskSlot _bumpTask = null!;

    /// <summary>Tiles of completed triples that show a special animation. They keep their slots until the animation has ended.</summary>
    private readonly List<MorvaneTile> _tilesInMatchAnimation = [];

    /// <summary>
    /// True while a completed triple shows a special animation. The player can already pick other tiles, but the
    /// results of a won level only appear when the animation has ended.
    /// </summary>
    public bool IsMatchAnimationPlaying => _tilesInMatchAnimation.Count > 0;

    /// <summary>
    /// Clears the triple of a type if all three tiles have landed in the bar. Called when a tile has landed, or when tiles have changed their type.
    /// </summary>
    public void TileFinishedFlyingToQueueBar(E_TileType type)
    {
        var landed = _queueTilesImage.FindAll(tile => tile.Type == type && HasLandedWithCompleteTriple(tile));
        if (type == E_TileType.empty_stone || landed.Count < 3)
        {
            CheckForBumpAndLowOnSpace();
            return;
        }
        CollapseMatchedTiles(landed[..3]);
        Match3.Raise();
        CheckForBumpAnimation();
    }

    /// <summary>Whether a tile has landed in the bar, its triple is complete, and the triple hasn't begun to vanish.</summary>
    private bool HasLandedWithCompleteTriple(MorvaneTile tile)
    {
        var isTripleComplete = !tile.InQueue;
        return isTripleComplete && !tile.animableTile.isBeingAnimatedFloatingOrFlying && !_tilesInMatchAnimation.Contains(tile);
    }

    private void CollapseMatchedTiles(List<MorvaneTile> tiles)
    {
        var type = tiles[0].Type;
        // Don't play special animations after the player has left the level, because they would appear over the dashboard.
        if (Gameplay.playerIsInGameplay && uniqueMatchAnimations?.TryClaimAnimation(type) == true)
        {
            _tilesInMatchAnimation.AddRange(tiles);
            Run(C_PlaySpecialMatch(tiles, type, uniqueMatchAnimations));
            return;
        }
        _queueTilesImage.RemoveAll(tiles.Contains);
        _collapsingTilesAnimationGoingOn = true;
        var isLastTriple = tiles[0].IsBoardEmpty && _queueTilesImage.Count == 0;
        Run(isLastTriple && !Settings.breakingBlocksAnimation ? C_CollapseLastTriple(tiles) : C_CollapseMatchedTiles(tiles));
        Log.Breadcrumb($"{type}. Total in queue: {_queueTilesImage.Count}");
    }

    private IEnumerator<Wait> C_PlaySpecialMatch(List<MorvaneTile> tiles, E_TileType type, UniqueMatchAnimations animations)
    {
        yield return Wait.For(animations.C_RunAnimation(tiles, type, 0.05f));
        _tilesInMatchAnimation.RemoveAll(tiles.Contains);
        _queueTilesImage.RemoveAll(tiles.Contains);
        _collapsingTilesAnimationGoingOn = true;
        foreach (var tile in tiles)
            ShowSlotGlow(tile.Object.Position);
        yield return Wait.For(C_CollapseMatchedTiles(tiles));
    }

    private IEnumerator<Wait> C_CollapseMatchedTiles(List<MorvaneTile> tiles)
    {
        var type = tiles[0].Type;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_burst_tile);
        foreach (var tile in tiles)
        {
            tile.animableTile.CollapseTile(emitParticles: true);
            yield return Wait.Seconds(0.05f);
        }
        _collapsingTilesAnimationGoingOn = false;
        PraisePlayerForEmptyingQueue(type);
        Gameplay.MatchesCounter++;
        PraiseQuickMatch();
        UpdateTilesPosition();
        CheckForBumpAndLowOnSpace();
    }

    /// <summary>
    /// Animates the last triple of a level. The first tile jumps and spins while the other two move to it. Then all three burst into stars.
    /// </summary>
    private IEnumerator<Wait> C_CollapseLastTriple(List<MorvaneTile> tiles)
    {
        const float MoveDuration = 0.45f;
        yield return Wait.Seconds(0.1f);
        var first = tiles[0].animableTile;
        var second = tiles[1].animableTile;
        var third = tiles[2].animableTile;
        var meetingPoint = tilesParent.LocalToWorld(new Vector2(-3 * SlotSpacing, 0));
        second.MoveFinalTriple(0.9f, meetingPoint, MoveDuration);
        third.MoveFinalTriple(0.9f, meetingPoint, MoveDuration);
        var jumpDirection = Settings.queueBarOnTop ? -1 : 1;
        first.JumpFinalTriple(MoveDuration, 1.4f * jumpDirection, 360 * jumpDirection);
        yield return Wait.Seconds(0.35f);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_burst_tile);
        yield return Wait.Seconds(0.1f);
        foreach (var tile in tiles)
            tile.animableTile.CollapseFinalTriple(0.2f);
        PlayParticles(_finalTripleExplosions, first.spritesGroupTransform.Position, 2);
        _collapsingTilesAnimationGoingOn = false;
        PraiseQuickMatch();
    }

    /// <summary>Praises the player for emptying a queue that held at least three different types.</summary>
    private void PraisePlayerForEmptyingQueue(E_TileType type)
    {
        if (type != Gameplay.ShouldShowClearAnimationAfterThisMatch)
            return;
        Gameplay.ShouldShowClearAnimationAfterThisMatch = E_TileType.empty_stone;
        clearQueueBarAnimation?.ShowClearWord();
    }

    /// <summary>Praises the player if they have completed another triple before the current one has vanished.</summary>
    private void PraiseQuickMatch()
    {
        if (MotivationalWords.CoolMustBeShownDueQuickMatch && !Gameplay.coolWordShown && !ABTests.AudioEncouragementIsActive)
        {
            coolWord?.ShowCoolWord(lowOnSpace is { Shown: true });
            MorvaneBoardManager.Instance?.SaveCoolWordHasBeenShown();
        }
        MotivationalWords.StopTimeFrameForQuickMatch();
    }

    public void CheckForBumpAndLowOnSpace()
    {
        CheckForBumpAnimation();
        CheckForLowOnSpaceLabel();
    }

    /// <summary>Makes the tiles in the bar pulse every few seconds while only one or two slots are free.</summary>
    private void CheckForBumpAnimation()
    {
        if (_queueTilesImage.Count is >= TileQueue.Capacity - 2 and < TileQueue.Capacity)
            _bumpTask.Run(C_BumpAnimation, OverlapMode.Drop, Object);
        else
            StopQueueBarBumpAnimation();
    }

    private IEnumerator<Wait> C_BumpAnimation()
    {
        while (true)
        {
            yield return Wait.Seconds(3);
            yield return Wait.For(tilesParent.ScaleTo(1.05f * DesignUnitsPerBoardUnit, 0.25f).SetEase(Ease.OutSine).SetLoops(4, LoopMode.YoYo));
        }
    }

    public void StopQueueBarBumpAnimation()
    {
        _bumpTask.Kill();
        App.Tweens.Kill(tilesParent);
        tilesParent.LocalScale = new Vector2(DesignUnitsPerBoardUnit);
    }

    /// <summary>Shows a warning while only one slot is free. The slots of completed triples count as free, because the triples are about to vanish.</summary>
    private void CheckForLowOnSpaceLabel()
    {
        var completeTripleCount = _queueTilesImage.GroupBy(tile => tile.Type).Count(type => type.Count() >= 3);
        var takenSlotCount = _queueTilesImage.Count - 3 * completeTripleCount;
        lowOnSpace?.ShowLowOnSpace(takenSlotCount == TileQueue.Capacity - 1);
    }
}
