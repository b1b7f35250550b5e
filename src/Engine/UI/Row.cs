using System.Numerics;

namespace Morvane.Engine;

/// <summary>Places its children side by side, from left to right.</summary>
public sealed class Row() : LinearLayout(0);

/// <summary>Places its children one below the other.</summary>
public sealed class Column() : LinearLayout(1);

/// <summary>Places children in a line. Children with a <see cref="UIRect.LayoutWeight"/> share the free space, all others keep their sizes.</summary>
/// <param name="axis">0 for a horizontal line, 1 for a vertical one.</param>
public abstract class LinearLayout(int axis) : Arranger
{
    public float Spacing { get; set => SetField(ref field, value); }

    /// <summary>Whether the children fill the height of a row, or the width of a column.</summary>
    public bool Stretch { get; set => SetField(ref field, value); }

    private int CrossAxis => 1 - axis;

    public override Vector2 NeededSize
    {
        get
        {
            var needed = Vector2.Zero;
            var count = 0;
            foreach (var child in Rect.ChildList)
                if (IsArranged(child))
                {
                    var size = ((UIRect)child).Size;
                    needed[axis] += size[axis];
                    needed[CrossAxis] = Math.Max(needed[CrossAxis], size[CrossAxis]);
                    count++;
                }
            needed[axis] += Spacing * Math.Max(count - 1, 0);
            return needed + Padding.Size;
        }
    }

    protected override void Arrange(Vector2 availableSize)
    {
        var usedLength = -Spacing;
        var totalWeight = 0f;
        foreach (var child in Rect.ChildList)
            if (IsArranged(child))
            {
                var rect = (UIRect)child;
                usedLength += Spacing + (rect.LayoutWeight > 0 ? 0 : rect.Size[axis]);
                totalWeight += rect.LayoutWeight;
            }
        var freeLength = Math.Max(availableSize[axis] - usedLength, 0);
        var alignment = Align.ToRelativePosition();
        var at = totalWeight > 0 ? 0 : (availableSize[axis] - usedLength) * alignment[axis];
        foreach (var child in Rect.ChildList)
            if (IsArranged(child))
            {
                var rect = (UIRect)child;
                var size = rect.Size;
                if (rect.LayoutWeight > 0)
                    size[axis] = freeLength * rect.LayoutWeight / totalWeight;
                if (Stretch)
                    size[CrossAxis] = availableSize[CrossAxis];
                var place = Vector2.Zero;
                place[axis] = at;
                place[CrossAxis] = (availableSize[CrossAxis] - size[CrossAxis]) * alignment[CrossAxis];
                PlaceChild(rect, place, size);
                at += size[axis] + Spacing;
            }
    }
}
