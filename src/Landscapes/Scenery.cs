using System.Text.RegularExpressions;
using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// Paints the background pictures of the boards. Each picture is generated from its name alone, so that the 126 chapters need no image files.
/// Thread-safe.
/// </summary>
public static partial class Scenery
{
    /// <summary>Increase this when the pictures change visibly. The pictures on players' devices are then painted again.</summary>
    public const int Version = 2;

    /// <summary>Size of a background in pixels. The pictures are blurred, so a higher resolution wouldn't show more details.</summary>
    public const int Width = 496, WidthOfWide = 1420, Height = 1074;

    public const string DailyChallenge = "daily_challenge_background";

    public static int Chapters => Land.All.Count;

    public static int Subchapters(int chapter) => Land.All[chapter - 1].Views.Count;

    /// <summary>Whether the sky of a picture is dark, so that text on it must be light.</summary>
    public static bool IsDark(string name) => Name().Match(name) is { Success: true } parts
        && int.Parse(parts.Groups["chapter"].ValueSpan) is var chapter && chapter <= Chapters && Land.All[chapter - 1].Light.IsDark;

    /// <param name="name">
    /// "7_3_BG" for the third subchapter of chapter 7, "7_Gradient" for the gradient on that chapter's card, or <see cref="DailyChallenge"/>.
    /// </param>
    /// <param name="wide">Whether to paint a picture for landscape windows, which is nearly three times as wide.</param>
    public static SKImage Paint(string name, bool wide = false)
    {
        if (name == DailyChallenge)
            return Paint(View.Kinds["Lanterns"].New(), Light.Named["Lilac"], land: 0, place: 0, wide: wide);
        var parts = Name().Match(name);
        if (!parts.Success || int.Parse(parts.Groups["chapter"].ValueSpan) is var chapter && chapter > Chapters)
            throw new ArgumentException($"No picture is named {name}");
        var land = Land.All[chapter - 1];
        if (!parts.Groups["place"].Success)
            return PaintCard(View.Kinds[land.Views[0]].CardHue);
        var place = int.Parse(parts.Groups["place"].ValueSpan);
        if (place > land.Views.Count)
            throw new ArgumentException($"Chapter {chapter} has no subchapter {place}");
        var view = land.Views[place - 1];
        return Paint(View.Kinds[view].New(), land.Light, land.Seed, land.Seed * 100 + place,
            land.Views.Take(place - 1).Count(view.Equals), wide);
    }

    [GeneratedRegex("^(?<chapter>[1-9][0-9]{0,2})_(?:(?<place>[1-9])_BG|Gradient)$")]
    private static partial Regex Name();

    internal static SKImage Paint(View view, Light light, int land, int place, int earlier = 0, bool wide = false)
    {
        var info = new SKImageInfo((wide ? WidthOfWide : Width) + 2 * Calm.Margin, Height + 2 * Calm.Margin,
            SKImageInfo.PlatformColorType, SKAlphaType.Opaque);
        var width = wide ? View.Wide : View.Upright;
        using var bitmap = new SKBitmap(info);
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Scale(bitmap.Width / (float)width, bitmap.Height / (float)View.H);
            view.Paint(canvas, light, land, place, earlier, width);
        }
        return Calm.Soften(bitmap, light.Middle.Lift(-0.02, 1.4).ToColor(view.Calm));
    }

    private static SKImage PaintCard(double hue)
    {
        using var surface = SKSurface.Create(new SKImageInfo(16, 256));
        using var paint = new SKPaint { IsDither = true };
        Fill.Down((0, Tone.Of(0.93, 0.042, hue)), (1, Tone.Of(0.82, 0.082, hue))).Apply(paint, new SKRect(0, 0, 16, 256), 1);
        using (paint.Shader)
            surface.Canvas.DrawPaint(paint);
        return surface.Snapshot();
    }
}
