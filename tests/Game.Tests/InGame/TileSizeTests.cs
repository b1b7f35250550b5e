namespace Morvane.Game.Tests.InGame;

public class TileSizeTests
{
    private const float Height = 500;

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
    public void Tiles_are_nearly_as_large_as_any_layout_allows_in_windows_of_all_shapes(int level, bool barBelow)
    {
        using var pilot = Play.Game();
        pilot.Execute($"level {level}", "wait for playing 5", "wait 1");
        if (barBelow)
            Settings.ToggleQueueBarAtBottom();
        var (upright, wide) = (Stone(0.62f), Stone(2.4f));
        var last = 0f;
        for (var shape = 0.5f; shape <= 2.4f; shape += 0.02f)
        {
            var stone = Stone(shape);
            var columns = Stones().Size.X / Step;
            // The better of two estimates: with the layout of upright windows, and with boosters beside the board, which leave less width.
            var best = MathF.Max(MathF.Min(upright, upright * shape / 0.5625f), MathF.Min(wide, (shape * 2208 - 540) / columns / 2208 * Height));
            Assert.True(stone >= 0.85f * best, $"{shape:0.00}: {stone:0.0} of {best:0.0} pixels");
            Assert.True(stone >= 0.85f * last, $"{shape:0.00}: {stone:0.0} after {last:0.0} pixels");
            last = stone;
            var view = pilot.App.Camera.ViewBounds;
            Assert.True(view.Union(Stones()) == view, $"{shape:0.00}: the board is cut off");
        }

        // Resizes the window to an aspect ratio, and returns the distance between two tiles in pixels.
        float Stone(float shape)
        {
            pilot.Execute(FormattableString.Invariant($"size {MathF.Round(Height * shape)}x{Height}"), "wait 0.1");
            return Step / pilot.App.Camera.ViewSize.Y * Height;
        }
    }

    private static float Step => Gameplay.currentBoardTotalScale * MorvaneTile.Spacing;

    private static Box Stones() => MorvaneBoardManager.Instance!.levelLoader.AllTiles
        .Select(static tile => Box.FromCentre(tile.Object.Position, MorvaneTile.Size * tile.Object.Scale)).Aggregate(static (all, tile) => all.Union(tile));
}
