using Morvane.Landscapes;

namespace Morvane.Bench;

/// <summary>
/// Measures how long it takes to paint a background. The game paints five of them for each new chapter, on a quarter of the processor's cores.
/// </summary>
internal static class BackgroundPaintingBenchmark
{
    public static void MeasurePaintingTime()
    {
        List<double> times = [];
        for (var chapter = 1; chapter <= Scenery.ChapterCount; chapter += 4)
            for (var subchapter = 1; subchapter <= Scenery.GetSubchapterCount(chapter); subchapter++)
                times.Add(Report.MeasureMilliseconds(() => Scenery.Paint($"{chapter}_{subchapter}_BG").Dispose()));
        // This also sorts the times, so that the slowest one is the last.
        var medianTime = Report.GetMedian(times);
        Report.WriteLine("painting a background", $"{medianTime:0} ms", "60 ms", $"the slowest of {times.Count} took {times[^1]:0} ms");
    }
}
