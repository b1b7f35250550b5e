using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Morvane.Base;

/// <summary>Some disks say only when they are flushed that they take nothing: those of virtual machines, or of a server.</summary>
public static partial class Disk
{
    private const int Interrupted = 4, Invalid = 22, NotSupported = 95;

    /// <exception cref="IOException">What was written is not on the disk. On Linux, .NET's own calls never say so.</exception>
    public static void Flush(SafeFileHandle file)
    {
        if (!OperatingSystem.IsLinux())
        {
            RandomAccess.FlushToDisk(file);
            return;
        }
        while (Sync(file) != 0)
            switch (Marshal.GetLastPInvokeError())
            {
                case Interrupted:
                    continue;
                case Invalid or NotSupported:
                    // Nothing can wait to be flushed there.
                    return;
                case var error:
                    throw new IOException(Marshal.GetPInvokeErrorMessage(error), error);
            }
    }

    [LibraryImport("libc", EntryPoint = "fsync", SetLastError = true)]
    private static partial int Sync(SafeFileHandle file);
}
