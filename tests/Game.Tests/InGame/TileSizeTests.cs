namespace Morvane.Game.Tests.InGame;

public class TileSizeTests
{
    private const float WindowHeight = 500;

    /// <summary>
    /// Boosters below the board reduce its height, and boosters beside the board reduce its width. Each window should have the layout with the larger
    /// tiles.
    /// </summary>
    [Theory]
    [InlineData(500, false)]
    [InlineData(500, true)]
    [InlineData(57, false)]
    [InlineData(63, false)]
    [InlineData(63, true)]
    [InlineData(5, false)]
    public void Tiles_are_nearly_as_large_as_any_layout_allows_in_windows_of_all_shapes(int level, bool isBarBelow)
    {
        using var pilot = TestGame.Start();
        pilot.Execute($"level {level}", "wait for playing 5", "wait 1");
        if (isBarBelow)
            Settings.ToggleQueueBarAtBottom();
        var upright = ResizeAndMeasure(0.62f);
        var wide = ResizeAndMeasure(2.4f);
        var previousDistance = 0f;
        for (var aspect = 0.5f; aspect <= 2.4f; aspect += 0.02f)
        {
            var distance = ResizeAndMeasure(aspect);
            var columns = GetBoardBounds().Size.X / TileDistance;
            // The better of two estimates: with the layout of upright windows, and with boosters beside the board, which leave less width.
            var best = MathF.Max(MathF.Min(upright, upright * aspect / 0.5625f), MathF.Min(wide, (aspect * 2208 - 540) / columns / 2208 * WindowHeight));
            Assert.True(distance >= 0.85f * best, $"{aspect:0.00}: {distance:0.0} of {best:0.0} pixels");
            Assert.True(distance >= 0.85f * previousDistance, $"{aspect:0.00}: {distance:0.0} after {previousDistance:0.0} pixels");
            previousDistance = distance;
            var view = pilot.App.Camera.ViewBounds;
            Assert.True(view.Union(GetBoardBounds()) == view, $"{aspect:0.00}: the board is cut off");
        }

        // Resizes the window to an aspect ratio, and returns the distance between two tiles in pixels.
        float ResizeAndMeasure(float aspect)
        {
            pilot.Execute(FormattableString.Invariant($"size {MathF.Round(WindowHeight * aspect)}x{WindowHeight}"), "wait 0.1");
            return TileDistance / pilot.App.Camera.ViewSize.Y * WindowHeight;
        }
    }

    private static float TileDistance => Gameplay.currentBoardTotalScale * MorvaneTile.Spacing;

    private static Box GetBoardBounds() => MorvaneBoardManager.Instance!.levelLoader.AllTiles
        .Select(static tile => Box.FromCentre(tile.Object.Position, MorvaneTile.Size * tile.Object.Scale)).Aggregate(static (all, tile) => all.Union(tile));
}
