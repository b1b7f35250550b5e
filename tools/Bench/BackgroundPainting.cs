using Morvane.Landscapes;

namespace Morvane.Bench;

/// <summary>
/// Measures how long it takes to paint a background. The game paints five of them for each new chapter, on a quarter of the processor's cores.
/// </summary>
internal static class BackgroundPainting
{
    public static void Measure()
    {
        List<double> times = [];
        for (var chapter = 1; chapter <= Scenery.ChapterCount; chapter += 4)
            for (var place = 1; place <= Scenery.GetSubchapterCount(chapter); place++)
                times.Add(Report.MeasureTime(() => Scenery.Paint($"{chapter}_{place}_BG").Dispose()));
        Report.WriteLine("painting a background", $"{Report.Median(times):0} ms", "60 ms",
            $"the slowest of {times.Count} took {times[^1]:0} ms");
    }
}
