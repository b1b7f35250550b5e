using System.Numerics;

namespace Morvane.Game;

/// <summary>Windows that lie. The page of a screen keeps its width there and stands in the middle, with room at both sides.</summary>
public static class Wide
{
    /// <summary>Width by height from which a window lies, and up to which the corners of the interface move apart.</summary>
    private const float From = 1.2f, Widest = 16 / 9f;

    public static bool Is(App app) => app.Camera.Aspect >= From;

    /// <summary>How far the corners of the interface stand outside of the page.</summary>
    public static float Beside(App app)
    {
        var canvas = app.Camera.CanvasSize;
        return (MathF.Min(canvas.X, canvas.Y * Widest) - app.Options.Design.Width) / 2;
    }

    /// <summary>
    /// A part of a page for what belongs into the window's corners at that side. It is placed as on the page itself, and goes outwards
    /// in a wide window.
    /// </summary>
    public static UIRect AddCorner(this UIRect page, Side side)
    {
        var corner = page.AddRect($"{side}Corner").Fill();
        corner.Add(new Corner(side));
        return corner;
    }

    private sealed class Corner(Side side) : FollowsWindow
    {
        protected override void Fit() => Rect.AnchoredPosition = new Vector2(side == Side.Left ? -Beside(App) : Beside(App), 0);
    }
}
