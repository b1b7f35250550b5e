using System.Numerics;

namespace Morvane.Engine;

/// <summary>Centres a text and an optional picture on a button. A long text is limited to the space beside the picture.</summary>
public sealed class Caption : Arranger
{
    /// <summary>Space between the text and the picture.</summary>
    public float Spacing { get; set => SetField(ref field, value); } = 24;

    public Caption() => Padding = new Edges(40, 16);

    public override Vector2 NeededSize => Measure(new Vector2(float.PositiveInfinity)) + Padding.Size;

    protected override void Arrange(Vector2 availableSize)
    {
        var at = Math.Max((availableSize.X - Measure(availableSize).X) / 2, 0);
        foreach (var child in Rect.ChildList)
            if (TakesSpace(child))
            {
                var rect = (UIRect)child;
                var size = rect.GetBehaviour<Label>() is { } label ? new Vector2(GetTextWidth(label, availableSize), availableSize.Y) : rect.Size;
                PlaceChild(rect, new Vector2(at, (availableSize.Y - size.Y) / 2), size);
                at += size.X + Spacing;
            }
    }

    /// <summary>Whether a child takes up space. An empty text doesn't, so that the picture of a button without text is centred.</summary>
    private static bool TakesSpace(SceneObject child) => IsArranged(child) && child.GetBehaviour<Label>() is not { Text: "" };

    private Vector2 Measure(Vector2 availableSize)
    {
        var needed = new Vector2(-Spacing, 0);
        foreach (var child in Rect.ChildList)
            if (TakesSpace(child))
            {
                var label = child.GetBehaviour<Label>();
                needed.X += Spacing + (label is null ? ((UIRect)child).Width : GetTextWidth(label, availableSize));
                needed.Y = Math.Max(needed.Y, label?.Measure(float.PositiveInfinity).Y ?? ((UIRect)child).Height);
            }
        return needed;
    }

    /// <summary>Returns the width of the text, which is at most the space beside the pictures. A wider text is wrapped, and may then need less.</summary>
    private float GetTextWidth(Label label, Vector2 availableSize)
    {
        foreach (var child in Rect.ChildList)
            if (TakesSpace(child) && child != label.Object)
                availableSize.X -= ((UIRect)child).Width + Spacing;
        availableSize = Vector2.Max(availableSize, Vector2.Zero);
        var whole = label.Measure(float.PositiveInfinity).X;
        return whole <= availableSize.X ? whole : Math.Min(label.Measure(availableSize).X, availableSize.X);
    }
}
