using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Morvane.Bench;

/// <summary>
/// CPU time of the current thread, which other programs hardly affect. Only available on Linux; other systems use the elapsed time.
/// </summary>
internal static partial class ThreadClock
{
    private const int CurrentThreadClockId = 3;

    private record struct Time(nint Seconds, nint Nanoseconds);

    public static double Milliseconds => OperatingSystem.IsLinux() && GetTime(CurrentThreadClockId, out var time) == 0
        ? time.Seconds * 1e3 + time.Nanoseconds / 1e6
        : Stopwatch.GetTimestamp() * 1e3 / Stopwatch.Frequency;

    [LibraryImport("libc", EntryPoint = "clock_gettime")]
    private static partial int GetTime(int clockId, out Time time);
}
