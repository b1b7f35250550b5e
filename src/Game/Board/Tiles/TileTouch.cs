using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Decides what a press on a tile does. A press lifts an uncovered tile, and a release picks it. If the pointer has left the tile by then, the tile
/// sinks back. Partly covered tiles only shake, and completely covered ones don't react.
/// </summary>
internal sealed class TileTouch(MorvaneTile tile)
{
    /// <summary>
    /// For this many seconds after a pick, another click on the same spot is ignored: the player can't have seen the uncovered tile yet.
    /// </summary>
    private const float DoubleClickSeconds = 0.2f;

    /// <summary>Maximum distance between the two clicks of a double click, in world units.</summary>
    private const float DoubleClickDistance = MorvaneTile.Spacing / 4;

    /// <summary>World position and time of the last pick by the player, on any tile.</summary>
    private static (Vector2 Position, double Time) _lastPick;

    /// <summary>True while the pointer is pressed and over the tile, even if the press began elsewhere.</summary>
    public bool IsTouched { get; private set; }

    /// <summary>True while the player holds the tile, even if the pointer has left it.</summary>
    public bool IsHeld { get; private set; }

    public bool CanBePicked => !IsBlocked && tile.IsUncovered;

    private bool IsBlocked => tile.IntroAnimRunning || MorvaneBoardManager.ArePicksBlocked || tile.animableTile.flyingToQueueAnimationGoingOn;

    public static void ResetLastPick() => _lastPick = default;

    public void Press(in Touch touch)
    {
        IsHeld = false;
        if (IsBlocked || !tile.Active || IsUnintendedDoubleClick(touch))
            return;
        if (tile.IsUncovered)
        {
            IsHeld = true;
            IsTouched = true;
            tile.App.Device.Vibrate(Haptic.Light);
            tile.Preselect();
        }
        else if (!tile.IsCompletelyCovered)
            tile.ShakeTileAnimation();
    }

    private bool IsUnintendedDoubleClick(in Touch touch)
    {
        var secondsSinceLastPick = tile.App.Clock.ElapsedSeconds - _lastPick.Time;
        var distance = Vector2.Distance(touch.WorldPosition, _lastPick.Position);
        return secondsSinceLastPick is >= 0 and < DoubleClickSeconds && distance < DoubleClickDistance;
    }

    /// <summary>Called when the pointer is pressed on the tile, or moves onto it while pressed. Not called for a hovering mouse.</summary>
    public void Enter() => IsTouched = !Gameplay.boosterSequenceActive;
    public void Exit() => IsTouched = false;

    public void Release(in Touch touch)
    {
        var isPicked = IsHeld && IsTouched && !touch.IsCancelled && CanBePicked;
        var isDropped = IsHeld && !isPicked && tile.Active;
        Reset();
        if (isDropped)
            tile.Drop();
        if (!isPicked)
            return;
        _lastPick = (touch.WorldPosition, tile.App.Clock.ElapsedSeconds);
        tile.Select();
    }

    /// <summary>Ends the press, so that a release has no effect any more.</summary>
    public void Reset()
    {
        IsHeld = false;
        IsTouched = false;
    }
}
