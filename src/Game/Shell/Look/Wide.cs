using System.Numerics;

namespace Morvane.Game;

/// <summary>Layout of wide windows. The page of a screen keeps its width there, and is centred with free space on both sides.</summary>
public static class Wide
{
    /// <summary>Minimum aspect ratio of a wide window, and aspect ratio from which the corners of the interface don't move further apart.</summary>
    private const float From = 1.2f, Widest = 16 / 9f;

    public static bool Is(App app) => app.Camera.Aspect >= From;

    /// <summary>Horizontal distance between the page and the outer corners of the interface.</summary>
    public static float Beside(App app)
    {
        var canvas = app.Camera.CanvasSize;
        return (MathF.Min(canvas.X, canvas.Y * Widest) - app.Options.Design.Width) / 2;
    }

    /// <summary>
    /// Adds a container for elements in the corners of the window, on its left or right side. Position them as on the page itself: in wide windows,
    /// they move outwards.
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
