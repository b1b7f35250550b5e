using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Layout of the space beside the board of a level. Narrow windows have the whole interface above and below
/// the board. Broader windows have boosters and counters in a column to the right of the board. In <see
/// cref="WideLayout"/> windows, the title is beside the board, too, so that the tiles get most of the height.
/// </summary>
public static class SideColumnLayout
{
    /// <summary>Aspect ratio of the window from which the boosters are normally beside the board, and not below it.</summary>
    private const float MinAspectRatio = 0.8f;

    /// <summary>
    /// Minimum size of the tiles, as a fraction of their size with the boosters in the other place (beside or below the
    /// board). If the tiles would be smaller, the boosters move to the other place.
    /// </summary>
    private const float MinTileSizeRatio = 0.92f;

    private const float
        // Horizontal centre of the page.
        PageCentreX = 621,
        // Maximum distance between the column's centre and that of the page.
        MaxColumnOffset = 940;

    /// <summary>Distance between the column's centre and the space for the board.</summary>
    public const float HalfColumnWidth = 130;

    /// <summary>Minimum distance between the column's centre and the edge of the window.</summary>
    private const float MinColumnToEdgeDistance = 140;

    /// <summary>
    /// Minimum distance between the column's centre and the edge of a wide window, where the shuffle cat and its speech bubble need space.
    /// </summary>
    private const float MinColumnToEdgeDistanceInWideWindow = 430;

    /// <summary>Whether boosters and counters are in a column beside the board, and not below and above it.</summary>
    public static bool HasSideColumn(App app)
    {
        if (WideLayout.IsActive(app) || MorvaneBoardManager.Instance is not { levelLoader.Board.Layout.Size: var boardSize })
            return app.Camera.AspectRatio >= MinAspectRatio;
        var beside = GetTileSize(true);
        var below = GetTileSize(false);
        return app.Camera.AspectRatio >= MinAspectRatio ? beside >= MinTileSizeRatio * below : below < MinTileSizeRatio * beside;

        // Returns how large the tiles can be if the boosters are beside or below the board. In
        // a wide board, the available width limits the size, and in a tall one the height.
        float GetTileSize(bool beside)
        {
            var maxSize = new Vector2(beside ? GetBoardWidth(app) : app.Camera.CanvasSize.X, MainGameUIController.GetBoardHeight(app, beside)) / boardSize;
            return MathF.Min(MathF.Min(maxSize.X, maxSize.Y), GetMaxTileWidth(app));
        }
    }

    /// <summary>Returns the horizontal centre of the column to the right of the board, in page coordinates.</summary>
    public static float GetColumnCentreX(App app) => PageCentreX + GetColumnOffset(app);

    /// <summary>Returns the width of the space for the board, between the elements on both sides.</summary>
    public static float GetBoardWidth(App app) => 2 * (GetColumnOffset(app) - HalfColumnWidth);

    /// <summary>Returns the horizontal distance between the column's centre and the right edge of the window.</summary>
    public static float GetColumnToEdgeDistance(App app) => app.Camera.CanvasSize.X / 2 - GetColumnOffset(app);

    /// <summary>Returns the maximum width of a tile, which is higher in broader windows. Tiles don't grow further, even if there is space.</summary>
    public static float GetMaxTileWidth(App app)
    {
        const float PhoneAspect = 0.5625f;
        return 171 + 27 * Math.Clamp((app.Camera.AspectRatio - PhoneAspect) / (MinAspectRatio - PhoneAspect), 0, 1);
    }

    private static float GetColumnOffset(App app) =>
        MathF.Min(MaxColumnOffset, app.Camera.CanvasSize.X / 2 - (WideLayout.IsActive(app) ? MinColumnToEdgeDistanceInWideWindow : MinColumnToEdgeDistance));
}
