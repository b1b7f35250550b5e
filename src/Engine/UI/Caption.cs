using System.Numerics;

namespace Morvane.Engine;

/// <summary>What stands on a button: a text, perhaps with a picture before it, together in the middle. The text gives way if it is too long.</summary>
public sealed class Caption : Arranger
{
    public float Spacing { get; set => Set(ref field, value); } = 24;

    public Caption() => Padding = new Edges(40, 16);

    public override Vector2 Needed => Measure(new Vector2(float.PositiveInfinity)) + Padding.Size;

    protected override void Arrange(Vector2 room)
    {
        var at = Math.Max((room.X - Measure(room).X) / 2, 0);
        foreach (var child in Rect.ChildList)
            if (Counts(child))
            {
                var rect = (UIRect)child;
                var size = rect.Get<Label>() is { } label ? new Vector2(TextWidth(label, room), room.Y) : rect.Size;
                Put(rect, new Vector2(at, (room.Y - size.Y) / 2), size);
                at += size.X + Spacing;
            }
    }

    /// <summary>A button without a text has its picture in the middle.</summary>
    private static bool Counts(SceneObject child) => Takes(child) && child.Get<Label>() is not { Text: "" };

    private Vector2 Measure(Vector2 room)
    {
        var needed = new Vector2(-Spacing, 0);
        foreach (var child in Rect.ChildList)
            if (Counts(child))
            {
                var label = child.Get<Label>();
                needed.X += Spacing + (label is null ? ((UIRect)child).Width : TextWidth(label, room));
                needed.Y = Math.Max(needed.Y, label?.Measure(float.PositiveInfinity).Y ?? ((UIRect)child).Height);
            }
        return needed;
    }

    /// <summary>What it would like, but no more than the pictures leave. On two lines it may need less.</summary>
    private float TextWidth(Label label, Vector2 room)
    {
        foreach (var child in Rect.ChildList)
            if (Counts(child) && child != label.Object)
                room.X -= ((UIRect)child).Width + Spacing;
        room = Vector2.Max(room, Vector2.Zero);
        var whole = label.Measure(float.PositiveInfinity).X;
        return whole <= room.X ? whole : Math.Min(label.Measure(room).X, room.X);
    }
}
