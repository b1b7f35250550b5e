using System.Diagnostics;

namespace Morvane.Bench;

/// <summary>Prints a table of results. Each line contains the measured value and its target.</summary>
internal static class Report
{
    private const string NoDisplay = "not measured: there is no display (run it with xvfb-run)";

    public static void WriteHeader() => WriteLine("", "measured", "target");

    /// <summary>Prints that a measurement needs a window, but there is no display.</summary>
    public static void WriteNoDisplay(string metricName) => WriteLine(metricName, measured: "", remark: NoDisplay);

    public static void WriteLine(string metricName, string measured, string target = "", string remark = "") =>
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
