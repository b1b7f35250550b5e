using System.Numerics;

namespace Morvane.Game.Tests.Dashboard;

public class GardenTests
{
    [Theory]
    [InlineData("621x1344")]
    [InlineData("720x1280")]
    [InlineData("900x1200")]
    public void The_mountains_keep_their_distance_below_the_logo_except_in_wide_windows(string size)
    {
        using var pilot = TestGame.StartPart(page => Garden.ShowImmediately(page.App, 1));
        pilot.Execute($"size {size}", "wait 0.1");
        var mountains = (UIRect)pilot.App.Scenes.PersistentScene.Root.Find("mountains")!;
        var canvas = (UIRect)pilot.App.Scenes.PersistentScene.Root.Find("Garden")!;
        var below = canvas.Bounds.Max.Y - canvas.WorldToLocal(mountains.WorldBounds.Max).Y;
        Assert.Equal(2688 - Picture.mountains.Height, below, 1f);
    }

    /// <summary>The lowest 200 design units of the garden aren't meant to be seen. The bottom bar covers as much of the window.</summary>
    [Fact]
    public void A_very_narrow_window_shows_sky_up_to_its_upper_edge_and_nothing_below_the_grass()
    {
        using var pilot = TestGame.StartPart(page => Garden.ShowImmediately(page.App, 1));
        pilot.Execute("size 260x1100", "wait 0.1");
        var sky = (UIRect)pilot.App.Scenes.PersistentScene.Root.Find("sky")!;
        var ground = (UIRect)pilot.App.Scenes.PersistentScene.Root.Find("Ground")!;
        var canvas = (UIRect)pilot.App.Scenes.PersistentScene.Root.Find("Garden")!;
        Assert.InRange(sky.WorldBounds.Max.Y, canvas.WorldBounds.Max.Y - 0.01f, float.MaxValue);
        var upperEdgeOfStrip = canvas.WorldToLocal(ground.LocalToWorld(ground.Bounds.Min + new Vector2(0, 200)));
        Assert.InRange(upperEdgeOfStrip.Y - canvas.Bounds.Min.Y, 0, 200.1f);
    }

    [Theory]
    [InlineData("540x1170")]
    [InlineData("1280x720")]
    public void Shooting_stars_appear_along_the_whole_upper_edge_of_the_window(string size)
    {
        using var pilot = TestGame.StartPart(page => Garden.ShowImmediately(page.App, 1));
        pilot.Execute($"size {size}", "wait 0.1");
        var stars = ((UIRect)pilot.App.Scenes.PersistentScene.Root.Find("ShootingStars")!).WorldBounds;
        var window = ((UIRect)pilot.App.Scenes.PersistentScene.Root.Find("Garden")!).WorldBounds;
        Assert.Equal(window.Size.X, stars.Size.X, 0.02f);
        Assert.Equal(window.Max.Y, stars.Max.Y, 0.02f);
    }

    [Fact]
    public void Clouds_are_spread_over_a_wide_window_even_if_it_was_narrow_before()
    {
        using var pilot = TestGame.StartPart(page => Garden.ShowImmediately(page.App, 1));
        pilot.Execute("size 1280x720", "wait 0.1", "size 540x1170", "wait 0.1", "size 1280x720", "wait 0.1");
        var clouds = pilot.App.Scenes.PersistentScene.Root.GetBehavioursInTree<SummerCloudMovement>();
        var positions = clouds.ConvertAll(static cloud => cloud.Object.LocalPosition.X);
        Assert.InRange(positions.Max() - positions.Min(), 2500, 3900);
    }

    [Fact]
    public void Petals_fall_over_the_whole_width_of_a_window_as_soon_as_it_is_enlarged()
    {
        using var pilot = TestGame.StartPart(page => Garden.ShowImmediately(page.App, 1));
        pilot.Execute("size 1280x720", "wait 0.1");
        using var picture = pilot.TakeScreenshot();
        pilot.App.Scenes.PersistentScene.Root.Find("Petals")!.Active = false;
        using var pictureWithoutPetals = pilot.TakeScreenshot();
        var pixels = picture.PeekPixels().GetPixelSpan<uint>();
        var pixelsWithoutPetals = pictureWithoutPetals.PeekPixels().GetPixelSpan<uint>();
        var petalPositions = new List<int>();
        for (var i = 0; i < pixels.Length; i++)
            if (pixels[i] != pixelsWithoutPetals[i])
                petalPositions.Add(i % picture.Width);
        Assert.InRange(petalPositions.Min(), 0, 200);
        Assert.InRange(petalPositions.Max(), 1080, 1279);
    }

    [Fact]
    public void After_a_level_the_garden_is_zoomed_in_until_the_bottom_bar_appears()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("level 30", "wait for playing 12", "tap BackButton", "wait 0.3");
        Assert.Equal(Garden.LoadingZoom, Garden.GetOrCreate(pilot.App).Zoom);
        pilot.Wait(1.5f);
        Assert.Equal(1, Garden.GetOrCreate(pilot.App).Zoom);
    }
}
