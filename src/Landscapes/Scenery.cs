using System.Text.RegularExpressions;
using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// Paints the backgrounds of the boards. Each picture is generated from its name alone, so that the game doesn't have to contain the pictures of all
/// 126 chapters. Thread-safe.
/// </summary>
public static partial class Scenery
{
    /// <summary>Increase this when the pictures change visibly. The pictures on players' devices are then painted again.</summary>
    public const int Version = 3;

    /// <summary>Size of a background in pixels. The pictures are blurred, so a higher resolution wouldn't show more details.</summary>
    public const int Width = 496, Height = 1074;

    /// <summary>Width of a background for landscape windows, in pixels.</summary>
    public const int WidePictureWidth = 1420;

    /// <summary>Name of the daily challenge's background.</summary>
    public const string DailyChallenge = "daily_challenge_background";

    public static int ChapterCount => ChapterScenery.All.Count;

    public static int GetSubchapterCount(int chapter) => ChapterScenery.All[chapter - 1].Kinds.Count;

    /// <summary>Whether the sky of a picture is dark, so that text on it must be light.</summary>
    public static bool HasDarkSky(string name)
    {
        var parts = NamePattern().Match(name);
        return FindChapter(parts) is { } chapter && chapter.Light.HasDarkSky;
    }

    /// <param name="name">
    /// "7_3_BG" for the third subchapter of chapter 7, "7_Gradient" for the gradient on that chapter's card, or <see cref="DailyChallenge"/>.
    /// </param>
    /// <param name="isWide">Whether to paint a picture for landscape windows, which is nearly three times as wide.</param>
    public static SKImage Paint(string name, bool isWide = false)
    {
        if (name == DailyChallenge)
            return Paint(LandscapeKind.ByName["Lanterns"], Light.ByName["Lilac"], chapterSeed: 0, pictureSeed: 0, isWide: isWide);

        var parts = NamePattern().Match(name);
        var chapter = FindChapter(parts) ?? throw new ArgumentException($"No picture is named {name}");
        var isGradient = !parts.Groups["subchapter"].Success;
        if (isGradient)
            return PaintGradient(chapter.Kinds[0].CardHue);

        var subchapter = int.Parse(parts.Groups["subchapter"].ValueSpan);
        if (subchapter > chapter.Kinds.Count)
            throw new ArgumentException($"No picture is named {name}, as the chapter has only {chapter.Kinds.Count} subchapters");
        return PaintSubchapter(chapter, subchapter, isWide);
    }

    [GeneratedRegex("^(?<chapter>[1-9][0-9]{0,2})_(?:(?<subchapter>[1-9])_BG|Gradient)$")]
    private static partial Regex NamePattern();

    /// <summary>Returns the chapter to which a picture belongs, or null if there is none.</summary>
    private static ChapterScenery? FindChapter(Match nameParts)
    {
        if (!nameParts.Success)
            return null;
        var chapter = int.Parse(nameParts.Groups["chapter"].ValueSpan);
        return chapter <= ChapterCount ? ChapterScenery.All[chapter - 1] : null;
    }

    private static SKImage PaintSubchapter(ChapterScenery chapter, int subchapter, bool isWide)
    {
        var kind = chapter.Kinds[subchapter - 1];
        var indexAmongSameKind = chapter.Kinds.Take(subchapter - 1).Count(kind.Equals);
        return Paint(kind, chapter.Light, chapter.Seed, pictureSeed: chapter.Seed * 100 + subchapter, indexAmongSameKind, isWide);
    }

    internal static SKImage Paint(LandscapeKind kind, Light light, int chapterSeed, int pictureSeed, int indexAmongSameKind = 0, bool isWide = false)
    {
        // Blurring removes a margin on each side.
        var pixelWidth = (isWide ? WidePictureWidth : Width) + 2 * BackgroundBlur.Margin;
        var pixelHeight = Height + 2 * BackgroundBlur.Margin;
        var width = isWide ? Painter.WidePictureWidth : Painter.PortraitWidth;
        using var bitmap = new SKBitmap(new SKImageInfo(pixelWidth, pixelHeight, SKImageInfo.PlatformColorType, SKAlphaType.Opaque));
        using var canvas = new SKCanvas(bitmap);
        canvas.Scale(pixelWidth / (float)width, pixelHeight / (float)Painter.Height);
        using var landscape = kind.Create(new Painting(canvas, width, light, chapterSeed, pictureSeed, indexAmongSameKind));
        landscape.Draw();

        var overlay = light.SkyMiddle.Lighten(-0.02, 1.4).ToSkiaColor(landscape.OverlayOpacity);
        return BackgroundBlur.Blur(bitmap, overlay);
    }

    private static SKImage PaintGradient(double hue)
    {
        using var surface = SKSurface.Create(new SKImageInfo(16, 256));
        using var paint = new SKPaint { IsDither = true };
        var gradient = Fill.Vertical((0, OklabColor.FromLch(0.93, 0.042, hue)), (1, OklabColor.FromLch(0.82, 0.082, hue)));
        gradient.Apply(paint, new SKRect(0, 0, 16, 256), opacity: 1);
        using (paint.Shader)
            surface.Canvas.DrawPaint(paint);
        return surface.Snapshot();
    }
}
