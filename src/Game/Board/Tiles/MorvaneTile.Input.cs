using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Handles pointer input. An uncovered tile is lifted when pressed, and picked when released. If the pointer has
/// left the tile by then, the tile sinks back. Partly covered tiles shake, and completely covered ones don't react.
/// </summary>
public sealed partial class MorvaneTile : IPointerTarget
{
    /// <summary>
    /// Seconds after a pick in which another click on the same spot is ignored: the player can't have seen yet which tile was uncovered.
    /// </summary>
    private const float Glance = 0.2f;

    /// <summary>Maximum distance between two clicks that count as the same spot, in world units.</summary>
    private const float Spot = Step / 4;

    private static (Vector2 At, double Seconds) _lastTaken;

    private bool _tileIsSelected, _tileIsPreselected;

    /// <summary>True while the tile is pressed and the pointer is over it.</summary>
    public bool IsTouched { get; private set; }

    /// <summary>
    /// Accepts the second click of a double click, because fast players pick the tile that
    /// they have just uncovered. <see cref="IsTooSoon"/> filters out unintended clicks.
    /// </summary>
    public bool TakesSecondClicks => true;

    private bool Resting => IntroAnimRunning || MorvaneBoardManager.TilesRest || animableTile.flyingToQueueAnimationGoingOn;

    public void Press(in Touch touch)
    {
        _tileIsPreselected = false;
        if (Resting || !Active || _tileIsSelected || IsTooSoon(touch))
            return;
        if (!IsUncovered)
        {
            if (!IsCompletelyCovered)
                ShakeTileAnimation();
            return;
        }
        _tileIsPreselected = IsTouched = true;
        App.Device.Buzz(Haptic.Light);
        Preselect();
    }

    private bool IsTooSoon(in Touch touch) =>
        App.Clock.Seconds - _lastTaken.Seconds is >= 0 and < Glance && Vector2.Distance(touch.World, _lastTaken.At) < Spot;

    /// <summary>Lifts the tile.</summary>
    public void Preselect()
    {
        TilePreselected.Raise(this);
        StopShaking();
        DrawTilesBelow();
        SetLayerNameAndOrder(UI, InTheAir);
        animableTile.PreselectedAnimation();
        _gaps?.HideAllCorners();
    }

    public void Release(in Touch touch)
    {
        var wanted = _tileIsPreselected && IsTouched && !touch.Cancelled && !Resting && IsUncovered;
        if (_tileIsPreselected && !wanted && Active)
            SinkBack();
        (_tileIsPreselected, IsTouched) = (false, false);
        if (!wanted)
            return;
        _lastTaken = (touch.World, App.Clock.Seconds);
        Select();
        TileSelected.Raise(this);
    }

    public void Enter(in Touch touch) => IsTouched = !Gameplay.boosterSequenceActive;
    public void Exit(in Touch touch) => IsTouched = false;

    private void SinkBack()
    {
        _tileIsPreselected = false;
        SetLayerNameAndOrder(Stones, SortingLayer);
        animableTile.DiscardSelection();
        App.Tasks.Call(AnimableTile.Sinks, HideTilesBelow, Object);
        UpdateFillGapCorners();
    }

    private void Select()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_selectStone_Alt1);
        _tileIsSelected = true;
        RevealTileTypeFromQuestionMark();
    }

    /// <summary>Called after a booster or a triple of art tiles has picked the tile and removed it from the board.</summary>
    public void TileWasSelected()
    {
        _tileIsSelected = true;
        StopShaking();
        RevealTileTypeFromQuestionMark();
    }

    /// <summary>Lets a held tile sink back, e.g. when the level is lost.</summary>
    public void NoMoreMovesScreenShown()
    {
        if (Active && animableTile.isBeingAnimatedFloatingOrFlying)
            SinkBack();
    }
}
