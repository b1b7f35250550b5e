using System.Numerics;

namespace Morvane.Game;

/// <summary>Lays the board into the room that the level's screen leaves for it: as large as it fits, and in the middle.</summary>
public sealed class MorvaneBoardSizeAndCenter(SceneObject board, LevelLoader levelLoader)
{
    private const float PartOfWidth = 0.98f, PartOfHeight = 0.96f;

    private Box? _tiles;

    /// <summary>Looks at the tiles that are left, and fits the board to them. Those in the bar count, since they may come back.</summary>
    public void ResizeAndCenterBoard()
    {
        _tiles = GetMaxMinBoardPoints();
        Refit();
    }

    /// <summary>The window has changed, and the board has not: it keeps its place in the picture.</summary>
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

    /// <param name="tiles">The room that they take at their own size, around the middle of the board; none if none is left.</param>
    /// <param name="width">Of the view.</param>
    /// <param name="height">Of the room for the board.</param>
    /// <param name="largestStone">The width that a stone may have.</param>
    public static float IncreaseBoardSize(Box? tiles, float width, float height, float largestStone)
    {
        // Never smaller than this, so that a few tiles don't fill the window.
        var least = new Box(-Vector2.One, Vector2.One);
        var size = (tiles?.Join(least) ?? least).Size;
        return MathF.Min(MathF.Min(PartOfWidth * width / size.X, PartOfHeight * height / size.Y), largestStone / MorvaneTile.Step);
    }

    /// <summary>Where the middle of the board comes, so that its tiles are in the middle of the room.</summary>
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
