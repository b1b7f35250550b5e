using System.Numerics;

namespace Morvane.Game;

/// <summary>Layout of wide windows. Pages keep their width and are centred, with free space on both sides.</summary>
public static class WideLayout
{
    /// <summary>Aspect ratio from which a window counts as wide.</summary>
    private const float MinAspectRatio = 1.2f;

    /// <summary>Aspect ratio above which the elements in the window's corners don't move further apart.</summary>
    private const float MaxAspectRatio = 16 / 9f;

    public static bool IsActive(App app) => app.Camera.AspectRatio >= MinAspectRatio;

    /// <summary>
    /// Returns how far elements in the window's corners are moved outwards from their places on the page, in design units. 0 if the page is as wide as
    /// the window.
    /// </summary>
    public static float GetSideMargin(App app)
    {
        var canvas = app.Camera.CanvasSize;
        return (MathF.Min(canvas.X, canvas.Y * MaxAspectRatio) - app.Options.DesignSize.Width) / 2;
    }

    /// <summary>
    /// Adds a container for elements in the corners of the window, on its left or right side. Position them as on the page itself. If the window is
    /// wider than the page, the container moves them outwards.
    /// </summary>
    public static UIRect AddCornerContainer(this UIRect page, Side side)
    {
        var corner = page.AddRect($"{side}Corner").Fill();
        corner.Add(new CornerLayout(side));
        return corner;
    }

    private sealed class CornerLayout(Side side) : WindowLayout
    {
        protected override void UpdateLayout()
        {
            var margin = GetSideMargin(App);
            Rect.AnchoredPosition = new Vector2(side == Side.Left ? -margin : margin, 0);
        }
    }
}
