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
        var width = (int)MathF.Round(Height * (isWide ? Scenery.WidePictureWidth : Scenery.Width) / (float)Scenery.Height);
        var chapters = arguments.Skip(isWide ? 1 : 0).DefaultIfEmpty($"1-{Scenery.ChapterCount}").SelectMany(ParseChapters).ToList();
        var pictures = chapters.SelectMany((chapter, row) => Enumerable.Range(1,
            Scenery.GetSubchapterCount(chapter)).Select(place => (row, place, Name: $"{chapter}_{place}_BG")))
            .AsParallel().Select(cell => (cell.row, cell.place, Picture: Scenery.Paint(cell.Name, isWide))).ToList();
        // Draw many chapters in two columns, otherwise the sheet would be too long.
        var columns = chapters.Count > 8 ? 2 : 1;
        using var sheet = SKSurface.Create(new SKImageInfo(columns * MaxSubchapters * (width + Gap),
            (chapters.Count + columns - 1) / columns * (Height + Gap)));
        sheet.Canvas.Clear(SKColors.White);
        foreach (var (row, place, picture) in pictures)
            using (picture)
                sheet.Canvas.DrawImage(picture, SKRect.Create((row % columns * MaxSubchapters + place - 1) * (width + Gap),
                    row / columns * (Height + Gap), width, Height), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        using var image = sheet.Snapshot();
        image.Save(outputFile);
        Console.WriteLine($"{outputFile}: {pictures.Count} landscapes of {chapters.Count} chapters");
    }

    private static IEnumerable<int> ParseChapters(string text)
    {
        var ends = text.Split('-').Select(int.Parse).ToArray();
        return Enumerable.Range(ends[0], ends[^1] - ends[0] + 1);
    }
}
