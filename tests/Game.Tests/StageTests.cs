namespace Morvane.Game.Tests;

public class StageTests
{
    [Theory]
    [InlineData(540, 1170)]
    [InlineData(1200, 900)]
    [InlineData(300, 1000)]
    public void The_board_fits_its_space_after_the_window_is_resized(int width, int height)
    {
        using var pilot = TestGame.StartEngineDemo();
        pilot.Execute($"size {width}x{height}");
        var screen = pilot.Screen;
        var room = ((UIRect)pilot.App.Scenes.Active!.Root.Find("Room")!).WorldBounds.Inflate(0.05f);
        var tiles = screen.FindAll("leaf").Select(screen.GetBounds).ToList();
        Assert.NotEmpty(tiles);
        Assert.All(tiles, tile => Assert.True(room.Contains(tile.Min) && room.Contains(tile.Max)));
        Assert.InRange(tiles.Max(tile => tile.Size.X) / room.Size.X, 0.03f, 0.13f);
    }

    [Fact]
    public void A_long_list_shows_the_right_rows_after_a_jump_and_reuses_its_cells()
    {
        using var pilot = TestGame.StartEngineDemo();
        pilot.Execute("wait for Days 1");
        var days = pilot.Screen.Find("Days")!.GetBehaviour<ListView>()!;
        days.ScrollToCell(499);
        pilot.Execute("wait for Day 500 0", "wait for 15 May 2027 0");
        Assert.Equal(Enumerable.Range(499, days.VisibleCells.Count), days.VisibleCells.Select(cell => cell.CellIndex));
        Assert.All(days.VisibleCells, cell => Assert.Equal($"Day {cell.CellIndex + 1}", cell.Object.GetBehavioursInTree<Label>().First().Text));

        pilot.Execute("drag Day 500 to Day 503", "wait 2");
        Assert.True(days.VisibleCells[0].CellIndex < 498);
        Assert.InRange(pilot.App.Scenes.Active!.Root.GetBehavioursInTree<ListCell>().Count(), 7, 12);
    }

    [Fact]
    public void The_chapter_test_scene_downloads_a_chapter_and_shows_its_backgrounds()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("chapters", "wait 0.2", "tap Chapter", "type 40", "tap DOWNLOAD", "wait 5",
            "tap LOAD", "wait 1");
        Assert.Equal(3, pilot.App.Scenes.Active!.Root.GetBehavioursInTree<BackgroundLoader>().Count(static picture => picture.Ready));
    }

    [Fact]
    public void A_film_does_not_resize_the_window()
    {
        using var pilot = TestGame.StartEngineDemo();
        var resizeCount = 0;
        pilot.App.Camera.Changed += () => resizeCount++;
        pilot.Execute($"film 0.1 0.05 {Path.Combine(pilot.App.Storage.Home, "film.png")}");
        Assert.Equal(0, resizeCount);
    }

    [Fact]
    public void The_same_seed_and_commands_produce_the_same_picture()
    {
        static byte[] Picture(int seed)
        {
            using var pilot = TestGame.StartEngineDemo(seed);
            pilot.Execute("wait 1", "tap SHUFFLE", "tap ANY DAY", "tap Board/star", "wait 0.7");
            using var picture = pilot.TakeScreenshot();
            return picture.PeekPixels().GetPixelSpan().ToArray();
        }
        var first = Picture(1);
        Assert.True(first.AsSpan().SequenceEqual(Picture(1)));
        Assert.False(first.AsSpan().SequenceEqual(Picture(2)));
    }
}
