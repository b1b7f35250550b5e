using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// The sides of a level. Upright windows have everything above and below the board. Broader ones have boosters and counters beside it, and
/// those that lie (<see cref="Wide"/>) the title, too, so that the stones get as much of the height as can be.
/// </summary>
public static class BesideBoard
{
    /// <summary>Width by height from which there is room for the boosters, as a rule.</summary>
    private const float From = 0.8f;

    /// <summary>A board whose stones that would make smaller than this part of what they could be has its boosters at the other place.</summary>
    private const float LargeEnough = 0.92f;

    /// <summary>The middle of the page, and the furthest that the column goes from it.</summary>
    private const float Middle = 621, Furthest = 940;

    /// <summary>From the middle of the column to the board's room, and at least to the window's edge.</summary>
    public const float HalfColumn = 130;

    private const float ToEdge = 140;

    /// <summary>The same where the window lies: there the cat leans out of the column, and speaks.</summary>
    private const float ToEdgeWithCat = 430;

    public static bool HasRoom(App app)
    {
        if (Wide.Is(app) || MorvaneBoardManager.Instance is not { levelLoader.Board.Plan.Size: var board })
            return app.Camera.Aspect >= From;
        var (beside, below) = (Stone(true), Stone(false));
        return app.Camera.Aspect >= From ? beside >= LargeEnough * below : below < LargeEnough * beside;

        // How large a low board's stones are is decided by its width, a high one's by its height.
        float Stone(bool beside)
        {
            var room = new Vector2(beside ? RoomBetween(app) : app.Camera.CanvasSize.X, MainGameUIController.HeightForBoard(app, beside)) / board;
            return MathF.Min(MathF.Min(room.X, room.Y), LargestStone(app));
        }
    }

    /// <summary>The middle of all that stands to the right of the board, on the page.</summary>
    public static float Column(App app) => Middle + FromMiddle(app);

    /// <summary>How wide boards may be between what stands beside them.</summary>
    public static float RoomBetween(App app) => 2 * (FromMiddle(app) - HalfColumn);

    /// <summary>What is free between the column's middle and the window's edge.</summary>
    public static float RoomOutside(App app) => app.Camera.CanvasSize.X / 2 - FromMiddle(app);

    /// <summary>The width of a stone that is not exceeded however much room there is. It grows with the window, without a step.</summary>
    public static float LargestStone(App app)
    {
        const float Phone = 0.5625f;
        return 171 + 27 * Math.Clamp((app.Camera.Aspect - Phone) / (From - Phone), 0, 1);
    }

    private static float FromMiddle(App app) => MathF.Min(Furthest, app.Camera.CanvasSize.X / 2 - (Wide.Is(app) ? ToEdgeWithCat : ToEdge));
}
