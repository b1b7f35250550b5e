using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine.Tests;

public class PictureTests
{
    internal static Sprite Plain(SKColor color, int size = 16, float pixelsPerUnit = 16)
    {
        using var surface = SKSurface.Create(new SKImageInfo(size, size));
        surface.Canvas.Clear(color);
        return Sprite.Create("plain", surface.Snapshot(), pixelsPerUnit);
    }

    [Fact]
    public void The_interface_is_drawn_above_tinted_sprites()
    {
        using var app = TestApp.Start(100, 200);
        app.Camera.HalfHeight = 10;
        var scene = app.Scenes.Active!;
        scene.AddObject("stone").Add(new SpriteView { Sprite = Plain(SKColors.White), Color = new Color(1, 0.5f, 0) })
            .Object.LocalScale = new Vector2(4);
        var panel = scene.AddCanvas("canvas", "UI").AddRect("panel");
        panel.AnchorMin = panel.AnchorMax = new Vector2(0.5f, 1);
        panel.SizeDelta = new Vector2(400, 400);
        panel.Add(new Image { Color = new Color(0, 0, 1, 0.5f) });

        using var picture = SKBitmap.FromImage(app.RenderToImage());
        Assert.Equal((100, 200), (picture.Width, picture.Height));
        Assert.Equal(new SKColor(255, 128, 0), picture.GetPixel(50, 100));
        Assert.Equal(SKColors.Black, picture.GetPixel(50, 79));
        Assert.InRange(picture.GetPixel(50, 5).Blue, 126, 129);
    }

    /// <summary>The files have a single colour, so each takes only a few kilobytes.</summary>
    [Fact]
    public void Huge_pictures_are_rejected_and_large_JPEGs_are_decoded_at_a_lower_resolution()
    {
        Assert.Throws<InvalidDataException>(() => Load(4000, 3000, SKEncodedImageFormat.Png));
        Assert.Throws<InvalidDataException>(() => Load(16000, 16000, SKEncodedImageFormat.Jpeg));
        Assert.Equal((3000, 2250), Load(4000, 3000, SKEncodedImageFormat.Jpeg));
        Assert.Equal((3840, 2160), Load(3840, 2160, SKEncodedImageFormat.Png));

        static (int, int) Load(int width, int height, SKEncodedImageFormat format)
        {
            using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Gray8));
            using var file = bitmap.Encode(format, 50);
            using var picture = Texture.Load(file.AsStream());
            return (picture.Width, picture.Height);
        }
    }

    /// <summary>Draws a red square in the centre, and a blue one that overlaps it.</summary>
    [Theory]
    [InlineData(0, -1, 0, "Default", true)]
    [InlineData(0, 1, 0, "Default", false)]
    [InlineData(1, 0.0000001f, 0, "Default", true)]
    [InlineData(-1, 0, 0, "Default", false)]
    [InlineData(0, -1, 1, "Default", false)]
    [InlineData(0, 1, 1, "UI", true)]
    public void Sprites_are_sorted_by_layer_then_order_then_height_then_x(
        float x, float y, int redOrder, string blueLayer, bool blueInFront)
    {
        using var app = TestApp.Start(100, 100);
        var red = app.Scenes.Active!.AddObject("red");
        red.Add(new SpriteView { Sprite = Plain(SKColors.Red), Size = new Vector2(4), SortingOrder = redOrder });
        var blue = app.Scenes.Active!.AddObject("blue");
        blue.Position = new Vector2(x, y);
        blue.Add(new SpriteView { Sprite = Plain(SKColors.Blue), Size = new Vector2(4), SortingLayer = blueLayer });
        using var picture = SKBitmap.FromImage(app.RenderToImage());
        Assert.Equal(blueInFront ? SKColors.Blue : SKColors.Red, picture.GetPixel(50, 50));
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(-300.3f, 0.6f)]
    public void A_large_gradient_looks_the_same_as_one_computed_for_each_pixel(float top, float alpha)
    {
        using var app = TestApp.Start(310, 672);
        app.Camera.BackgroundColor = Color.FromHex("#806040");
        var box = app.Page().AddBox(Color.White.WithAlpha(alpha)).At(-1, top, 1250, 1500);
        box.Gradient = new Gradient(Color.FromHex("#2C1945"), Color.FromHex("#D0F0A0").WithAlpha(0.5f));
        var (laid, worked) = (Bytes(), Bytes(corner: 0.001f));
        Assert.NotEqual(laid[0], laid[^4]);
        var apart = laid.Zip(worked, (a, b) => Math.Abs(a - b)).ToList();
        Assert.InRange(apart.Average(), 0, 0.5);
        // The largest differences are at the lower edge of the box, which lies between two pixels.
        Assert.InRange(apart.Max(), 0, 10);

        byte[] Bytes(float corner = 0)
        {
            box.CornerRadius = corner;
            return SKBitmap.FromImage(app.RenderToImage()).Bytes;
        }
    }

    /// <summary>Gets the expected picture by recording and replaying the drawing commands, which bypasses the optimisations of the software renderer.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(30)]
    public void Optimised_software_rendering_looks_the_same_as_plain_Skia(float degrees)
    {
        using var app = TestApp.Start(310, 672);
        using var painted = SKSurface.Create(new SKImageInfo(200, 200));
        using var paint = new SKPaint { IsAntialias = true, Color = new SKColor(230, 140, 60) };
        painted.Canvas.DrawCircle(100, 100, 90, paint);
        var sun = Sprite.Create("sun", painted.Snapshot());
        var page = app.Page();
        List<Image> pictures =
        [
            page.AddImage(sun).At(50, 50, 700, 700), page.AddImage(sun).At(400, 300, 800, 640), page.AddImage(sun).At(100, 900, 640, 640),
            page.AddBox(Color.White, 80).At(500, 1500, 600, 700), page.AddImage(sun).At(50, 1700, 400, 600),
        ];
        pictures[1].Color = Color.FromHex("#80C0FF").WithAlpha(0.7f);
        (pictures[2].IsGrey, pictures[2].Shadow) = (true, new Shadow(Color.FromHex("#4060FF"), new Vector2(20, -20), 12));
        pictures[3].Gradient = new Gradient(Color.FromHex("#D0F0A0"), Color.FromHex("#2C1945"));
        (pictures[4].Skew, pictures[4].HueRotation) = (60, 90);
        pictures.ForEach(picture => picture.Rect.LocalRotation = degrees);

        using var recorder = new SKPictureRecorder();
        app.Draw(recorder.BeginRecording(SKRect.Create(310, 672)));
        using var slow = recorder.EndRecording();
        using var surface = SKSurface.Create(new SKImageInfo(310, 672));
        surface.Canvas.DrawPicture(slow);
        var expected = Bytes();
        for (var i = 0; i < 3; i++)
        {
            app.Draw(surface.Canvas);
            var apart = Bytes().Zip(expected, static (a, b) => Math.Abs(a - b)).ToList();
            Assert.InRange(apart.Average(), 0, 0.5);
            Assert.InRange(apart.Max(), 0, 12);
        }

        byte[] Bytes()
        {
            using var pixels = surface.PeekPixels();
            return pixels.GetPixelSpan().ToArray();
        }
    }

    /// <summary>Some animations scale an image up from nothing, or to a huge size.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1e-30f)]
    [InlineData(1e-7f)]
    [InlineData(1e12f)]
    [InlineData(1e30f)]
    public void A_rotated_image_of_any_size_is_drawn_without_errors(float size)
    {
        using var app = TestApp.Start(310, 672);
        app.Failed += static error => Assert.Fail($"{error}");
        var page = app.Page();
        foreach (var scale in (Vector2[])[new(size), new(1, size), new(size, 1)])
        {
            var picture = page.AddImage(Plain(SKColors.Orange, 64, 1)).At(400, 800, 300, 300);
            (picture.Rect.LocalScale, picture.Rect.LocalRotation, picture.Color) = (scale, 20, Color.FromHex("#80C0FF"));
        }
        using var surface = SKSurface.Create(new SKImageInfo(310, 672));
        for (var i = 0; i < 3; i++)
        {
            app.Step(1 / 60f);
            app.Drawing.DrawChanges(surface.Canvas, redrawAll: true);
        }
    }

    [Fact]
    public void Redrawing_only_what_has_changed_looks_the_same_as_a_full_redraw()
    {
        using var app = TestApp.Start(310, 672);
        var page = app.Page();
        page.AddBox(Color.FromHex("#406080")).Fill();
        var list = page.AddRect("list").At(0, 0, 1000, 900);
        var mask = list.Add(new Mask());
        var box = list.AddBox(Color.White, 20).At(500, 500, 300, 300);
        box.Shadow = new Shadow(Color.Black, new Vector2(20, -20), 30);
        var image = page.AddImage(Plain(SKColors.Orange, 64, 1)).At(100, 1000, 300, 300);
        var label = page.AddLabel("Level 9", 90, Color.White).At(100, 1400);
        label.Outline = new Outline(Color.FromHex("#0000FF"), 4);
        var line = app.Scenes.Active!.AddObject("line")
            .Add(new Line { Width = 0.2f, Points = [new(-1, -2), new(1, -3)], SortingLayer = "UI", SortingOrder = 1 });
        using var surface = SKSurface.Create(new SKImageInfo(310, 672));
        Assert.Equal([new SKRectI(0, 0, 310, 672)], app.Drawing.DrawChanges(surface.Canvas, redrawAll: true));
        Assert.Empty(app.Drawing.DrawChanges(surface.Canvas, redrawAll: false));

        Changes(() => image.Rect.Position += new Vector2(0.4f, 0.1f));
        Changes(() => image.Rect.LocalRotation = 30);
        Changes(() => image.Shadow = new Shadow(Color.White, new Vector2(30, -30), 9));
        Changes(() => box.Color = Color.FromHex("#FF8040"));
        Changes(() => label.Text = "A longer level");
        Changes(() => mask.Area = list.Bounds.Inflate(-150));
        Changes(() => mask.FadeWidths = 200);
        Changes(() => line.Points = [new(-1, -2), new(1, -2)]);
        // A line that moves behind everything else requires a full redraw.
        Changes(() => (line.SortingLayer, line.SortingOrder) = ("Default", -1), most: 1);
        Changes(() => image.Enabled = false);
        Changes(() => image.Enabled = true);

        void Changes(Action change, float most = 0.5f)
        {
            change();
            app.Step(1 / 60f);
            var parts = app.Drawing.DrawChanges(surface.Canvas, redrawAll: false);
            Assert.InRange(parts.Sum(static part => part.Width * part.Height), 1, (int)(310 * 672 * most));
            using var pixels = surface.PeekPixels();
            using var anew = SKBitmap.FromImage(app.RenderToImage());
            Assert.InRange(pixels.GetPixelSpan().ToArray().Zip(anew.Bytes, static (a, b) => Math.Abs(a - b)).Max(), 0, 30);
        }
    }

    [Fact]
    public void The_hash_returned_by_Draw_changes_exactly_when_the_frame_looks_different()
    {
        using var app = TestApp.Start(310, 672);
        var page = app.Page();
        var list = page.AddRect("list").At(0, 0, 1000, 900);
        var mask = list.Add(new Mask());
        var image = list.AddImage(Plain(SKColors.Orange, 64, 1)).At(100, 100, 300, 300);
        var box = list.AddBox(Color.White, 20).At(500, 500, 300, 300);
        var label = page.AddLabel("Level 9", 90, Color.White).At(100, 1200);
        var line = app.Scenes.Active!.AddObject("line")
            .Add(new Line { Width = 0.2f, Points = [new(-1, -2), new(1, -3)], SortingLayer = "UI", SortingOrder = 1 });
        var fade = page.Add(new CanvasGroup());
        Look();
        var seen = Look();

        Changes("a move", () => image.Rect.Position += new Vector2(0.1f, 0));
        Changes("a part", () => (image.FillAmount, image.FillDirection) = (0.6f, FillDirection.Clockwise));
        Changes("another way to fill", () => image.FillDirection = FillDirection.Up);
        Changes("a hue", () => image.Color = Color.FromHex("#80FF80"));
        Changes("no colour", () => image.IsGrey = true);
        Changes("a shadow of a picture", () => image.Shadow = new Shadow(Color.White, new Vector2(9, -9), 4));
        Changes("a gradient over a picture", () => image.Gradient = new Gradient(Color.White, Color.Black));
        Changes("a bend", () => image.Skew = 40);
        Changes("another picture of the same size", () => image.Sprite = Plain(SKColors.White, 64, 1));
        Changes("a corner", () => box.CornerRadius = 90);
        Changes("a border", () => (box.BorderWidth, box.BorderColor) = (12, Color.FromHex("#FF0000")));
        Changes("a colour of the border", () => box.BorderColor = Color.FromHex("#00FF00"));
        Changes("a shadow of a box", () => box.Shadow = new Shadow(Color.White, new Vector2(20, -20), 8));
        Changes("a gradient", () => box.Gradient = new Gradient(Color.White, Color.Black));
        Changes("a smaller mask", () => mask.Area = list.Bounds.Inflate(-150));
        Changes("round corners of a mask", () => mask.CornerRadius = 300);
        Changes("a mask that fades", () => mask.FadeWidths = 200);
        Changes("a mask that shines through", () => mask.Alpha = 0.5f);
        Changes("a text", () => label.Text = "Level 8");
        Changes("an outline", () => label.Outline = new Outline(Color.FromHex("#0000FF"), 4));
        Changes("a shadow of a text", () => label.Shadow = new Shadow(Color.FromHex("#00FF00"), new Vector2(0, -9)));
        Changes("a gradient in a text", () => label.Gradient = new Gradient(Color.White, Color.FromHex("#FF0000")));
        Changes("a line", () => line.Points = [new(-1, -2), new(1, -2)]);
        Changes("a glow", () => line.Shadow = new Shadow(Color.White, Vector2.Zero, 0.4f));
        Changes("a faded branch", () => fade.Alpha = 0.5f);
        Changes("the ground", () => app.Camera.BackgroundColor = Color.FromHex("#123456"));

        (ulong Number, string Pixels) Look()
        {
            app.Step(1 / 60f);
            using var surface = SKSurface.Create(new SKImageInfo(310, 672));
            var number = app.Draw(surface.Canvas);
            using var pixels = surface.PeekPixels();
            return (number, Convert.ToHexString(System.Security.Cryptography.SHA256.HashData(pixels.GetPixelSpan())));
        }

        void Changes(string what, Action change)
        {
            change();
            // Text that has just moved is drawn slightly softer for one frame.
            Look();
            var now = Look();
            Assert.True(now.Pixels != seen.Pixels, $"{what} isn't visible");
            Assert.True(now.Number != seen.Number, $"{what} doesn't change the hash");
            Assert.Equal(now, Look());
            seen = now;
        }
    }
}
