using System.Numerics;

namespace Morvane.Game;

/// <summary>Layout of wide windows. Pages keep their width and are centred, with free space on both sides.</summary>
public static class WideLayout
{
    /// <summary>
    /// From <see cref="MinAspectRatio"/> on, a window counts as wide. Above <see cref="MaxAspectRatio"/>, the elements in its corners don't move further apart.
    /// </summary>
    private const float MinAspectRatio = 1.2f, MaxAspectRatio = 16 / 9f;

    public static bool IsActive(App app) => app.Camera.AspectRatio >= MinAspectRatio;

    /// <summary>Returns how far the elements in the window's corners are outside of the page, in design units. 0 in narrow windows.</summary>
    public static float GetSideMargin(App app)
    {
        var canvas = app.Camera.CanvasSize;
        return (MathF.Min(canvas.X, canvas.Y * MaxAspectRatio) - app.Options.DesignSize.Width) / 2;
    }

    /// <summary>
    /// Adds a container for elements in the corners of the window, on its left or right side. Position them as on the page itself: in wide windows,
    /// they move outwards.
    /// </summary>
    public static UIRect AddCornerContainer(this UIRect page, Side side)
    {
        var corner = page.AddRect($"{side}Corner").Fill();
        corner.Add(new CornerLayout(side));
        return corner;
    }

    private sealed class CornerLayout(Side side) : WindowLayout
    {
        protected override void UpdateLayout() => Rect.AnchoredPosition = new Vector2(side == Side.Left ? -GetSideMargin(App) : GetSideMargin(App), 0);
    }
}
