using System.Runtime.InteropServices;

namespace Morvane.Engine;

/// <summary>Returns unused memory to the system.</summary>
internal static partial class MachineMemory
{
    private const int TrimThreshold = -1, MapThreshold = -3, Heaps = -8;
    private const int Large = 1 << 20, Much = 20 << 20;

    private static long _needed;

    /// <summary>
    /// Makes glibc return large memory blocks to the system when they are freed. By default, most of them stay in glibc's heaps, which become
    /// fragmented, and of which each thread may have its own. These settings save 170 MB when the player scrolls through all chapters of the map.
    /// </summary>
    public static void ReturnLargeBlocks() => AskLibrary(static () =>
    {
        SetOption(MapThreshold, Large);
        SetOption(TrimThreshold, 16 * Large);
        SetOption(Heaps, 2);
    });

    /// <summary>
    /// True if the .NET heap holds at least 20 MB more than was in use at the last <see cref="ReturnAll"/>, so that another call is worthwhile.
    /// </summary>
    public static bool HasMuch => GC.GetGCMemoryInfo().TotalCommittedBytes - _needed > Much;

    /// <summary>
    /// Returns all free memory to the system, e.g. about 20 MB after the program has started. This usually takes less than a frame.
    /// </summary>
    /// <param name="unseen">True while the window is invisible. The .NET heap then keeps no free memory for the next frames.</param>
    public static void ReturnAll(bool unseen = false)
    {
        // Forced is faster, but only Aggressive makes the .NET heap return all memory that it no longer needs.
        var mode = unseen || GC.GetGCMemoryInfo().TotalCommittedBytes - GC.GetTotalMemory(false) > Much ? GCCollectionMode.Aggressive : GCCollectionMode.Forced;
        GC.Collect(GC.MaxGeneration, mode, blocking: true, compacting: true);
        _needed = GC.GetTotalMemory(false);
        AskLibrary(static () => Trim(0));
    }

    private static void AskLibrary(Action ask)
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            ask();
        }
        catch (EntryPointNotFoundException)
        {
            // The system uses another C library than glibc, which doesn't have these functions.
        }
    }

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetOption(int option, int value);

    [LibraryImport("libc", EntryPoint = "malloc_trim")]
    private static partial int Trim(nint left);
}
