using System.Diagnostics;

namespace Morvane.Bench;

/// <summary>Prints a table of results. Each line contains the measured value and its target.</summary>
internal static class Report
{
    public static void WriteHeader() => WriteLine("", "measured", "target", "");

    public static void WriteLine(string metricName, string measured, string target, string remark) =>
        Console.WriteLine($"{metricName,-52}{measured,12}{target,12}   {remark}");

    /// <summary>Runs an action, and returns how many milliseconds it took.</summary>
    public static double MeasureMilliseconds(Action action)
    {
        var start = Stopwatch.GetTimestamp();
        action();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    /// <summary>Sorts the list, and returns its median.</summary>
    public static double GetMedian(List<double> values)
    {
        values.Sort();
        return values[values.Count / 2];
    }
}
