using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Base class of layouts that place the children of a rectangle. Hidden children are left out, and so are children with
/// <see cref="UIRect.IgnoresLayout"/>. A disabled layout moves nothing.
/// </summary>
public abstract class Arranger : Behaviour, ILayout
{
    public Edges Padding { get; set => SetField(ref field, value); }

    /// <summary>Alignment of the children when there is more space than they need.</summary>
    public Align Align { get; set => SetField(ref field, value); } = Align.Centre;

    /// <summary>Size needed by the children and the padding.</summary>
    public abstract Vector2 NeededSize { get; }

    protected abstract void Arrange(Vector2 availableSize);

    void ILayout.Arrange()
    {
        if (Enabled)
            Arrange(Rect.Size - Padding.Size);
    }

    protected override void OnCreated()
    {
        Rect.Layout = this;
        Rect.OnContentChanged();
    }

    protected override void OnEnabled() => Rect.OnContentChanged();

    protected override void OnDestroyed()
    {
        if (Rect.Layout == this)
            Rect.Layout = null;
    }

    protected void SetField<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        // The object is null until the arranger is added to it. Properties can already be set before that.
        (Object as UIRect)?.OnContentChanged();
    }

    protected static bool IsArranged(SceneObject child) => child is UIRect { Active: true, IgnoresLayout: false };

    /// <param name="position">Upper left corner of the child within the padded area, with y pointing down.</param>
    protected void PlaceChild(UIRect child, Vector2 position, Vector2 size)
    {
        position += new Vector2(Padding.Left, Padding.Top);
        child.AnchorMin = child.AnchorMax = new Vector2(0, 1);
        child.SizeDelta = size;
        child.AnchoredPosition = new Vector2(position.X + child.Pivot.X * size.X, -position.Y - (1 - child.Pivot.Y) * size.Y);
    }
}
