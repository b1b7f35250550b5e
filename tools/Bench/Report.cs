using System.Diagnostics;

namespace Morvane.Bench;

/// <summary>One line for each number: what was measured, how much it is, and what it should be at most.</summary>
internal static class Report
{
    public static void Head() => Line("", "measured", "aim", "");

    public static void Line(string what, string measured, string aim, string remark) =>
        Console.WriteLine($"{what,-52}{measured,12}{aim,12}   {remark}");

    /// <summary>Milliseconds that an action takes.</summary>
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
