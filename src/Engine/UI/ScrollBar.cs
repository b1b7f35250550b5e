using System.Numerics;

namespace Morvane.Engine;

/// <summary>Lets the <see cref="ScrollView.Bar"/> of a view be moved by hand: put it on the groove, or on a part of it that is easier to hit.</summary>
public sealed class ScrollBar(ScrollView view) : Behaviour, IPointerTarget, IDragTarget
{
    /// <summary>Where the bar is held, from its start.</summary>
    private float _held;

    protected override void OnCreated() => Object.Add<TouchArea>();

    /// <summary>Beside the bar, its middle comes there.</summary>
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

    /// <summary>From the start of the groove.</summary>
    private float At(in Touch touch)
    {
        var (at, bounds) = (Groove.ToLocal(touch.World), Groove.Bounds);
        return view.Horizontal ? at.X - bounds.Min.X : bounds.Max.Y - at.Y;
    }
}
