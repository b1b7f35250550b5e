using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine.Tests;

public class PictureTests
{
    internal static Sprite Plain(SKColor color, int size = 16, float pixelsPerUnit = 16)
    {
        using var surface = SKSurface.Create(new SKImageInfo(size, size));
        surface.Canvas.Clear(color);
        return Sprite.Of("plain", surface.Snapshot(), pixelsPerUnit);
    }

    [Fact]
    public void A_picture_shows_tinted_sprites_and_interface_above_them()
    {
        using var app = TestApp.Start(100, 200);
        app.Camera.Size = 10;
        var scene = app.Scenes.Active!;
        scene.Add("stone").Add(new SpriteView { Sprite = Plain(SKColors.White), Color = new Color(1, 0.5f, 0) })
            .Object.LocalScale = new Vector2(4);
        var panel = scene.AddCanvas("canvas", "UI").AddRect("panel");
        panel.AnchorMin = panel.AnchorMax = new Vector2(0.5f, 1);
        panel.SizeDelta = new Vector2(400, 400);
        panel.Add(new Image { Color = new Color(0, 0, 1, 0.5f) });

        using var picture = SKBitmap.FromImage(app.Picture());
        Assert.Equal((100, 200), (picture.Width, picture.Height));
        Assert.Equal(new SKColor(255, 128, 0), picture.GetPixel(50, 100));
        Assert.Equal(SKColors.Black, picture.GetPixel(50, 79));
        Assert.InRange(picture.GetPixel(50, 5).Blue, 126, 129);
    }

    /// <summary>A red square in the middle and a blue one that overlaps it: which one is in front?</summary>
    [Theory]
    [InlineData(0, -1, 0, "Default", true)]
    [InlineData(0, 1, 0, "Default", false)]
    [InlineData(1, 0.0000001f, 0, "Default", true)]
    [InlineData(-1, 0, 0, "Default", false)]
    [InlineData(0, -1, 1, "Default", false)]
    [InlineData(0, 1, 1, "UI", true)]
    public void Lower_things_hide_higher_ones_then_right_ones_left_ones_unless_ordered(
        float x, float y, int redOrder, string blueLayer, bool blueInFront)
    {
        using var app = TestApp.Start(100, 100);
        var red = app.Scenes.Active!.Add("red");
        red.Add(new SpriteView { Sprite = Plain(SKColors.Red), Size = new Vector2(4), Order = redOrder });
        var blue = app.Scenes.Active!.Add("blue");
        blue.Position = new Vector2(x, y);
        blue.Add(new SpriteView { Sprite = Plain(SKColors.Blue), Size = new Vector2(4), Layer = blueLayer });
        using var picture = SKBitmap.FromImage(app.Picture());
        Assert.Equal(blueInFront ? SKColors.Blue : SKColors.Red, picture.GetPixel(50, 50));
    }
}
