using Morvane.Landscapes;
using SkiaSharp;

namespace Morvane.Game.Tests;

public class LandscapeTests
{
    [Fact]
    public void No_two_consecutive_subchapters_have_the_same_kind_of_landscape()
    {
        Assert.Equal(126, Scenery.ChapterCount);
        Assert.Equal([3, 5, 5], new[] { 1, 2, 126 }.Select(Scenery.GetSubchapterCount));
        LandscapeKind? before = null;
        foreach (var kind in ChapterScenery.All.SelectMany(chapter => chapter.Kinds))
        {
            Assert.NotEqual(before, kind);
            before = kind;
        }
    }

    [Fact]
    public void A_landscape_is_determined_by_its_name_and_invalid_names_are_rejected()
    {
        byte[][] pictures = [.. new[] { "2_1_BG", "2_4_BG", "2_1_BG", Scenery.DailyChallenge,
            "7_Gradient" }.AsParallel().AsOrdered().Select(Paint)];
        Assert.Equal(pictures[0], pictures[2]);
        Assert.Equal(4, pictures.Select(Convert.ToBase64String).Distinct().Count());
        foreach (var name in new[] { "127_1_BG", "1_4_BG", "0_1_BG", "2_0_BG", "2_1", "" })
            Assert.Throws<ArgumentException>(() => Scenery.Paint(name));

        static byte[] Paint(string name)
        {
            using var picture = Scenery.Paint(name);
            return picture.PeekPixels().GetPixelSpan().ToArray();
        }
    }

    /// <summary>Checks each kind of landscape by day, when it is brightest. A hole would be black.</summary>
    [Fact]
    public void No_landscape_is_as_bright_as_the_tiles_or_has_holes()
    {
        var faults = LandscapeKind.ByName.Keys.SelectMany(kind => new[]
        {
            (kind, Snow: false, Wide: false), (kind, Snow: true, Wide: false), (kind, Snow: false, Wide: true),
        }).AsParallel().Select(land =>
        {
            using var picture = Scenery.Paint(LandscapeKind.ByName[land.kind],
                Light.ByName["Gold"] with { HasSnow = land.Snow }, 1, 1, isWide: land.Wide);
            using var pixels = SKBitmap.FromImage(picture);
            var brightnesses = pixels.Pixels.Where((_, i) => i % 7 == 0).Select(pixel => (pixel.Red + 2 * pixel.Green + pixel.Blue) / 4).Order().ToList();
            return (land, Darkest: brightnesses[0], Usual: brightnesses[brightnesses.Count / 2]);
        }).Where(land => land.Darkest < 30 || land.Usual > 236);
        Assert.Empty(faults);
    }

    /// <summary>Looks for pink flamingos, red toadstools and violet flowers in the lower half of the picture, by their hue in degrees.</summary>
    [Theory]
    [InlineData("Flamingos", 340, 360)]
    [InlineData("Forest", 0, 20)]
    [InlineData("Meadow", 212, 260)]
    public void Flamingos_toadstools_and_flowers_only_appear_without_snow(string kind, float minHue, float maxHue)
    {
        Assert.InRange(CountPixels(hasSnow: false), 100, int.MaxValue);
        Assert.Equal(0, CountPixels(hasSnow: true));

        int CountPixels(bool hasSnow)
        {
            using var picture = Scenery.Paint(LandscapeKind.ByName[kind], Light.ByName["Clear"] with { HasSnow = hasSnow }, chapterSeed: 2, pictureSeed: 1);
            using var lowerHalf = SKBitmap.FromImage(picture.Subset(new SKRectI(0, picture.Height / 2, picture.Width, picture.Height)));
            return lowerHalf.Pixels.Count(pixel =>
            {
                pixel.ToHsl(out var hue, out var saturation, out _);
                return saturation > 40 && hue >= minHue && hue <= maxHue;
            });
        }
    }

    /// <summary>Some hills start below the horizon, depending on the random seed. There must be sky behind them.</summary>
    [Fact]
    public void No_landscape_has_a_gap_between_sky_and_ground()
    {
        var landscapes = LandscapeKind.ByName.Keys.SelectMany(kind => Enumerable.Range(1, 5).Select(seed => (kind, seed)));
        Assert.Empty(landscapes.AsParallel().Where(land => HasGap(LandscapeKind.ByName[land.kind], land.seed)));

        static bool HasGap(LandscapeKind kind, int seed)
        {
            // A small picture is sufficient, and much faster.
            const int Scale = 6;
            const double Width = Landscapes.Painter.PortraitWidth, Height = Landscapes.Painter.Height;
            using var bitmap = new SKBitmap((int)Width / Scale, (int)Height / Scale);
            using var canvas = new SKCanvas(bitmap);
            canvas.Clear(SKColors.Transparent);
            canvas.Scale(1f / Scale);
            using var landscape = kind.Create(new Painting(canvas, Width, Light.ByName["Gold"], ChapterSeed: 1, PictureSeed: seed, IndexAmongSameKind: 0));
            landscape.Draw();
            return bitmap.Pixels.Any(static pixel => pixel.Alpha < 250);
        }
    }

    /// <summary>In wide pictures, the last part of a shore is much longer than the others.</summary>
    [Fact]
    public void Curves_never_turn_back_beside_a_much_longer_segment()
    {
        using var shore = new Landscapes.Outline().AddCurve([(420, 1990), (640, 2180), (900, 2290), (3586, 2330)]).Build();
        using var measure = new SKPathMeasure(shore);
        float[] positions = [.. Enumerable.Range(0, 200).Select(i => measure.GetPosition(measure.Length * i / 200).X)];
        Assert.Equal(positions.Order(), positions);
    }

    /// <summary>The tulips are red. Where their rows end too early, the green ground would be visible.</summary>
    [Fact]
    public void Flowers_reach_both_sides_of_a_wide_field()
    {
        using var picture = Scenery.Paint(LandscapeKind.ByName["Tulips"], Light.ByName["Clear"], 1, 1, isWide: true);
        const int Width = 300;
        foreach (var left in new[] { 0, picture.Width - Width })
        {
            using var side = SKBitmap.FromImage(picture.Subset(SKRectI.Create(left, 600, Width, 300)));
            Assert.True(side.Pixels.Average(static pixel => pixel.Red - pixel.Green) > 0);
        }
    }

    /// <summary>A level's title is dark by day and light by night, on any kind of landscape.</summary>
    [Theory]
    [InlineData("Dusk", 0, 130)]
    [InlineData("Lilac", 150, 255)]
    public void Titles_can_be_read_on_every_sky(string light, int darkest, int brightest)
    {
        var skies = LandscapeKind.ByName.Keys.AsParallel().Select(kind =>
        {
            using var picture = Scenery.Paint(LandscapeKind.ByName[kind], Light.ByName[light], 1, 1);
            using var behindTitle = SKBitmap.FromImage(picture.Subset(new SKRectI(140, 20, 350, 100)));
            return (kind, Usual: (int)behindTitle.Pixels.Average(static pixel => (pixel.Red + 2 * pixel.Green + pixel.Blue) / 4.0));
        }).ToArray();
        Assert.DoesNotContain(skies, sky => sky.Usual < darkest || sky.Usual > brightest);
    }
}
