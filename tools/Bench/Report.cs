using System.Diagnostics;

namespace Morvane.Bench;

/// <summary>Prints a table of results, with the measured value and its target in each line.</summary>
internal static class Report
{
    public static void Head() => Line("", "measured", "target", "");

    public static void Line(string what, string measured, string aim, string remark) =>
        Console.WriteLine($"{what,-52}{measured,12}{aim,12}   {remark}");

    /// <summary>Runs an action, and returns how many milliseconds it took.</summary>
    public static double Time(Action action)
    {
        var start = Stopwatch.GetTimestamp();
        action();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    public static double Median(List<double> times)
    {
        times.Sort();
        return times[times.Count / 2];
    }
}
