using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Resizes the object to fit its text, its arranged children or its largest child. If a child stretches with the object, the child's own content and
/// margins are measured instead of its size.
/// </summary>
public sealed class FitToContent : Behaviour, ILayout
{
    public bool FitsWidth { get; set => SetField(ref field, value); } = true;
    public bool FitsHeight { get; set => SetField(ref field, value); } = true;

    /// <summary>Space around the content.</summary>
    public Edges Padding { get; set => SetField(ref field, value); }
    public Vector2 MinSize { get; set => SetField(ref field, value); }

    /// <summary>Width of the object from which its text is wrapped. Ignored if <see cref="FitsWidth"/> is false.</summary>
    public float MaxWidth { get; set => SetField(ref field, value); } = float.PositiveInfinity;

    void ILayout.Arrange()
    {
        if (!Enabled)
            return;
        var size = Rect.Size;
        var needed = MeasureContent(Rect, (FitsWidth ? MaxWidth : size.X) - Padding.Size.X) + Padding.Size;
        needed = Vector2.Max(needed, MinSize);
        Rect.Resize(new Vector2(FitsWidth ? needed.X : size.X, FitsHeight ? needed.Y : size.Y));
    }

    private static Vector2 MeasureContent(UIRect rect, float width)
    {
        if (rect.GetBehaviour<Label>() is { } label)
            return label.Measure(width);
        if (rect.Layout is Arranger arranger)
            return arranger.NeededSize;
        var needed = Vector2.Zero;
        foreach (var child in rect.ChildList)
            if (child is UIRect { Active: true, IgnoresLayout: false } part)
            {
                var margins = -part.SizeDelta;
                var stretchesWidth = part.AnchorMin.X != part.AnchorMax.X;
                var stretchesHeight = part.AnchorMin.Y != part.AnchorMax.Y;
                var size = part.Size;
                if (stretchesWidth || stretchesHeight)
                {
                    var contentSize = MeasureContent(part, stretchesWidth ? width - margins.X : size.X) + margins;
                    size = new Vector2(stretchesWidth ? contentSize.X : size.X, stretchesHeight ? contentSize.Y : size.Y);
                }
                needed = Vector2.Max(needed, size);
            }
        return needed;
    }

    protected override void OnCreated()
    {
        Rect.ContentFitter = this;
        Rect.InvalidateLayout();
    }

    protected override void OnEnabled() => Rect.InvalidateLayout();

    protected override void OnDestroyed()
    {
        if (Rect.ContentFitter == this)
            Rect.ContentFitter = null;
    }

    private void SetField<T>(ref T field, T value)
    {
        field = value;
        (Object as UIRect)?.InvalidateLayout();
    }
}
