using System.Runtime.InteropServices;

namespace Morvane.Engine;

/// <summary>What the program holds of the machine's memory, beyond what it uses.</summary>
internal static partial class MachineMemory
{
    private const int TrimThreshold = -1, MapThreshold = -3, Heaps = -8;
    private const int Large = 1 << 20, Much = 20 << 20;

    private static long _needed;

    /// <summary>
    /// Once it has seen a large block freed, the C library of most Linux systems keeps the next ones in its heaps for good, with
    /// holes between them, and it has a heap for every thread. With a fixed limit and few heaps they go back to the system:
    /// a player who looks at all chapters of the map would hold 170 MB more without it.
    /// </summary>
    public static void ReturnLargeBlocks() => AskLibrary(static () =>
    {
        SetOption(MapThreshold, Large);
        SetOption(TrimThreshold, 16 * Large);
        SetOption(Heaps, 2);
    });

    /// <summary>Whether much lies free since the last <see cref="ReturnAll"/>, as after something large was made.</summary>
    public static bool HasMuch => GC.GetGCMemoryInfo().TotalCommittedBytes - _needed > Much;

    /// <summary>Gives back what is free now: some 20 MB after a start, for good. Takes less than a frame, and one where there is much.</summary>
    /// <param name="unseen">Nobody looks on, and nothing has to be left for the next frames.</param>
    public static void ReturnAll(bool unseen = false)
    {
        // The usual mode is the quicker one, but keeps what the program has once needed.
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
            // Other C libraries have no such habit.
        }
    }

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetOption(int option, int value);

    [LibraryImport("libc", EntryPoint = "malloc_trim")]
    private static partial int Trim(nint left);
}
