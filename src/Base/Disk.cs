using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Morvane.Base;

/// <summary>Flushes files to the disk. Some disks, e.g. of virtual machines or servers, only report a failed write at this point.</summary>
public static partial class Disk
{
    private const int InterruptedError = 4, InvalidArgumentError = 22, NotSupportedError = 95;

    /// <exception cref="IOException">The data couldn't be written to the disk. On Linux, .NET's own flush methods ignore this error.</exception>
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
                case InterruptedError:
                    continue;
                case InvalidArgumentError or NotSupportedError:
                    // This kind of file can't be flushed, and doesn't need to be.
                    return;
                case var error:
                    throw new IOException(Marshal.GetPInvokeErrorMessage(error), error);
            }
    }

    [LibraryImport("libc", EntryPoint = "fsync", SetLastError = true)]
    private static partial int Sync(SafeFileHandle file);
}
