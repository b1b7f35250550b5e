using Morvane.Engine;

namespace Morvane.Game.Tests.Dashboard;

public class GardenTests
{
    [Theory]
    [InlineData("621x1344")]
    [InlineData("720x1280")]
    [InlineData("900x1200")]
    public void The_peak_stands_below_the_name_of_the_game_in_any_window(string size)
    {
        using var pilot = Play.Part(page => Garden.Open(page.App, 1));
        pilot.Do($"size {size}", "wait 0.1");
        var mountains = (UIRect)pilot.App.Scenes.Lasting.Root.Find("mountains")!;
        var canvas = (UIRect)pilot.App.Scenes.Lasting.Root.Find("Garden")!;
        var below = canvas.Bounds.Max.Y - canvas.ToLocal(mountains.WorldBounds.Max).Y;
        Assert.Equal(2688 - Picture.mountains.Height, below, 1f);
    }

    [Theory]
    [InlineData(1, "")]
    [InlineData(30, "boat lanterns swans")]
    [InlineData(500, "balloon_1 balloon_2 boat gate lanterns rainbow swans")]
    public void It_grows_with_its_player(int level, string keepsakes)
    {
        using var pilot = Play.Part(page => Garden.Open(page.App, 1));
        Garden.Behind(pilot.App).GrowTo(level);
        string[] all = ["balloon_1", "balloon_2", "boat", "castle", "gate", "lanterns", "rainbow", "swans"];
        Assert.Equal(keepsakes, string.Join(" ", all.Where(name => pilot.App.Scenes.Lasting.Root.Find(name)!.Active)));
    }
}
