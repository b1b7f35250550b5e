using System.Runtime.InteropServices;

namespace Morvane.Engine;

/// <summary>The memory of whole pages of pictures.</summary>
internal static partial class LargeBlocks
{
    private const int TrimThreshold = -1, MapThreshold = -3;

    /// <summary>Smaller ones, such as layers for a fade, come and go in each frame and are better kept.</summary>
    private const int Large = 8 << 20;

    /// <summary>
    /// Once it has seen a large block freed, the C library of most Linux systems keeps the next ones in its heap for good, with
    /// holes between them. With a fixed limit they go back to the system.
    /// </summary>
    public static void ReturnWhenFreed()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            SetOption(MapThreshold, Large);
            SetOption(TrimThreshold, 2 * Large);
        }
        catch (EntryPointNotFoundException)
        {
            // Other C libraries have no such habit.
        }
    }

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetOption(int option, int value);
}
