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
    public const int Version = 2;

    /// <summary>Size of a background in pixels. The pictures are blurred, so a higher resolution wouldn't show more details.</summary>
    public const int Width = 496, Height = 1074;

    /// <summary>Width of a background for landscape windows, in pixels.</summary>
    public const int WidePictureWidth = 1420;

    /// <summary>Name of the daily challenge's background.</summary>
    public const string DailyChallenge = "daily_challenge_background";

    public static int ChapterCount => ChapterScenery.All.Count;

    public static int GetSubchapterCount(int chapter) => ChapterScenery.All[chapter - 1].ViewNames.Count;

    /// <summary>Whether the sky of a picture is dark, so that text on it must be light.</summary>
    public static bool HasDarkSky(string name) => NamePattern().Match(name) is { Success: true } parts
        && int.Parse(parts.Groups["chapter"].ValueSpan) is var chapter && chapter <= ChapterCount && ChapterScenery.All[chapter - 1].Light.HasDarkSky;

    /// <param name="name">
    /// "7_3_BG" for the third subchapter of chapter 7, "7_Gradient" for the gradient on that chapter's card, or <see cref="DailyChallenge"/>.
    /// </param>
    /// <param name="isWide">Whether to paint a picture for landscape windows, which is nearly three times as wide.</param>
    public static SKImage Paint(string name, bool isWide = false)
    {
        if (name == DailyChallenge)
            return Paint(LandscapeView.KindsByName["Lanterns"].Create(), Light.ByName["Lilac"], chapterSeed: 0, viewSeed: 0, isWide: isWide);
        var parts = NamePattern().Match(name);
        if (!parts.Success || int.Parse(parts.Groups["chapter"].ValueSpan) is var chapter && chapter > ChapterCount)
            throw new ArgumentException($"No picture is named {name}");
        var land = ChapterScenery.All[chapter - 1];
        if (!parts.Groups["place"].Success)
            return PaintGradient(LandscapeView.KindsByName[land.ViewNames[0]].CardHue);
        var place = int.Parse(parts.Groups["place"].ValueSpan);
        if (place > land.ViewNames.Count)
            throw new ArgumentException($"Chapter {chapter} has no subchapter {place}");
        var view = land.ViewNames[place - 1];
        return Paint(LandscapeView.KindsByName[view].Create(), land.Light, land.Seed, land.Seed * 100 + place,
            land.ViewNames.Take(place - 1).Count(view.Equals), isWide);
    }

    [GeneratedRegex("^(?<chapter>[1-9][0-9]{0,2})_(?:(?<place>[1-9])_BG|Gradient)$")]
    private static partial Regex NamePattern();

    internal static SKImage Paint(LandscapeView view, Light light, int chapterSeed, int viewSeed, int indexAmongViewsOfSameKind = 0, bool isWide = false)
    {
        var info = new SKImageInfo((isWide ? WidePictureWidth : Width) + 2 * BackgroundBlur.Margin, Height + 2 * BackgroundBlur.Margin,
            SKImageInfo.PlatformColorType, SKAlphaType.Opaque);
        var width = isWide ? LandscapeView.WidePictureWidth : LandscapeView.PortraitWidth;
        using var bitmap = new SKBitmap(info);
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Scale(bitmap.Width / (float)width, bitmap.Height / (float)LandscapeView.Height);
            view.Paint(canvas, light, chapterSeed, viewSeed, indexAmongViewsOfSameKind, width);
        }
        return BackgroundBlur.Blur(bitmap, light.SkyMiddle.Lighten(-0.02, 1.4).ToSkiaColor(view.OverlayOpacity));
    }

    private static SKImage PaintGradient(double hue)
    {
        using var surface = SKSurface.Create(new SKImageInfo(16, 256));
        using var paint = new SKPaint { IsDither = true };
        Fill.Vertical((0, OklabColor.FromLch(0.93, 0.042, hue)), (1, OklabColor.FromLch(0.82, 0.082, hue))).Apply(paint, new SKRect(0, 0, 16, 256), 1);
        using (paint.Shader)
            surface.Canvas.DrawPaint(paint);
        return surface.Snapshot();
    }
}
