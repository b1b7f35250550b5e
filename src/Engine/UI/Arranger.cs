using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Gives the children of its rectangle their places. Hidden and <see cref="UIRect.Loose"/> ones are passed over; switched off,
/// it leaves all where it is.
/// </summary>
public abstract class Arranger : Behaviour, ILayout
{
    public Edges Padding { get; set => Set(ref field, value); }

    /// <summary>Where the children stand in room that they don't need.</summary>
    public Align Align { get; set => Set(ref field, value); } = Align.Centre;

    /// <summary>What the children and the padding need.</summary>
    public abstract Vector2 Needed { get; }

    protected abstract void Arrange(Vector2 room);

    void ILayout.Arrange()
    {
        if (Enabled)
            Arrange(Rect.Size - Padding.Size);
    }

    protected override void OnCreated()
    {
        Rect.Layout = this;
        Rect.ContentChanged();
    }

    protected override void OnEnabled() => Rect.ContentChanged();

    protected override void OnDestroyed()
    {
        if (Rect.Layout == this)
            Rect.Layout = null;
    }

    protected void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        // Properties can be set before it is added to an object.
        (Object as UIRect)?.ContentChanged();
    }

    protected static bool Takes(SceneObject child) => child is UIRect { Active: true, Loose: false };

    /// <param name="at">Its upper left corner, from that of the padded room, y growing downwards.</param>
    protected void Put(UIRect child, Vector2 at, Vector2 size)
    {
        at += new Vector2(Padding.Left, Padding.Top);
        child.AnchorMin = child.AnchorMax = new Vector2(0, 1);
        child.SizeDelta = size;
        child.AnchoredPosition = new Vector2(at.X + child.Pivot.X * size.X, -at.Y - (1 - child.Pivot.Y) * size.Y);
    }
}
