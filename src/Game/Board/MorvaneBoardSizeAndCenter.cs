using System.Numerics;

namespace Morvane.Game;

/// <summary>Scales the board to the space that the interface leaves for it, and centres it.</summary>
public sealed class MorvaneBoardSizeAndCenter(SceneObject board, LevelLoader levelLoader)
{
    private const float PartOfWidth = 0.98f, PartOfHeight = 0.96f;

    private Box? _tiles;

    /// <summary>Scales the board so that the remaining tiles fill the space. Queued tiles are included, because an undo may return them.</summary>
    public void ResizeAndCenterBoard()
    {
        _tiles = GetMaxMinBoardPoints();
        Refit();
    }

    /// <summary>
    /// Fits the board to a resized window. The bounds of the tiles aren't measured
    /// again, so that the board doesn't jump if tiles were cleared since the last fit.
    /// </summary>
    public void Refit()
    {
        if (MainGameUIController.Instance is not { } screen)
            return;
        var (top, bottom) = (screen.boardSpaceTopRefPos.Position.Y, screen.boardSpaceBottomRefPos.Position.Y);
        var (width, height) = (board.App.Camera.ViewSize.X, top - bottom);
        var unit = width / board.App.Camera.CanvasSize.X;
        if (BesideBoard.HasRoom(board.App))
            (width, height) = (BesideBoard.RoomBetween(board.App) * unit, 0.985f / PartOfHeight * height);
        var scale = IncreaseBoardSize(_tiles, width, height, BesideBoard.LargestStone(board.App) * unit);
        var offset = GetOffsetToCenterBoard(_tiles, scale, top, bottom);
        (board.LocalScale, board.Position) = (new Vector2(scale), offset);
        (Gameplay.boardSizeMultiplier, Gameplay.currentBoardTotalScale) = (scale, scale);
        Gameplay.boardPosition = new Vector3(offset, 0);
        if (GameManager.Instance.enableLevelLoaderDebugs)
            Log.Debug($"[BoardSize][ResizeAndCenterBoard] New board size calculation. Final scale: {scale}. Position offset: {offset}.");
    }

    /// <param name="tiles">Bounds of the tiles at scale 1, relative to the centre of the board. Null if there are none.</param>
    /// <param name="largestStone">Maximum width of a tile.</param>
    public static float IncreaseBoardSize(Box? tiles, float width, float height, float largestStone)
    {
        // Assume a minimum size, so that a few tiles don't fill the window.
        var least = new Box(-Vector2.One, Vector2.One);
        var size = (tiles?.Join(least) ?? least).Size;
        return MathF.Min(MathF.Min(PartOfWidth * width / size.X, PartOfHeight * height / size.Y), largestStone / MorvaneTile.Step);
    }

    /// <summary>Position of the board's centre that puts its tiles in the middle of the space.</summary>
    public static Vector2 GetOffsetToCenterBoard(Box? tiles, float scale, float topBoardSpace, float bottomBoardSpace) =>
        new Vector2(0, (topBoardSpace + bottomBoardSpace) / 2) - scale * (tiles?.Centre ?? Vector2.Zero);

    private Box? GetMaxMinBoardPoints()
    {
        Box? all = null;
        foreach (var tile in levelLoader.AllTiles)
            if ((tile.Active || tile.InQueue) && Box.Around(tile.Home, MorvaneTile.Size) is var box)
                all = all?.Join(box) ?? box;
        return all;
    }
}
