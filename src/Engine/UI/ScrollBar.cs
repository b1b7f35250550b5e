using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Makes a view's <see cref="ScrollView.Bar"/> draggable. Add this to the bar's groove, or to a larger child of the groove that is easier to hit.
/// </summary>
public sealed class ScrollBar(ScrollView view) : Behaviour, IPointerTarget, IDragTarget
{
    /// <summary>Distance from the start of the bar to the point where the player holds it.</summary>
    private float _held;

    protected override void OnCreated() => Object.Add<TouchArea>();

    /// <summary>A press beside the bar moves the bar's centre there.</summary>
    void IPointerTarget.Press(in Touch touch)
    {
        var (at, length) = (At(touch), Length(view.Bar!.Size));
        _held = at - view.BarStart;
        if (_held >= 0 && _held <= length)
            return;
        _held = length / 2;
        Move(at);
    }

    void IDragTarget.Drag(in Touch touch) => Move(At(touch));

    private void Move(float at) => view.Progress = Math.Clamp((at - _held) / MathF.Max(Length(Groove.Size) - Length(view.Bar!.Size), 1), 0, 1);

    private UIRect Groove => (UIRect)view.Bar!.Parent!;

    private float Length(Vector2 size) => view.Horizontal ? size.X : size.Y;

    /// <summary>Distance from the start of the groove to the pointer.</summary>
    private float At(in Touch touch)
    {
        var (at, bounds) = (Groove.ToLocal(touch.World), Groove.Bounds);
        return view.Horizontal ? at.X - bounds.Min.X : bounds.Max.Y - at.Y;
    }
}
