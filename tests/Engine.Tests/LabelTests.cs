/*
 * Checks how labels are measured, shaped and drawn, partly by comparing sizes and glyphs and
 * partly by reading pixels of a rendered frame. xUnit creates a new instance of the class for each
 * test, so each has its own app and canvas, which Dispose ends. Most tests go through AddLabel.
 * Tests that depend on typefaces of the machine skip themselves when these are missing.
 */
using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine.Tests;

public sealed class LabelTests : IDisposable
{
    private readonly App _app = TestApp.Start(621, 1344);
    private readonly UICanvas _canvas;

    public LabelTests() => _canvas = _app.Scenes.Active!.AddCanvas("Canvas", "UI");

    public void Dispose() => _app.Dispose();

    private Label AddLabel(string text, float width = 600, float height = 200)
    {
        var rect = _canvas.AddRect("Label");
        rect.Size = new Vector2(width, height);
        return rect.Add(new Label { Text = text, FontSize = 100, Weight = FontWeight.Black });
    }

    /// <summary>A sprite that is twice as wide as high.</summary>
    private static Sprite CreateCoin()
    {
        using var surface = SKSurface.Create(new SKImageInfo(20, 10));
        surface.Canvas.Clear(SKColors.Red);
        return Sprite.Create("coin", surface.Snapshot());
    }

    /// <summary>
    /// Renders a whole frame and returns one column from top to bottom, so a higher index is
    /// further down on the screen. The position x is in pixels, not in canvas units.
    /// </summary>
    private SKColor[] RenderPixelColumn(int x)
    {
        using var picture = SKBitmap.FromImage(_app.RenderToImage());
        return [.. Enumerable.Range(0, picture.Height).Select(y => picture.GetPixel(x, y))];
    }

    [Fact]
    public void A_hidden_label_measures_like_a_visible_one_and_wraps_to_its_rectangle()
    {
        var label = AddLabel("You won every challenge of May", 800);
        var shown = label.Measure();
        label.Object.Active = false;
        Assert.Equal(shown, label.Measure());
        ((UIRect)label.Object).Width = 400;
        Assert.True(label.Measure().X <= 400 && label.Measure().Y > shown.Y);
        // Measuring without an argument must use the current width of the rectangle, so it has to
        // agree with an explicit limit of 400.
        Assert.Equal(label.Measure(), label.Measure(400));
    }

    [Fact]
    public void An_inline_sprite_appears_in_the_text_once_it_is_available()
    {
        var label = AddLabel("<sprite name=\"coin\"> 100");
        var without = label.Measure();
        var coin = CreateCoin();
        // The label has already been measured without the coin, so a size remembered from then
        // would fail the next assertion.
        _app.Fonts.FindInlineSprite = name => name == "coin" ? coin : null;
        Assert.Equal(without.X + 220, label.Measure().X, 0.1f);
        // A quarter of the measured width is half the text at half a pixel per canvas unit, which
        // gives its left edge on the screen. The coin takes 220 units, or 110 pixels, from there,
        // so the column 30 pixels further right crosses it.
        var left = _app.Camera.WorldToScreen(label.Object.Position).X - label.Measure().X / 4;
        Assert.Contains(SKColors.Red, RenderPixelColumn((int)left + 30));
    }

    [Theory]
    [InlineData(621, 1344)]
    [InlineData(433, 937)]
    [InlineData(700, 1011)]
    public void Baselines_are_sharp_at_every_window_size(int width, int height)
    {
        _app.Camera.ScreenSize = new Vector2(width, height);
        var label = AddLabel("I");
        ((UIRect)label.Object).AnchoredPosition = new Vector2(0, 0.37f);
        // The label is centred, so the middle column runs through the stem of the letter. The
        // offset of 0.37 would put the baseline between two pixel rows if drawing did not align
        // it.
        var stem = RenderPixelColumn(width / 2).Select(pixel => pixel.Red).ToArray();
        // The lowest row with any red is the foot of the stem. It must be fully white, as a
        // blurred baseline would end in a darker row. If nothing was drawn, the index is -1 and
        // the next line throws.
        var last = Array.FindLastIndex(stem, red => red > 0);
        Assert.Equal(255, stem[last]);
    }

    [Fact]
    public void An_outline_is_not_visible_through_translucent_letters()
    {
        var label = AddLabel("I");
        label.Outline = new Outline(Color.FromHex("#FF0000"), 10);
        label.Color = Color.White.WithAlpha(0.5f);
        // Column 310 and row 672 are the centre of the 621 by 1344 picture, inside the stem.
        // Half-transparent white over black gives about 128 in each channel, while a red outline
        // showing through would raise red above green.
        var middle = RenderPixelColumn(310)[672];
        Assert.Equal(middle.Red, middle.Green);
        Assert.InRange(middle.Red, 120, 135);
    }

    [Fact]
    public void Unusual_characters_and_sizes_are_drawn_without_errors()
    {
        // The texts cover joined emoji, surrogates without their partner, combining marks without
        // a letter, a direction override, noncharacters, an empty text, several scripts and
        // extreme size tags.
        string[] texts =
        [
            "😀 👩‍👩‍👧 1️⃣ ❤️ \uD83D \uDE00", "\u200D\uFE0F\u0301 a\u0301\u0302\u0303 \u202E\uFDD0\uFFFF\U0010FFFF", "\n", "",
            "नमस्ते 世界 שלום <size=0.001>x</size><size=9999>y</size><size=0%>z</size>",
        ];
        // Exceptions while drawing are reported, not thrown.
        List<Exception> errors = [];
        _app.Failed += errors.Add;
        foreach (var text in texts)
        {
            AddLabel(text).Shadow = new Shadow(Color.Black, new Vector2(0, -3), 4);
            // Escaping makes the tags appear as plain text, so the same strings are also drawn
            // without being read as markup. The rectangle has no area, which leaves the automatic
            // fit no size that could work.
            AddLabel(Markup.Escape(text), 0, 0).AutoFit(5, 50).Gradient = new Gradient(Color.White, Color.Black);
        }
        _app.RenderToImage().Dispose();
        Assert.Empty(errors);
    }

    [Fact]
    public void A_Devanagari_vowel_sign_is_drawn_before_its_letter()
    {
        Assert.SkipWhen(_app.Fonts.FindForScript("Deva") is null, "This machine has no typeface for Devanagari");
        // The vowel sign follows its letter in the text, but is drawn before it.
        var letter = Assert.Single(_app.Fonts.Shape("ह", new TextStyle()).Glyphs).Id;
        // In the string the letter comes first and the sign second. Shaping returns glyphs in
        // drawing order, so the letter is expected last of two.
        var syllable = _app.Fonts.Shape("हि", new TextStyle()).Glyphs;
        Assert.Equal([false, true], syllable.Select(glyph => glyph.Id == letter));
    }

    [Fact]
    public void Characters_that_a_typeface_has_only_in_its_regular_weight_are_drawn_in_bold_texts_too()
    {
        // Players copy such letters from web pages for their names.
        const string name = "𝖫𝗂𝗅𝗒";
        // Each of the four letters lies outside the basic plane and takes two chars, so the string
        // has length 8 although four glyphs are expected.
        Assert.SkipUnless(_app.Fonts.HasSystemFontFor(name), "This machine has no typeface for mathematical letters");
        // Glyph 0 is the empty box that stands for a missing character.
        Assert.All(Enum.GetValues<FontWeight>(), weight =>
            Assert.Equal(4, _app.Fonts.Shape(name, new TextStyle { Weight = weight }).Glyphs.Count(glyph => glyph.Id != 0)));
    }

    [Theory]
    [InlineData("Hans", "SC")]
    [InlineData("Hant", "TC")]
    [InlineData("Jpan", "JP")]
    [InlineData("Kore", "KR")]
    public void Each_CJK_script_uses_the_font_of_its_region(string script, string region)
    {
        var font = _app.Fonts.FindForScript(script)?.Name;
        // Without any font the comparison yields null, not true, so the test is skipped then too.
        Assert.SkipUnless(font?.StartsWith("Noto Sans CJK ") == true, "This machine has no typeface with a variant for each region");
        Assert.EndsWith(region, font);
    }

    [Fact]
    public void Boxes_fitted_to_their_text_are_resized_when_fallback_fonts_change()
    {
        var plate = _canvas.AddRect("Plate");
        plate.Add(new FitToContent());
        plate.Add(new Label { Text = "<sprite name=\"coin\"> 100", FontSize = 100 });
        var coin = CreateCoin();
        var isCoinAvailable = false;
        // Changing the flag tells the app nothing. Only the change to the fallback list below can
        // make the plate measure its text again, which is what the test relies on.
        _app.Fonts.FindInlineSprite = _ => isCoinAvailable ? coin : null;
        var narrow = plate.Width;
        isCoinAvailable = true;
        using var file = File.OpenRead(Path.Combine(AppContext.BaseDirectory, "fonts", "Roboto-Black.ttf"));
        _app.Fonts.Fallbacks.Add(Font.Load("Black", file));
        Assert.Equal(narrow + 220, plate.Width, 0.1f);
        // The flag must be switched back before the list is cleared, because clearing is what
        // triggers the new measurement.
        isCoinAvailable = false;
        _app.Fonts.Fallbacks.Clear();
        Assert.Equal(narrow, plate.Width, 0.1f);
    }

    /// <summary>
    /// Three bytes are shorter than the header of a font file, so loading must fail while reading
    /// and not return a font that fails later.
    /// </summary>
    [Fact]
    public void A_damaged_font_file_is_rejected() =>
        Assert.Throws<InvalidDataException>(() => Font.Load("Broken", new MemoryStream([1, 2, 3])));

    [Fact]
    public void Drawing_unchanged_labels_allocates_nothing()
    {
        AddLabel("Title").Outline = new Outline(Color.Black, 4);
        AddLabel("A longer text that wraps into several lines").Shadow = new Shadow(Color.Black, new Vector2(0, -3), 2);
        AddLabel("Gold").Gradient = new Gradient(Color.White, Color.Black);
        // The surface is created outside the measured call so that its own allocation does not
        // count.
        using var surface = SKSurface.Create(new SKImageInfo(621, 1344));
        TestApp.AssertAllocatesNothing(() => _app.Draw(surface.Canvas));
    }
}
