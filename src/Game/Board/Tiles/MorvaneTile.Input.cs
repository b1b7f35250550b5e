using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// How it answers the player. A free tile lifts under the finger and is taken when the finger leaves it there; slid off, it sinks
/// back. One that is covered in part shakes, and what is hidden does nothing.
/// </summary>
public sealed partial class MorvaneTile : IPointerTarget
{
    /// <summary>A second click on the same spot, sooner than this, is meant for nothing: nobody has seen yet what the first one uncovered.</summary>
    private const float Glance = 0.2f;

    /// <summary>How far a hand moves meanwhile, in units of the world.</summary>
    private const float Spot = Step / 4;

    private static (Vector2 At, double Seconds) _lastTaken;

    private bool _tileIsSelected, _tileIsPreselected;

    /// <summary>The pointer is down and over it.</summary>
    public bool IsTouched { get; private set; }

    /// <summary>Fast players take what they uncover; see <see cref="IsTooSoon"/>.</summary>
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

    /// <summary>Lifts it.</summary>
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

    /// <summary>Taken by the board itself, free or covered. It has left the board already.</summary>
    public void TileWasSelected()
    {
        _tileIsSelected = true;
        StopShaking();
        RevealTileTypeFromQuestionMark();
    }

    /// <summary>The level is lost: what the player still holds sinks back.</summary>
    public void NoMoreMovesScreenShown()
    {
        if (Active && animableTile.isBeingAnimatedFloatingOrFlying)
            SinkBack();
    }
}
