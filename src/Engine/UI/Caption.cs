using System.Numerics;

namespace Morvane.Engine;

/// <summary>Centres a text and an optional picture on a button. A long text is limited to the space beside the picture.</summary>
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

    /// <summary>Whether a child takes up space. An empty text doesn't, so that the picture of a button without text is centred.</summary>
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

    /// <summary>Width of the text, limited to the space beside the pictures. A wrapped text may need less.</summary>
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
