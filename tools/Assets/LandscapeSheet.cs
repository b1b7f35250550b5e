using Morvane.Engine;
using Morvane.Landscapes;
using SkiaSharp;

namespace Morvane.Assets;

/// <summary>
/// Draws the backgrounds of whole chapters side by side, to check that all backgrounds of a chapter have the same light, but show different places.
/// </summary>
internal static class LandscapeSheet
{
    private const int Height = 433, Gap = 8, MaxSubchapters = 5;

    /// <param name="arguments">
    /// Chapters, as numbers or as ranges like 1-16. All chapters if there are none. If the first argument is "wide", the backgrounds are drawn for
    /// landscape windows.
    /// </param>
    public static void Draw(string outputFile, IReadOnlyList<string> arguments)
    {
        var isWide = arguments is ["wide", ..];
        var chapters = arguments.Skip(isWide ? 1 : 0).DefaultIfEmpty($"1-{Scenery.ChapterCount}").SelectMany(ParseChapters).ToList();
        var pictures = PaintBackgrounds(chapters, isWide);
        var pictureWidth = (int)MathF.Round(Height * (isWide ? Scenery.WidePictureWidth : Scenery.Width) / (float)Scenery.Height);
        var chapterWidth = MaxSubchapters * (pictureWidth + Gap);
        const int ChapterHeight = Height + Gap;
        // Draw many chapters in two columns, otherwise the sheet would be too long.
        var columns = chapters.Count > 8 ? 2 : 1;
        var rows = (chapters.Count + columns - 1) / columns;
        using var sheet = SKSurface.Create(new SKImageInfo(columns * chapterWidth, rows * ChapterHeight));
        sheet.Canvas.Clear(SKColors.White);
        foreach (var (chapterIndex, subchapter, picture) in pictures)
        {
            var x = chapterIndex % columns * chapterWidth + (subchapter - 1) * (pictureWidth + Gap);
            var y = chapterIndex / columns * ChapterHeight;
            using (picture)
                sheet.Canvas.DrawImage(picture, SKRect.Create(x, y, pictureWidth, Height), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        }
        using var image = sheet.Snapshot();
        image.Save(outputFile);
        Console.WriteLine($"{outputFile}: {pictures.Count} landscapes of {chapters.Count} chapters");
    }

    private static List<(int ChapterIndex, int Subchapter, SKImage Picture)> PaintBackgrounds(List<int> chapters, bool isWide)
    {
        var places = new List<(int ChapterIndex, int Subchapter)>();
        for (var i = 0; i < chapters.Count; i++)
            for (var subchapter = 1; subchapter <= Scenery.GetSubchapterCount(chapters[i]); subchapter++)
                places.Add((i, subchapter));
        return
        [
            .. places.AsParallel().Select(place =>
                (place.ChapterIndex, place.Subchapter, Scenery.Paint($"{chapters[place.ChapterIndex]}_{place.Subchapter}_BG", isWide))),
        ];
    }

    private static IEnumerable<int> ParseChapters(string text)
    {
        var ends = text.Split('-').Select(int.Parse).ToArray();
        return Enumerable.Range(ends[0], ends[^1] - ends[0] + 1);
    }
}
