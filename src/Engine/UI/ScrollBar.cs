using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Makes a view's <see cref="ScrollView.Bar"/> draggable. Add this to the bar's track, or to a larger child of the track that is easier to hit.
/// </summary>
public sealed class ScrollBar(ScrollView view) : Behaviour, IPointerTarget, IDragTarget
{
    /// <summary>Distance from the start of the bar to the point where the player holds it.</summary>
    private float _grabOffset;

    protected override void OnCreated() => Object.Add<TouchArea>();

    /// <summary>If the player presses the track outside of the bar, the bar's centre moves to the pointer.</summary>
    void IPointerTarget.OnPress(in Touch touch)
    {
        var at = GetPointerOffset(touch);
        var length = GetLength(view.Bar!.Size);
        _grabOffset = at - view.BarStart;
        if (_grabOffset >= 0 && _grabOffset <= length)
            return;
        _grabOffset = length / 2;
        MoveBarAlongTrack(at);
    }

    void IDragTarget.OnDrag(in Touch touch) => MoveBarAlongTrack(GetPointerOffset(touch));

    private void MoveBarAlongTrack(float pointerOffset)
    {
        var freeLength = MathF.Max(GetLength(Track.Size) - GetLength(view.Bar!.Size), 1);
        view.Progress = Math.Clamp((pointerOffset - _grabOffset) / freeLength, 0, 1);
        view.WasScrolledByPlayer = true;
    }

    /// <summary>The track in which the bar moves.</summary>
    private UIRect Track => (UIRect)view.Bar!.Parent!;

    private float GetLength(Vector2 size) => view.IsHorizontal ? size.X : size.Y;

    /// <summary>Distance from the start of the track to the pointer.</summary>
    private float GetPointerOffset(in Touch touch)
    {
        var at = Track.WorldToLocal(touch.WorldPosition);
        var bounds = Track.Bounds;
        return view.IsHorizontal ? at.X - bounds.Min.X : bounds.Max.Y - at.Y;
    }
}
