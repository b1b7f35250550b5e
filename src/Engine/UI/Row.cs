using System.Numerics;

namespace Morvane.Engine;

/// <summary>Places its children side by side, from left to right.</summary>
public sealed class Row() : Lane(0);

/// <summary>Places its children one below the other.</summary>
public sealed class Column() : Lane(1);

/// <summary>Places children in a line. They keep their sizes, unless they have a <see cref="UIRect.Share"/> of the free space.</summary>
/// <param name="along">0 for a horizontal line, 1 for a vertical one.</param>
public abstract class Lane(int along) : Arranger
{
    public float Spacing { get; set => Set(ref field, value); }

    /// <summary>Whether children are stretched to the height of the row or to the width of the column.</summary>
    public bool Stretch { get; set => Set(ref field, value); }

    private int Across => 1 - along;

    public override Vector2 Needed
    {
        get
        {
            var needed = Vector2.Zero;
            var count = 0;
            foreach (var child in Rect.ChildList)
                if (Takes(child))
                {
                    var size = ((UIRect)child).Size;
                    needed[along] += size[along];
                    needed[Across] = Math.Max(needed[Across], size[Across]);
                    count++;
                }
            needed[along] += Spacing * Math.Max(count - 1, 0);
            return needed + Padding.Size;
        }
    }

    protected override void Arrange(Vector2 room)
    {
        var (taken, shares) = (-Spacing, 0f);
        foreach (var child in Rect.ChildList)
            if (Takes(child))
            {
                var rect = (UIRect)child;
                taken += Spacing + (rect.Share > 0 ? 0 : rect.Size[along]);
                shares += rect.Share;
            }
        var free = Math.Max(room[along] - taken, 0);
        var part = Align.Part();
        var at = shares > 0 ? 0 : (room[along] - taken) * part[along];
        foreach (var child in Rect.ChildList)
            if (Takes(child))
            {
                var rect = (UIRect)child;
                var size = rect.Size;
                if (rect.Share > 0)
                    size[along] = free * rect.Share / shares;
                if (Stretch)
                    size[Across] = room[Across];
                var place = Vector2.Zero;
                place[along] = at;
                place[Across] = (room[Across] - size[Across]) * part[Across];
                Put(rect, place, size);
                at += size[along] + Spacing;
            }
    }
}
