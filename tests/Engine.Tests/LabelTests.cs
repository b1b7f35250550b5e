using System.Numerics;

namespace Morvane.Engine.Tests;

public class LabelTests
{
    private readonly App _app = TestApp.Start();

    private Label Add(string text, float width = 600, float height = 200)
    {
        var rect = _app.Scenes.Active!.AddCanvas("Canvas", "UI").AddRect("Label");
        rect.Size = new Vector2(width, height);
        return rect.Add(new Label { Text = text });
    }

    [Fact]
    public void A_long_text_wraps_into_its_rectangle()
    {
        var label = Add("You won every challenge of May. This trophy is yours.", 400);
        var size = label.Measure();
        Assert.InRange(size.X, 300, 400);
        Assert.InRange(size.Y, 3 * 44, 4 * 53);
        label.Wrap = false;
        Assert.True(label.Measure().X > 800);
    }
}
