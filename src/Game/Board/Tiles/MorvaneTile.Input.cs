using System.Numerics;

namespace Morvane.Game;

// Pointer input. A press lifts an uncovered tile, and a release picks it. If the pointer has left the tile
// by then, the tile sinks back. Partly covered tiles only shake, and completely covered ones don't react.
public sealed partial class MorvaneTile : IPointerTarget
{
    /// <summary>
    /// For this many seconds after a pick, another click on the same spot is ignored: the player can't have seen the uncovered tile yet.
    /// </summary>
    private const float DoubleClickSeconds = 0.2f;

    /// <summary>Maximum distance between the two clicks of a double click, in world units.</summary>
    private const float DoubleClickDistance = Spacing / 4;

    /// <summary>World position and time of the last pick by the player.</summary>
    private static (Vector2 Position, double Time) _lastPick;

    /// <summary>True once the tile was picked, until an undo returns it to the board.</summary>
    private bool _tileIsSelected;

    /// <summary>True while the player holds the tile.</summary>
    private bool _tileIsPreselected;

    /// <summary>True while the tile is pressed and the pointer is over it.</summary>
    public bool IsTouched { get; private set; }

    /// <summary>
    /// Accepts the second click of a double click, because fast players may intend to pick the tile that
    /// they have just uncovered. <see cref="IsUnintendedDoubleClick"/> filters out unintended clicks.
    /// </summary>
    public bool AcceptsSecondClicks => true;

    private bool IsBlocked => IntroAnimRunning || MorvaneBoardManager.ArePicksBlocked || animableTile.flyingToQueueAnimationGoingOn;

    public void OnPress(in Touch touch)
    {
        _tileIsPreselected = false;
        if (IsBlocked || !Active || _tileIsSelected || IsUnintendedDoubleClick(touch))
            return;
        if (IsUncovered)
        {
            _tileIsPreselected = true;
            IsTouched = true;
            App.Device.Vibrate(Haptic.Light);
            Preselect();
        }
        else if (!IsCompletelyCovered)
            ShakeTileAnimation();
    }

    private bool IsUnintendedDoubleClick(in Touch touch)
    {
        var secondsSinceLastPick = App.Clock.ElapsedSeconds - _lastPick.Time;
        var distance = Vector2.Distance(touch.WorldPosition, _lastPick.Position);
        return secondsSinceLastPick is >= 0 and < DoubleClickSeconds && distance < DoubleClickDistance;
    }

    /// <summary>Lifts the tile while the player holds it. It is only picked when the player releases it.</summary>
    public void Preselect()
    {
        TilePreselected.Raise(this);
        CompleteAnimation();
        ShowTilesBelow();
        SetLayerNameAndOrder(UISortingLayer, SortOrderInFlight);
        animableTile.PreselectedAnimation();
        _gapFiller?.HideAllCorners();
    }

    public void OnRelease(in Touch touch)
    {
        var isPicked = _tileIsPreselected && IsTouched && !touch.IsCancelled && !IsBlocked && IsUncovered;
        if (_tileIsPreselected && !isPicked && Active)
            CancelPress();
        _tileIsPreselected = false;
        IsTouched = false;
        if (!isPicked)
            return;
        _lastPick = (touch.WorldPosition, App.Clock.ElapsedSeconds);
        Select();
        TileSelected.Raise(this);
    }

    public void OnEnter(in Touch touch) => IsTouched = !Gameplay.boosterSequenceActive;
    public void OnExit(in Touch touch) => IsTouched = false;

    private void CancelPress()
    {
        _tileIsPreselected = false;
        SetLayerNameAndOrder(StonesSortingLayer, SortingLayer);
        animableTile.DiscardSelection();
        App.Tasks.RunDelayed(AnimableTile.SinkDuration, HideTilesBelow, Object);
        UpdateFillGapCorners();
    }

    private void Select()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_selectStone_Alt1);
        _tileIsSelected = true;
        RevealTileTypeFromQuestionMark();
    }

    /// <summary>Called after the game has picked the tile for a booster, or as a bonus for a triple of art tiles.</summary>
    public void TileWasSelected()
    {
        _tileIsSelected = true;
        CompleteAnimation();
        RevealTileTypeFromQuestionMark();
    }

    /// <summary>Drops the tile if the player is holding it, e.g. when the level is lost.</summary>
    public void NoMoreMovesScreenShown()
    {
        if (Active && animableTile.isBeingAnimatedFloatingOrFlying)
            CancelPress();
    }
}
