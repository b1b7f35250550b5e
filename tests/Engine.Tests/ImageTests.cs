using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine.Tests;

/// <summary>Most tests draw a picture of 60 by 60 pixels in the centre of an empty scene of 100 by 100 pixels.</summary>
public class ImageTests
{
    private static readonly SKColor Empty = SKColors.Black;

    /// <summary>A blue square with a red border of 4 pixels.</summary>
    private static Sprite CreateFramedSprite()
    {
        using var surface = SKSurface.Create(new SKImageInfo(20, 20));
        surface.Canvas.Clear(SKColors.Red);
        using var paint = new SKPaint { Color = SKColors.Blue };
        surface.Canvas.DrawRect(4, 4, 12, 12, paint);
        return Sprite.Create("framed", surface.Snapshot());
    }

    private static SKBitmap Render(SpriteVisual visual, Action<UIRect>? arrange = null)
    {
        using var app = new App(new AppOptions { Name = "test", SimulatedStartTime = TestApp.Morning, MinCanvasSize = (100, 100) });
        app.Camera.ScreenSize = new Vector2(100);
        app.Scenes.Register("Stage", _ => { });
        var rect = app.Scenes.Load("Stage").AddCanvas("canvas", "Default").AddRect("picture");
        rect.Size = new Vector2(60);
        arrange?.Invoke(rect);
        rect.Add(visual);
        return SKBitmap.FromImage(app.RenderToImage());
    }

    private static void AssertColor(SKColor expected, SKColor actual, string description) =>
        Assert.True(Math.Abs(expected.Red - actual.Red) + Math.Abs(expected.Green - actual.Green) + Math.Abs(expected.Blue - actual.Blue) < 16,
            $"{description}: {actual} instead of {expected}");

    [Fact]
    public void Sliced_sprites_keep_their_border_width_and_draw_their_overhang_outside()
    {
        using var plain = Render(new Image { Sprite = CreateFramedSprite() });
        AssertColor(SKColors.Red, plain.GetPixel(30, 50), "stretched rim");
        using var sliced = Render(new Image { Sprite = CreateFramedSprite() with { SliceBorders = new Edges(4), Overhang = new Edges(4) } });
        AssertColor(SKColors.Red, sliced.GetPixel(17, 50), "rim outside of the rectangle");
        AssertColor(SKColors.Blue, sliced.GetPixel(21, 50), "field");
        AssertColor(Empty, sliced.GetPixel(14, 50), "beside it");
    }

    [Fact]
    public void Borders_that_fill_the_whole_height_of_a_sprite_scale_with_it()
    {
        // The red border takes a fifth of the sprite's height. This share must stay the same, also above and below the stretched middle.
        using var pill = Render(new Image { Sprite = CreateFramedSprite() with { SliceBorders = new Edges(8, 10, 8, 10) } });
        AssertColor(SKColors.Red, pill.GetPixel(30, 50), "rim at the side");
        AssertColor(SKColors.Blue, pill.GetPixel(34, 50), "field beside it");
        AssertColor(SKColors.Red, pill.GetPixel(50, 30), "rim above");
        AssertColor(SKColors.Blue, pill.GetPixel(50, 34), "field below it");
    }

    [Fact]
    public void A_sprite_that_covers_a_wide_rectangle_keeps_its_proportions()
    {
        using var picture = Render(new Image { Sprite = CreateFramedSprite(), CoversRectangle = true }, static rect => rect.Size = new Vector2(60, 30));
        AssertColor(SKColors.Red, picture.GetPixel(25, 50), "rim at the side");
        AssertColor(SKColors.Blue, picture.GetPixel(50, 37), "field at the upper edge of the rectangle");
    }

    [Theory]
    [InlineData(FillDirection.Right, 25, 50, 75, 50)]
    [InlineData(FillDirection.Left, 75, 50, 25, 50)]
    [InlineData(FillDirection.Up, 50, 75, 50, 25)]
    [InlineData(FillDirection.Down, 50, 25, 50, 75)]
    [InlineData(FillDirection.Clockwise, 70, 25, 30, 75)]
    [InlineData(FillDirection.CounterClockwise, 30, 25, 70, 75)]
    public void A_partly_filled_image_is_filled_in_its_direction(FillDirection direction, int inX, int inY, int outX, int outY)
    {
        using var picture = Render(new Image { Color = new Color(0, 1, 0), FillAmount = 0.4f, FillDirection = direction });
        AssertColor(SKColors.Lime, picture.GetPixel(inX, inY), "filled");
        AssertColor(Empty, picture.GetPixel(outX, outY), "empty");
    }

    [Fact]
    public void Images_can_be_drawn_in_grey_with_another_hue_or_with_a_gradient()
    {
        using var grey = Render(new Image { Sprite = PictureTests.CreateSprite(SKColors.Red), IsGrey = true });
        var actual = grey.GetPixel(50, 50);
        Assert.True(actual.Red == actual.Green && actual.Green == actual.Blue && actual.Red is > 30 and < 90, actual.ToString());
        using var turned = Render(new Image { Sprite = PictureTests.CreateSprite(SKColors.Red), HueRotation = 120 });
        Assert.True(turned.GetPixel(50, 50) is { Red: < 10, Green: > 90, Blue: < 10 }, turned.GetPixel(50, 50).ToString());
        foreach (var sprite in new[] { null, PictureTests.CreateSprite(SKColors.White) })
        {
            using var shaded = Render(new Image { Sprite = sprite, Gradient = new Gradient(new Color(1, 0, 0), new Color(0, 0, 1)) });
            AssertColor(SKColors.Red, shaded.GetPixel(50, 21), "top");
            AssertColor(new SKColor(128, 0, 128), shaded.GetPixel(50, 50), "middle");
            AssertColor(SKColors.Blue, shaded.GetPixel(50, 78), "bottom");
        }
    }

    [Fact]
    public void Boxes_and_sprites_cast_soft_shadows()
    {
        var shadow = new Shadow(new Color(1, 1, 1), new Vector2(0, -10), 8);
        foreach (var sprite in new[] { null, PictureTests.CreateSprite(SKColors.Red) })
        {
            using var picture = Render(new Image { Sprite = sprite, Color = new Color(1, 0, 0), Shadow = shadow });
            AssertColor(SKColors.Red, picture.GetPixel(50, 78), "box");
            Assert.True(picture.GetPixel(50, 82).Green > 200, "below it");
            Assert.InRange(picture.GetPixel(50, 90).Green, 90, 165);
            AssertColor(Empty, picture.GetPixel(50, 15), "above it");
        }
    }

    [Fact]
    public void Nested_masks_show_only_their_intersection_and_corners_are_rounded()
    {
        using var picture = Render(new Image { Color = new Color(0, 1, 0) }, rect =>
        {
            var outer = rect.Parent!.AddRect("outer");
            outer.Size = new Vector2(80, 40);
            outer.Add(new Mask());
            var inner = outer.AddRect("inner");
            inner.Size = new Vector2(40, 80);
            inner.Add(new Mask { CornerRadius = 20 });
            rect.SetParent(inner);
        });
        AssertColor(SKColors.Lime, picture.GetPixel(50, 31), "in both");
        AssertColor(Empty, picture.GetPixel(50, 28), "above the outer mask");
        AssertColor(Empty, picture.GetPixel(28, 50), "left of the inner mask");
        using var round = Render(new Image { Color = new Color(0, 1, 0), CornerRadius = 30 });
        AssertColor(Empty, round.GetPixel(24, 24), "cut corner");
    }

    [Fact]
    public void The_content_of_a_translucent_mask_fades_as_one_image()
    {
        var colours = new List<SKColor>();
        foreach (var behind in (Color[])[new(0, 1, 0), new(1, 0, 0)])
        {
            using var picture = Render(new Image { Color = new Color(0, 1, 0) }, rect =>
            {
                var whole = rect.Parent!.AddRect("whole");
                whole.Size = new Vector2(80, 80);
                whole.Add(new Mask { Alpha = 0.5f });
                whole.AddBox(behind).Fill();
                rect.SetParent(whole);
            });
            colours.Add(picture.GetPixel(50, 50));
        }
        AssertColor(colours[0], colours[1], "the front one");
        Assert.NotEqual(SKColors.Lime, colours[0]);
    }

    [Fact]
    public void A_skewed_sprite_shifts_its_upper_edge_and_keeps_its_lower_edge_in_place()
    {
        using var app = TestApp.Start(100, 100);
        app.Scenes.Active!.AddObject("grass").Add(new SpriteView { Sprite = PictureTests.CreateSprite(SKColors.Lime), Size = new Vector2(2, 6), Skew = 2 });
        using var picture = SKBitmap.FromImage(app.RenderToImage());
        AssertColor(SKColors.Lime, picture.GetPixel(65, 22), "top, to the right");
        AssertColor(Empty, picture.GetPixel(45, 22), "top, in the middle");
        AssertColor(SKColors.Lime, picture.GetPixel(45, 78), "foot");
    }

    [Fact]
    public void Fine_patterns_blend_into_an_even_tone_when_scaled_down()
    {
        using var surface = SKSurface.Create(new SKImageInfo(480, 480));
        using var paint = new SKPaint { Color = SKColors.White };
        for (var x = 0; x < 480; x += 2)
            surface.Canvas.DrawRect(x, 0, 1, 480, paint);
        using var picture = Render(new Image { Sprite = Sprite.Create("lines", surface.Snapshot()) });
        for (var x = 22; x < 78; x++)
            Assert.InRange(picture.GetPixel(x, 50).Red, 120, 135);
    }
}
