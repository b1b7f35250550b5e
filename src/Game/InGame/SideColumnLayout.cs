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

    /// <summary>Maximum distance between the column's centre and that of the page.</summary>
    private const float MaxColumnOffset = 940;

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
        var isBroad = app.Camera.AspectRatio >= MinAspectRatio;
        if (WideLayout.IsActive(app) || MorvaneBoardManager.Instance?.levelLoader is not { } level)
            return isBroad;
        // The boosters leave their usual place if the tiles would be clearly larger with the boosters in the other place.
        var boardSize = level.Board.Layout.Size;
        var tileSizeWithColumn = GetTileSize(app, boardSize, hasSideColumn: true);
        var tileSizeWithoutColumn = GetTileSize(app, boardSize, hasSideColumn: false);
        return isBroad
            ? tileSizeWithColumn >= MinTileSizeRatio * tileSizeWithoutColumn
            : tileSizeWithoutColumn < MinTileSizeRatio * tileSizeWithColumn;
    }

    /// <summary>Returns how large the tiles can be if the boosters are beside or below the board.</summary>
    private static float GetTileSize(App app, Vector2 boardSize, bool hasSideColumn)
    {
        var availableWidth = hasSideColumn ? GetBoardWidth(app) : app.Camera.CanvasSize.X;
        var availableHeight = TabletLayout.GetBoardHeight(app, hasSideColumn);
        var largestSizeThatFits = MathF.Min(availableWidth / boardSize.X, availableHeight / boardSize.Y);
        return MathF.Min(largestSizeThatFits, GetMaxTileWidth(app));
    }

    /// <summary>Returns the horizontal centre of the column to the right of the board, in page coordinates.</summary>
    public static float GetColumnCentreX(App app) => 621 + GetColumnOffset(app);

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

    /// <summary>Returns the horizontal distance between the column's centre and that of the page.</summary>
    private static float GetColumnOffset(App app)
    {
        var minDistanceToEdge = WideLayout.IsActive(app) ? MinColumnToEdgeDistanceInWideWindow : MinColumnToEdgeDistance;
        return MathF.Min(MaxColumnOffset, app.Camera.CanvasSize.X / 2 - minDistanceToEdge);
    }
}
