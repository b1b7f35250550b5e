using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Finds a place for a word of praise: to the left of the board in wide windows, otherwise between the queue bar and the board. If tiles or a warning
/// are in the way, the word briefly replaces the title.
/// </summary>
internal static class PraisePlacement
{
    /// <summary>Moves a word to a place where it covers no tiles, and scales it to fit there.</summary>
    /// <param name="container">Parent of the word, which is moved and scaled.</param>
    /// <param name="visibleSeconds">For how long the word will be visible. If it replaces the title, the title is hidden at least as long.</param>
    /// <returns>Whether there is space for decorations at the ends of the word.</returns>
    public static bool Place(UIRect container, PaintedWord word, float visibleSeconds)
    {
        if (MainGameUIController.Instance is not { } gameUI)
            return true;
        if (WideLayout.IsActive(word.App))
        {
            // The word is to the left of the board. Scale it to fit there, together with its decorations.
            var widthWithDecorations = word.Size.X + 2 * WordDecorations.GetOverhang(word.Style);
            var availableWidth = TabletLayout.GetWidthLeftOfQueueBar(word.App);
            container.LocalScale = new Vector2(MathF.Min(1.2f, availableWidth / widthWithDecorations));
            container.Position = gameUI.encouragementContainerRT.Position;
            return true;
        }
        if (HasRoomForPraise(gameUI))
        {
            container.LocalScale = Vector2.One;
            container.Position = gameUI.encouragementContainerRT.Position;
            return true;
        }
        ReplaceTitle(gameUI.topDisplayer, container, word, visibleSeconds);
        return false;
    }

    /// <summary>Whether a word fits between the queue bar and the board, without covering a warning or a tile.</summary>
    private static bool HasRoomForPraise(MainGameUIController gameUI)
    {
        if (Settings.queueBarOnTop && gameUI.queueBarVisualController.lowOnSpace is { Shown: true })
            return false;
        if (MorvaneBoardManager.Instance is not { } board)
            return true;
        var wordBottom = gameUI.encouragementContainerRT.LocalToWorld(new Vector2(0, -105)).Y;
        return !board.levelLoader.AllTiles.Exists(tile => tile.Active && GetUpperEdge(tile) > wordBottom);

        static float GetUpperEdge(MorvaneTile tile) => tile.Object.Position.Y + tile.Object.Scale.Y * MorvaneTile.Size.Y / 2;
    }

    private static void ReplaceTitle(MainGameTopDisplayer title, UIRect container, PaintedWord word, float visibleSeconds)
    {
        title.HideTemporarily(visibleSeconds);
        container.LocalScale = new Vector2(MathF.Min(1, 500 / word.Size.X));
        var titleBounds = title.Rect.Bounds;
        var upperLeftCorner = new Vector2(titleBounds.Min.X, titleBounds.Max.Y);
        container.Position = title.Object.LocalToWorld(upperLeftCorner + new Vector2(604, -128));
    }
}
