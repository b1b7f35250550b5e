using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Layout of the space beside the board of a level. Narrow windows have the whole interface above and below
/// the board. Broader windows have boosters and counters in a column to the right of the board. In <see
/// cref="WideLayout"/> windows, the title is beside the board, too, so that the tiles get most of the height.
/// </summary>
public static class SideColumnLayout
{
    /// <summary>Minimum aspect ratio at which the boosters are usually beside the board. In narrower windows, they are usually below it.</summary>
    private const float MinAspect = 0.8f;

    /// <summary>
    /// Minimum ratio of the tile size with the boosters in their usual place to the tile size with
    /// the boosters in the other place. Below this ratio, the boosters move to the other place.
    /// </summary>
    private const float MinTileRatio = 0.92f;

    /// <summary>Horizontal centre of the page, and the maximum distance of the column from it.</summary>
    private const float PageCentreX = 621, MaxCentreOffset = 940;

    /// <summary>Distance between the column's centre and the space for the board.</summary>
    public const float HalfColumnWidth = 130;

    /// <summary>Minimum distance between the column's centre and the window's edge.</summary>
    private const float MinEdgeDistance = 140;

    /// <summary>Minimum distance in wide windows, where the shuffle cat and its speech bubble stick out of the column.</summary>
    private const float MinEdgeDistanceWithCat = 430;

    public static bool HasSideColumn(App app)
    {
        if (WideLayout.IsActive(app) || MorvaneBoardManager.Instance is not { levelLoader.Board.Layout.Size: var board })
            return app.Camera.AspectRatio >= MinAspect;
        var (beside, below) = (GetTileSize(true), GetTileSize(false));
        return app.Camera.AspectRatio >= MinAspect ? beside >= MinTileRatio * below : below < MinTileRatio * beside;

        // Returns the size of the tiles with the boosters beside or below the board. The available
        // width limits the tiles of a flat board, and the available height those of a tall one.
        float GetTileSize(bool beside)
        {
            var maxSize = new Vector2(beside ? GetBoardWidth(app) : app.Camera.CanvasSize.X, MainGameUIController.GetBoardHeight(app, beside)) / board;
            return MathF.Min(MathF.Min(maxSize.X, maxSize.Y), GetMaxTileWidth(app));
        }
    }

    /// <summary>Returns the horizontal centre of the column to the right of the board, in page coordinates.</summary>
    public static float GetColumnCentreX(App app) => PageCentreX + GetCentreOffset(app);

    /// <summary>Returns the width of the space for the board, between the elements on both sides.</summary>
    public static float GetBoardWidth(App app) => 2 * (GetCentreOffset(app) - HalfColumnWidth);

    /// <summary>Returns the width between the column's centre and the window's edge.</summary>
    public static float GetDistanceToWindowEdge(App app) => app.Camera.CanvasSize.X / 2 - GetCentreOffset(app);

    /// <summary>Returns the maximum width of a tile, even if there is space for a larger one. It grows gradually with the aspect ratio.</summary>
    public static float GetMaxTileWidth(App app)
    {
        const float PhoneAspect = 0.5625f;
        return 171 + 27 * Math.Clamp((app.Camera.AspectRatio - PhoneAspect) / (MinAspect - PhoneAspect), 0, 1);
    }

    private static float GetCentreOffset(App app) =>
        MathF.Min(MaxCentreOffset, app.Camera.CanvasSize.X / 2 - (WideLayout.IsActive(app) ? MinEdgeDistanceWithCat : MinEdgeDistance));
}
