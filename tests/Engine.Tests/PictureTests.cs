using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine.Tests;

public class PictureTests
{
    internal static Sprite CreateSprite(SKColor color, int size = 16, float pixelsPerUnit = 16)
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
        scene.AddObject("stone").Add(new SpriteView { Sprite = CreateSprite(SKColors.White), Color = new Color(1, 0.5f, 0) })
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
        red.Add(new SpriteView { Sprite = CreateSprite(SKColors.Red), Size = new Vector2(4), SortingOrder = redOrder });
        var blue = app.Scenes.Active!.AddObject("blue");
        blue.Position = new Vector2(x, y);
        blue.Add(new SpriteView { Sprite = CreateSprite(SKColors.Blue), Size = new Vector2(4), SortingLayer = blueLayer });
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
        var box = app.AddPage().AddBox(Color.White.WithAlpha(alpha)).At(-1, top, 1250, 1500);
        box.Gradient = new Gradient(Color.FromHex("#2C1945"), Color.FromHex("#D0F0A0").WithAlpha(0.5f));
        var stripBytes = RenderBytes();
        var shaderBytes = RenderBytes(cornerRadius: 0.001f);
        Assert.NotEqual(stripBytes[0], stripBytes[^4]);
        var differences = stripBytes.Zip(shaderBytes, (a, b) => Math.Abs(a - b)).ToList();
        Assert.InRange(differences.Average(), 0, 0.5);
        // The largest differences are at the lower edge of the box, which lies between two pixels.
        Assert.InRange(differences.Max(), 0, 10);

        byte[] RenderBytes(float cornerRadius = 0)
        {
            box.CornerRadius = cornerRadius;
            return SKBitmap.FromImage(app.RenderToImage()).Bytes;
        }
    }

    /// <summary>A picture whose drawing fails once is never drawn again.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(-20)]
    public void An_image_can_grow_from_nothing_or_from_a_negative_size(float height)
    {
        using var app = TestApp.Start(621, 1344);
        app.Failed += static error => Assert.Fail($"{error}");
        var page = app.AddPage();
        var wide = page.AddBox(Color.White).At(-1, 0, 1250, 100);
        var rounded = page.AddBox(Color.White, cornerRadius: 20).At(0, 500, 400, 100);
        var shadowed = page.AddImage(CreateSprite(SKColors.Orange)).At(600, 500, 400, 100);
        wide.Gradient = rounded.Gradient = new Gradient(Color.White, Color.FromHex("#FF0000"));
        shadowed.Shadow = new Shadow(Color.White, Vector2.Zero, 10);

        Image[] images = [wide, rounded, shadowed];
        foreach (var image in images)
            image.Rect.Size = new Vector2(image.Rect.Width, height);
        shadowed.Rect.Width = height;
        // The first strip of a gradient begins at a multiple of eight pixels.
        wide.Rect.Position = app.Camera.ScreenToWorld(new Vector2(310, 8));
        for (var i = 0; i < 3; i++)
        {
            app.Step(1 / 60f);
            app.RenderToImage().Dispose();
        }
        foreach (var image in images)
            image.Rect.Size = new Vector2(400, 100);
        using var picture = SKBitmap.FromImage(app.RenderToImage());
        Assert.All(images, image => Assert.NotEqual(SKColors.Black, picture.GetPixel((int)image.GetPixel().X, (int)image.GetPixel().Y)));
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
        var page = app.AddPage();
        List<Image> pictures =
        [
            page.AddImage(sun).At(50, 50, 700, 700), page.AddImage(sun).At(400, 300, 800, 640), page.AddImage(sun).At(100, 900, 640, 640),
            page.AddBox(Color.White, 80).At(500, 1500, 600, 700), page.AddImage(sun).At(50, 1700, 400, 600),
        ];
        pictures[1].Color = Color.FromHex("#80C0FF").WithAlpha(0.7f);
        pictures[2].IsGrey = true;
        pictures[2].Shadow = new Shadow(Color.FromHex("#4060FF"), new Vector2(20, -20), 12);
        pictures[3].Gradient = new Gradient(Color.FromHex("#D0F0A0"), Color.FromHex("#2C1945"));
        pictures[4].Skew = 60;
        pictures[4].HueRotation = 90;
        pictures.ForEach(picture => picture.Rect.LocalRotation = degrees);
        app.Fonts.FindInlineSprite = _ => sun;
        page.AddLabel("5 <sprite name=\"sun\">", fontSize: 200).At(100, 2300).Rect.LocalRotation = degrees;

        using var recorder = new SKPictureRecorder();
        app.Draw(recorder.BeginRecording(SKRect.Create(310, 672)));
        using var recordedPicture = recorder.EndRecording();
        using var surface = SKSurface.Create(new SKImageInfo(310, 672));
        surface.Canvas.DrawPicture(recordedPicture);
        var expected = RenderBytes();
        for (var i = 0; i < 3; i++)
        {
            app.Draw(surface.Canvas);
            var differences = RenderBytes().Zip(expected, static (a, b) => Math.Abs(a - b)).ToList();
            Assert.InRange(differences.Average(), 0, 0.5);
            Assert.InRange(differences.Max(), 0, 12);
        }

        byte[] RenderBytes()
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
        var page = app.AddPage();
        foreach (var scale in (Vector2[])[new(size), new(1, size), new(size, 1)])
        {
            var picture = page.AddImage(CreateSprite(SKColors.Orange, 64, 1)).At(400, 800, 300, 300);
            picture.Rect.LocalScale = scale;
            picture.Rect.LocalRotation = 20;
            picture.Color = Color.FromHex("#80C0FF");
        }
        using var surface = SKSurface.Create(new SKImageInfo(310, 672));
        for (var i = 0; i < 3; i++)
        {
            app.Step(1 / 60f);
            app.DrawList.DrawChanges(surface.Canvas, redrawAll: true);
        }
    }

    [Fact]
    public void Redrawing_only_what_has_changed_looks_the_same_as_a_full_redraw()
    {
        using var app = TestApp.Start(310, 672);
        var page = app.AddPage();
        page.AddBox(Color.FromHex("#406080")).Fill();
        var list = page.AddRect("list").At(0, 0, 1000, 900);
        var mask = list.Add(new Mask());
        var box = list.AddBox(Color.White, 20).At(500, 500, 300, 300);
        box.Shadow = new Shadow(Color.Black, new Vector2(20, -20), 30);
        var image = page.AddImage(CreateSprite(SKColors.Orange, 64, 1)).At(100, 1000, 300, 300);
        var label = page.AddLabel("Level 9", 90, Color.White).At(100, 1400);
        label.Outline = new Outline(Color.FromHex("#0000FF"), 4);
        var line = app.Scenes.Active!.AddObject("line")
            .Add(new Line { Width = 0.2f, Points = [new(-1, -2), new(1, -3)], SortingLayer = "UI", SortingOrder = 1 });
        using var surface = SKSurface.Create(new SKImageInfo(310, 672));
        Assert.Equal([new SKRectI(0, 0, 310, 672)], app.DrawList.DrawChanges(surface.Canvas, redrawAll: true));
        Assert.Empty(app.DrawList.DrawChanges(surface.Canvas, redrawAll: false));

        AssertChange(() => image.Rect.Position += new Vector2(0.4f, 0.1f));
        AssertChange(() => image.Rect.LocalRotation = 30);
        AssertChange(() => image.Shadow = new Shadow(Color.White, new Vector2(30, -30), 9));
        AssertChange(() => box.Color = Color.FromHex("#FF8040"));
        AssertChange(() => label.Text = "A longer level");
        AssertChange(() => list.Sized(700, 600));
        AssertChange(() => mask.FadeWidths = 200);
        AssertChange(() => line.Points = [new(-1, -2), new(1, -2)]);
        // A line that moves behind everything else requires a full redraw.
        AssertChange(() => (line.SortingLayer, line.SortingOrder) = ("Default", -1), maxChangedFraction: 1);
        AssertChange(() => image.Enabled = false);
        AssertChange(() => image.Enabled = true);

        void AssertChange(Action change, float maxChangedFraction = 0.5f)
        {
            change();
            app.Step(1 / 60f);
            var parts = app.DrawList.DrawChanges(surface.Canvas, redrawAll: false);
            Assert.InRange(parts.Sum(static part => part.Width * part.Height), 1, (int)(310 * 672 * maxChangedFraction));
            using var pixels = surface.PeekPixels();
            using var fullRedraw = SKBitmap.FromImage(app.RenderToImage());
            Assert.InRange(pixels.GetPixelSpan().ToArray().Zip(fullRedraw.Bytes, static (a, b) => Math.Abs(a - b)).Max(), 0, 30);
        }
    }

    [Fact]
    public void The_hash_returned_by_Draw_changes_exactly_when_the_frame_looks_different()
    {
        using var app = TestApp.Start(310, 672);
        var page = app.AddPage();
        var list = page.AddRect("list").At(0, 0, 1000, 900);
        var mask = list.Add(new Mask());
        var image = list.AddImage(CreateSprite(SKColors.Orange, 64, 1)).At(100, 100, 300, 300);
        var box = list.AddBox(Color.White, 20).At(500, 500, 300, 300);
        var label = page.AddLabel("Level 9", 90, Color.White).At(100, 1200);
        var line = app.Scenes.Active!.AddObject("line")
            .Add(new Line { Width = 0.2f, Points = [new(-1, -2), new(1, -3)], SortingLayer = "UI", SortingOrder = 1 });
        var fade = page.Add(new CanvasGroup());
        RenderFrame();
        var lastFrame = RenderFrame();

        AssertChange("a move", () => image.Rect.Position += new Vector2(0.1f, 0));
        AssertChange("a part", () => (image.FillAmount, image.FillDirection) = (0.6f, FillDirection.Clockwise));
        AssertChange("another way to fill", () => image.FillDirection = FillDirection.Up);
        AssertChange("a hue", () => image.Color = Color.FromHex("#80FF80"));
        AssertChange("no colour", () => image.IsGrey = true);
        AssertChange("a shadow of a picture", () => image.Shadow = new Shadow(Color.White, new Vector2(9, -9), 4));
        AssertChange("a gradient over a picture", () => image.Gradient = new Gradient(Color.White, Color.Black));
        AssertChange("a bend", () => image.Skew = 40);
        AssertChange("another picture of the same size", () => image.Sprite = CreateSprite(SKColors.White, 64, 1));
        AssertChange("a corner", () => box.CornerRadius = 90);
        AssertChange("a border", () => (box.BorderWidth, box.BorderColor) = (12, Color.FromHex("#FF0000")));
        AssertChange("a colour of the border", () => box.BorderColor = Color.FromHex("#00FF00"));
        AssertChange("a shadow of a box", () => box.Shadow = new Shadow(Color.White, new Vector2(20, -20), 8));
        AssertChange("a gradient", () => box.Gradient = new Gradient(Color.White, Color.Black));
        AssertChange("a smaller mask", () => list.Sized(700, 600));
        AssertChange("round corners of a mask", () => mask.CornerRadius = 300);
        AssertChange("a mask that fades", () => mask.FadeWidths = 200);
        AssertChange("a mask that shines through", () => mask.Alpha = 0.5f);
        AssertChange("a text", () => label.Text = "Level 8");
        AssertChange("an outline", () => label.Outline = new Outline(Color.FromHex("#0000FF"), 4));
        AssertChange("a shadow of a text", () => label.Shadow = new Shadow(Color.FromHex("#00FF00"), new Vector2(0, -9)));
        AssertChange("a gradient in a text", () => label.Gradient = new Gradient(Color.White, Color.FromHex("#FF0000")));
        AssertChange("a line", () => line.Points = [new(-1, -2), new(1, -2)]);
        AssertChange("a glow", () => line.Shadow = new Shadow(Color.White, Vector2.Zero, 0.4f));
        AssertChange("a faded branch", () => fade.Alpha = 0.5f);
        AssertChange("the ground", () => app.Camera.BackgroundColor = Color.FromHex("#123456"));

        (ulong Hash, string Pixels) RenderFrame()
        {
            app.Step(1 / 60f);
            using var surface = SKSurface.Create(new SKImageInfo(310, 672));
            var number = app.Draw(surface.Canvas);
            using var pixels = surface.PeekPixels();
            return (number, Convert.ToHexString(System.Security.Cryptography.SHA256.HashData(pixels.GetPixelSpan())));
        }

        void AssertChange(string changeName, Action change)
        {
            change();
            // Text that has just moved is drawn slightly softer for one frame.
            RenderFrame();
            var currentFrame = RenderFrame();
            Assert.True(currentFrame.Pixels != lastFrame.Pixels, $"{changeName} isn't visible");
            Assert.True(currentFrame.Hash != lastFrame.Hash, $"{changeName} doesn't change the hash");
            Assert.Equal(currentFrame, RenderFrame());
            lastFrame = currentFrame;
        }
    }
}
