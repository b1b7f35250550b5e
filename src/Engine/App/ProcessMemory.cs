using System.Runtime.InteropServices;

namespace Morvane.Engine;

/// <summary>Returns unused memory to the system.</summary>
internal static partial class ProcessMemory
{
    private const int TrimThresholdOption = -1, MapThresholdOption = -3, MaxHeapsOption = -8;
    private const int LargeBlockBytes = 1 << 20, MinReclaimableBytes = 20 << 20;

    private static long _usedBytesAfterLastRelease;

    /// <summary>
    /// Makes glibc return large memory blocks to the system when they are freed. By default, most of them stay in glibc's heaps, which become
    /// fragmented. There may be one heap for each thread. These settings save 170 MB when the player scrolls through all chapters of the map.
    /// </summary>
    public static void ConfigureAllocator() => TryCallGlibc(static () =>
    {
        SetAllocatorOption(MapThresholdOption, LargeBlockBytes);
        SetAllocatorOption(TrimThresholdOption, 16 * LargeBlockBytes);
        SetAllocatorOption(MaxHeapsOption, 2);
    });

    /// <summary>
    /// True if the .NET heap holds at least 20 MB more than was in use at the last <see cref="ReturnUnusedMemoryToSystem"/>, so that another call is
    /// worthwhile.
    /// </summary>
    public static bool ShouldReturnUnusedMemoryToSystem => GC.GetGCMemoryInfo().TotalCommittedBytes - _usedBytesAfterLastRelease > MinReclaimableBytes;

    /// <summary>
    /// Returns free memory to the system, e.g. about 20 MB after the program has started. This usually takes less than a frame.
    /// </summary>
    /// <param name="isWindowHidden">
    /// True while the window is invisible. The .NET heap then returns all of its free memory. Otherwise, it may keep up to 20 MB for the next frames.
    /// </param>
    public static void ReturnUnusedMemoryToSystem(bool isWindowHidden = false)
    {
        // Forced is faster, but only Aggressive makes the .NET heap return all memory that it no longer needs.
        var mode = isWindowHidden || GC.GetGCMemoryInfo().TotalCommittedBytes - GC.GetTotalMemory(false) > MinReclaimableBytes
            ? GCCollectionMode.Aggressive
            : GCCollectionMode.Forced;
        GC.Collect(GC.MaxGeneration, mode, blocking: true, compacting: true);
        _usedBytesAfterLastRelease = GC.GetTotalMemory(false);
        TryCallGlibc(static () => TrimHeap(0));
    }

    private static void TryCallGlibc(Action call)
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            call();
        }
        catch (EntryPointNotFoundException)
        {
            // The system's C library isn't glibc, and lacks these functions.
        }
    }

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetAllocatorOption(int option, int value);

    [LibraryImport("libc", EntryPoint = "malloc_trim")]
    private static partial int TrimHeap(nint padding);
}
