using System.Numerics;

namespace Morvane.Engine.Tests;

public class PlacementTests
{
    /// <summary>Returns the upper left corner and the size of an element on the canvas, with y pointing down.</summary>
    private static (float X, float Y, float Width, float Height) GetPlace(IRect element)
    {
        var camera = element.Rect.App.Camera;
        var box = element.Rect.WorldBounds;
        var min = camera.WorldToCanvas(box.Min);
        var max = camera.WorldToCanvas(box.Max);
        return (Round(min.X), Round(camera.CanvasSize.Y - max.Y), Round(max.X - min.X), Round(max.Y - min.Y));
    }

    private static float Round(float value) => MathF.Round(value, 1);

    [Fact]
    public void Elements_are_placed_as_designed_whatever_the_order_of_the_calls()
    {
        using var app = TestApp.Start();
        var page = app.AddPage();
        var panel = page.AddBox(Color.White).At(106, 1054, 1030, 580);
        Assert.Equal((106, 1054, 1030, 580), GetPlace(panel));
        Assert.Equal((142, 1090, 928, 282), GetPlace(panel.AddBox(Color.Black).At(36, 36, 928, 282)));
        Assert.Equal((44, 48, 128, 128), GetPlace(page.AddBox(Color.White).Centred(108, 112).Sized(128, 128)));
        Assert.Equal((914, 66, 290, 92), GetPlace(page.AddBox(Color.White).Sized(290, 92).At(914, 66)));
        Assert.Equal((121, 1054, 1000, 580), GetPlace(page.AddBox(Color.White).Sized(1000, 580)));
        Assert.Equal((116, 1074, 1010, 530), GetPlace(panel.AddBox(Color.White).Fill(new Edges(10, 20, 10, 30))));
        Assert.Equal((100, 200, 300, 100), GetPlace(page.AddImage(ButtonTests.Plate).At(100, 200)));
    }

    [Theory]
    [InlineData(Side.TopLeft, 1200, 1000)]
    [InlineData(Side.BottomRight, 720, 1000)]
    [InlineData(Side.Middle, 960, 1000)]
    [InlineData(Side.TopAndBottom, 1200, 520)]
    public void When_the_window_gets_less_high_elements_stay_pinned_to_their_sides(Side sides, float y, float height)
    {
        using var app = TestApp.Start();
        var box = app.AddPage().AddBox(Color.White).At(100, 1200, 200, 1000).Pin(sides);
        Assert.Equal((100, 1200, 200, 1000), GetPlace(box));
        app.Camera.ScreenSize = new Vector2(1242, 2208);
        Assert.Equal((100, y, 200, height), GetPlace(box));
    }

    [Fact]
    public void A_pinned_label_keeps_the_centre_that_it_was_given()
    {
        using var app = TestApp.Start();
        var title = app.AddPage().AddLabel("MORVANE", 300).Centred(621, 400).Pin(Side.Top);
        Assert.Equal(400, GetPlace(title).Y + GetPlace(title).Height / 2, 0.1);
    }

    [Fact]
    public void A_page_keeps_the_width_of_the_design_in_a_wide_window()
    {
        using var app = TestApp.Start(1600, 1200);
        var page = app.AddPage();
        Assert.Equal((851, 0, 1242, 2208), GetPlace(page));
        Assert.Equal(GetPlace(page).X + 100, GetPlace(page.AddBox(Color.White).At(100, 0)).X);
    }

    [Fact]
    public void A_label_fits_its_text_until_it_is_given_a_width()
    {
        using var app = TestApp.Start();
        var label = app.AddPage().AddLabel("A few words that need more than a line").At(100, 200);
        var line = label.Measure();
        Assert.Equal((100, 200, Round(line.X), Round(line.Y)), GetPlace(label));
        label.Sized(400);
        Assert.Equal((100, 200, 400, Round(label.Measure(400).Y)), GetPlace(label));
        Assert.True(label.Rect.Height > 1.5f * line.Y);
        label.Text = "";
        Assert.Equal((100, 200, 400), (GetPlace(label).X, GetPlace(label).Y, GetPlace(label).Width));
    }

    [Fact]
    public void An_idle_screen_allocates_nothing()
    {
        using var app = TestApp.Start();
        var page = app.AddPage();
        page.AddButton(ButtonTests.Plate, "PLAY", () => { }).At(0, 0);
        page.AddInput("text").At(0, 200);
        var column = page.AddColumn(10).At(0, 300, 500, 500);
        column.AddLabel("One");
        column.AddLabel("Two");
        page.AddList<string, Row>([.. Enumerable.Repeat("row", 1000)], 100).At(0, 900, 1000, 1000);
        app.Run(1);
        TestApp.AssertAllocatesNothing(() =>
        {
            for (var i = 0; i < 20; i++)
            {
                app.Step(1 / 60f);
                app.DrawList.Update();
            }
        });
    }

    private sealed class Row : ListRow<string>
    {
        public override void Show(string item) => Rect.AddLabel(item);
    }
}
