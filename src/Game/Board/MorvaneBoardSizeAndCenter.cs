using System.Numerics;

namespace Morvane.Game;

/// <summary>Scales the board to fit the space between the elements of the interface, and centres it there.</summary>
public sealed class MorvaneBoardSizeAndCenter(SceneObject board, LevelLoader levelLoader)
{
    private const float UsedWidthFraction = 0.98f, UsedHeightFraction = 0.96f, UsedHeightFractionBesideColumn = 0.985f;

    /// <summary>Bounds of the tiles at scale 1, relative to the centre of the board. Null if there are none.</summary>
    private Box? _tileBounds;
    private Vector2 _lastWindowSize;

    /// <summary>
    /// Scales the board so that the remaining tiles fill the space. Queued tiles count as remaining, because an undo may return them.
    /// </summary>
    public void ResizeAndCenterBoard()
    {
        _tileBounds = GetMaxMinBoardPoints();
        FitBoard();
    }

    /// <summary>Fits the camera and the board to a resized window.</summary>
    public void FitToWindow()
    {
        if (!Gameplay.LevelLoaded || _lastWindowSize == board.App.Camera.ScreenSize)
            return;
        _lastWindowSize = board.App.Camera.ScreenSize;
        levelLoader.ResizeCamera();
        // Don't measure the tiles again. Otherwise, the board would jump if tiles have been cleared.
        FitBoard();
    }

    private void FitBoard()
    {
        if (MainGameUIController.Instance is not { } screen)
            return;
        var top = screen.boardSpaceTopRefPos.Position.Y;
        var bottom = screen.boardSpaceBottomRefPos.Position.Y;
        var size = GetAvailableSize(top - bottom);
        var maxTileWidth = SideColumnLayout.GetMaxTileWidth(board.App) * WorldUnitsPerCanvasUnit;
        var scale = IncreaseBoardSize(_tileBounds, size.X, size.Y, maxTileWidth);
        var position = GetOffsetToCenterBoard(_tileBounds, scale, top, bottom);

        board.LocalScale = new Vector2(scale);
        board.Position = position;
        Gameplay.boardSizeMultiplier = scale;
        Gameplay.boardPosition = new Vector3(position, 0);
        if (GameManager.Instance.enableLevelLoaderDebugs)
            Log.Debug($"[BoardSize][ResizeAndCenterBoard] New board size calculation. Final scale: {scale}. Position offset: {position}.");
    }

    private float WorldUnitsPerCanvasUnit => board.App.Camera.ViewSize.X / board.App.Camera.CanvasSize.X;

    /// <summary>Returns the size of the space for the board.</summary>
    /// <param name="height">Distance between the elements of the interface above and below the board.</param>
    private Vector2 GetAvailableSize(float height)
    {
        if (!SideColumnLayout.HasSideColumn(board.App))
            return new Vector2(board.App.Camera.ViewSize.X, height);
        var width = SideColumnLayout.GetBoardWidth(board.App) * WorldUnitsPerCanvasUnit;
        // Use more of the height than usual. The division cancels out the fraction that IncreaseBoardSize applies.
        return new Vector2(width, UsedHeightFractionBesideColumn / UsedHeightFraction * height);
    }

    /// <summary>Returns the scale at which the tiles fill the space for the board. All sizes are in world units.</summary>
    /// <param name="tileBounds">Bounds of the tiles at scale 1, relative to the centre of the board. Null if there are none.</param>
    /// <param name="width">Width of the space for the board.</param>
    /// <param name="height">Height of the space for the board.</param>
    /// <param name="maxTileSize">Maximum width of a tile.</param>
    public static float IncreaseBoardSize(Box? tileBounds, float width, float height, float maxTileSize)
    {
        // Assume a minimum size, so that a few tiles don't fill the window.
        var minBounds = new Box(-Vector2.One, Vector2.One);
        var size = (tileBounds?.Union(minBounds) ?? minBounds).Size;
        var scaleToFitWidth = UsedWidthFraction * width / size.X;
        var scaleToFitHeight = UsedHeightFraction * height / size.Y;
        var maxScale = maxTileSize / MorvaneTile.Spacing;
        return MathF.Min(MathF.Min(scaleToFitWidth, scaleToFitHeight), maxScale);
    }

    /// <summary>Returns the position at which the tiles are centred between the top and the bottom of the space for the board.</summary>
    public static Vector2 GetOffsetToCenterBoard(Box? tileBounds, float scale, float topBoardSpace, float bottomBoardSpace) =>
        new Vector2(0, (topBoardSpace + bottomBoardSpace) / 2) - scale * (tileBounds?.Centre ?? Vector2.Zero);

    private Box? GetMaxMinBoardPoints()
    {
        Box? bounds = null;
        foreach (var tile in levelLoader.AllTiles.Where(tile => tile.Active || tile.InQueue))
        {
            var box = Box.FromCentre(tile.Home, MorvaneTile.Size);
            bounds = bounds?.Union(box) ?? box;
        }
        return bounds;
    }
}
