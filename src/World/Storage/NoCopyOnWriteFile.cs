using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Morvane.World.Storage;

/// <summary>
/// Creates files without copy-on-write. With copy-on-write, btrfs needs new disk space for each change to a file. If the disk is full, the system
/// then kills processes that change the file through a memory mapping, as SQLite does.
/// </summary>
internal static partial class NoCopyOnWriteFile
{
    private const nuint GetFlagsIoctlCode = 0x80086601, SetFlagsIoctlCode = 0x40086602;
    private const int NoCopyOnWriteFlag = 0x800000;

    /// <summary>
    /// Creates an empty file without copy-on-write. Does nothing on file systems other than btrfs, or if the file exists, as copy-on-write can only
    /// be disabled for new files.
    /// </summary>
    public static void Create(string path)
    {
        if (!OperatingSystem.IsLinux() || !IsOnBtrfs(path) || File.Exists(path))
            return;
        using var file = new FileStream(path, new FileStreamOptions
        {
            Mode = FileMode.CreateNew, Access = FileAccess.ReadWrite, UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite,
        });
        var flags = ReadFlags(file.SafeFileHandle) | NoCopyOnWriteFlag;
        _ = IoControl(file.SafeFileHandle, SetFlagsIoctlCode, ref flags);
    }

    /// <summary>Whether the file is on btrfs, and uses copy-on-write.</summary>
    public static bool UsesCopyOnWrite(string path)
    {
        if (!OperatingSystem.IsLinux() || !IsOnBtrfs(path) || !File.Exists(path))
            return false;
        using var file = File.OpenHandle(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
        return (ReadFlags(file) & NoCopyOnWriteFlag) == 0;
    }

    private static bool IsOnBtrfs(string path)
    {
        try
        {
            return new DriveInfo(Path.GetDirectoryName(Path.GetFullPath(path))!).DriveFormat == "btrfs";
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // .NET doesn't know the names of some rare file systems.
            return false;
        }
    }

    private static int ReadFlags(SafeFileHandle file)
    {
        var flags = 0;
        _ = IoControl(file, GetFlagsIoctlCode, ref flags);
        return flags;
    }

    [LibraryImport("libc", EntryPoint = "ioctl")]
    private static partial int IoControl(SafeFileHandle file, nuint request, ref int flags);
}
