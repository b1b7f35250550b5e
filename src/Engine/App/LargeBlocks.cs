using System.Runtime.InteropServices;

namespace Morvane.Engine;

/// <summary>The memory of whole pages of pictures.</summary>
internal static partial class LargeBlocks
{
    private const int TrimThreshold = -1, MapThreshold = -3, Heaps = -8;
    private const int Large = 1 << 20;

    /// <summary>
    /// Once it has seen a large block freed, the C library of most Linux systems keeps the next ones in its heaps for good, with
    /// holes between them, and it has a heap for every thread. With a fixed limit and few heaps they go back to the system:
    /// a player who looks at all chapters of the map would hold 170 MB more without it.
    /// </summary>
    public static void ReturnWhenFreed()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            SetOption(MapThreshold, Large);
            SetOption(TrimThreshold, 16 * Large);
            SetOption(Heaps, 2);
        }
        catch (EntryPointNotFoundException)
        {
            // Other C libraries have no such habit.
        }
    }

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetOption(int option, int value);
}
