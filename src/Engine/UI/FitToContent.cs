using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Resizes its rectangle to fit its text, its arranged children or its largest child. If a child stretches with the rectangle, its margins are
/// added, so that a frame fits around the text on it.
/// </summary>
public sealed class FitToContent : Behaviour, ILayout
{
    public bool Width { get; set => Set(ref field, value); } = true;
    public bool Height { get; set => Set(ref field, value); } = true;

    /// <summary>Space around the content.</summary>
    public Edges Padding { get; set => Set(ref field, value); }
    public Vector2 Min { get; set => Set(ref field, value); }

    /// <summary>Width at which a text is wrapped.</summary>
    public float MaxWidth { get; set => Set(ref field, value); } = float.PositiveInfinity;

    void ILayout.Arrange()
    {
        if (!Enabled)
            return;
        var size = Rect.Size;
        var needed = Needed(Rect, (Width ? MaxWidth : size.X) - Padding.Size.X) + Padding.Size;
        needed = Vector2.Max(needed, Min);
        Rect.Resize(new Vector2(Width ? needed.X : size.X, Height ? needed.Y : size.Y));
    }

    private static Vector2 Needed(UIRect rect, float width)
    {
        if (rect.Get<Label>() is { } label)
            return label.Measure(width);
        if (rect.Layout is Arranger arranger)
            return arranger.Needed;
        var needed = Vector2.Zero;
        foreach (var child in rect.ChildList)
            if (child is UIRect { Active: true, Loose: false } part)
            {
                var margins = -part.SizeDelta;
                var (wide, high) = (part.AnchorMin.X != part.AnchorMax.X, part.AnchorMin.Y != part.AnchorMax.Y);
                var own = wide || high ? Needed(part, wide ? width - margins.X : part.Size.X) + margins : Vector2.Zero;
                needed = Vector2.Max(needed, new Vector2(wide ? own.X : part.Size.X, high ? own.Y : part.Size.Y));
            }
        return needed;
    }

    protected override void OnCreated()
    {
        Rect.Fit = this;
        Rect.MarkLayout();
    }

    protected override void OnEnabled() => Rect.MarkLayout();

    protected override void OnDestroyed()
    {
        if (Rect.Fit == this)
            Rect.Fit = null;
    }

    private void Set<T>(ref T field, T value)
    {
        field = value;
        (Object as UIRect)?.MarkLayout();
    }
}
