using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Layout of the space beside the board of a level. Narrow windows have everything above and below the
/// board. Broader windows have a column with boosters and counters to the right of the board.
/// <see cref="Wide"/> windows also have the title beside it, so that the tiles get most of the height.
/// </summary>
public static class BesideBoard
{
    /// <summary>Minimum aspect ratio at which the boosters are usually beside the board. In narrower windows they are usually below it.</summary>
    private const float From = 0.8f;

    /// <summary>
    /// Minimum size of the tiles with the boosters in their usual place, relative to the size that the
    /// other place would allow. If the tiles would be smaller, the boosters move to the other place.
    /// </summary>
    private const float LargeEnough = 0.92f;

    /// <summary>Horizontal centre of the page, and maximum distance of the column from it.</summary>
    private const float Middle = 621, Furthest = 940;

    /// <summary>Distance between the column's centre and the space for the board.</summary>
    public const float HalfColumn = 130;

    /// <summary>Minimum distance between the column's centre and the window's edge.</summary>
    private const float ToEdge = 140;

    /// <summary>The same distance in wide windows, where the shuffle cat and its speech bubble stick out of the column.</summary>
    private const float ToEdgeWithCat = 430;

    public static bool HasRoom(App app)
    {
        if (Wide.Is(app) || MorvaneBoardManager.Instance is not { levelLoader.Board.Plan.Size: var board })
            return app.Camera.Aspect >= From;
        var (beside, below) = (Stone(true), Stone(false));
        return app.Camera.Aspect >= From ? beside >= LargeEnough * below : below < LargeEnough * beside;

        // Returns the size of the tiles with the boosters beside or below the board.
        // On a flat board, the available width limits it, on a tall one the height.
        float Stone(bool beside)
        {
            var room = new Vector2(beside ? RoomBetween(app) : app.Camera.CanvasSize.X, MainGameUIController.HeightForBoard(app, beside)) / board;
            return MathF.Min(MathF.Min(room.X, room.Y), LargestStone(app));
        }
    }

    /// <summary>Horizontal centre of the column to the right of the board, on the page.</summary>
    public static float Column(App app) => Middle + FromMiddle(app);

    /// <summary>Width of the space for the board, between the elements on both sides.</summary>
    public static float RoomBetween(App app) => 2 * (FromMiddle(app) - HalfColumn);

    /// <summary>Free width between the column's centre and the window's edge.</summary>
    public static float RoomOutside(App app) => app.Camera.CanvasSize.X / 2 - FromMiddle(app);

    /// <summary>Maximum width of a tile, even if there is space for larger ones. It grows gradually with the aspect ratio.</summary>
    public static float LargestStone(App app)
    {
        const float Phone = 0.5625f;
        return 171 + 27 * Math.Clamp((app.Camera.Aspect - Phone) / (From - Phone), 0, 1);
    }

    private static float FromMiddle(App app) => MathF.Min(Furthest, app.Camera.CanvasSize.X / 2 - (Wide.Is(app) ? ToEdgeWithCat : ToEdge));
}
